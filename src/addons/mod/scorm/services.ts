import type { Type } from '@angular/core';
import { AddonModScormProvider } from './services/scorm';
import { AddonModScormHelperProvider } from './services/scorm-helper';
import { AddonModScormOfflineProvider } from './services/scorm-offline';
import { AddonModScormSyncProvider } from './services/scorm-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_SCORM_SERVICES: Type<unknown>[] = [
  AddonModScormProvider,
  AddonModScormOfflineProvider,
  AddonModScormHelperProvider,
  AddonModScormSyncProvider,
];
