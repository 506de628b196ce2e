import type { Type } from '@angular/core';
import { AddonModLtiProvider } from './services/lti';
import { AddonModLtiHelperProvider } from './services/lti-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_LTI_SERVICES: Type<unknown>[] = [AddonModLtiProvider, AddonModLtiHelperProvider];
