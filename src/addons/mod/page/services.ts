import type { Type } from '@angular/core';
import { AddonModPageProvider } from './services/page';
import { AddonModPageHelperProvider } from './services/page-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_PAGE_SERVICES: Type<unknown>[] = [AddonModPageProvider, AddonModPageHelperProvider];
