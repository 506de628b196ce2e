import type { Type } from '@angular/core';
import { AddonModDataProvider } from './services/data';
import { AddonModDataFieldsDelegateService } from './services/data-fields-delegate';
import { AddonModDataHelperProvider } from './services/data-helper';
import { AddonModDataOfflineProvider } from './services/data-offline';
import { AddonModDataSyncProvider } from './services/data-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_DATA_SERVICES: Type<unknown>[] = [
  AddonModDataProvider,
  AddonModDataHelperProvider,
  AddonModDataOfflineProvider,
  AddonModDataSyncProvider,
  AddonModDataFieldsDelegateService,
];
