import type { Type } from '@angular/core';
import { AddonModChoiceProvider } from './services/choice';
import { AddonModChoiceOfflineProvider } from './services/choice-offline';
import { AddonModChoiceSyncProvider } from './services/choice-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_CHOICE_SERVICES: Type<unknown>[] = [
  AddonModChoiceProvider,
  AddonModChoiceOfflineProvider,
  AddonModChoiceSyncProvider,
];
