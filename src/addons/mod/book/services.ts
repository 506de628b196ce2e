import type { Type } from '@angular/core';
import { AddonModBookProvider } from './services/book';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_BOOK_SERVICES: Type<unknown>[] = [AddonModBookProvider];
