import type { Type } from '@angular/core';
import { AddonWorkshopAssessmentStrategyDelegateService } from './services/assessment-strategy-delegate';
import { AddonModWorkshopProvider } from './services/workshop';
import { AddonModWorkshopHelperProvider } from './services/workshop-helper';
import { AddonModWorkshopOfflineProvider } from './services/workshop-offline';
import { AddonModWorkshopSyncProvider } from './services/workshop-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_WORKSHOP_SERVICES: Type<unknown>[] = [
  AddonModWorkshopProvider,
  AddonModWorkshopOfflineProvider,
  AddonModWorkshopSyncProvider,
  AddonModWorkshopHelperProvider,
  AddonWorkshopAssessmentStrategyDelegateService,
];
