import type { Type } from '@angular/core';
import { AddonModResourceProvider } from './services/resource';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_RESOURCE_SERVICES: Type<unknown>[] = [AddonModResourceProvider];
