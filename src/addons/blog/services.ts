import type { Type } from '@angular/core';
import { AddonBlogProvider } from './services/blog';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_BLOG_SERVICES: Type<unknown>[] = [AddonBlogProvider];
