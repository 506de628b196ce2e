import type { Type } from '@angular/core';
import { AddonModUrlProvider } from './services/url';
import { AddonModUrlHelperProvider } from './services/url-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_URL_SERVICES: Type<unknown>[] = [AddonModUrlProvider, AddonModUrlHelperProvider];
