import type { Type } from '@angular/core';
import { AddonModH5PActivityProvider } from './services/h5pactivity';
import { AddonModH5PActivitySyncProvider } from './services/h5pactivity-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_H5PACTIVITY_SERVICES: Type<unknown>[] = [
  AddonModH5PActivityProvider,
  AddonModH5PActivitySyncProvider,
];
