import type { Type } from '@angular/core';
import { AddonModFeedbackProvider } from './services/feedback';
import { AddonModFeedbackHelperProvider } from './services/feedback-helper';
import { AddonModFeedbackOfflineProvider } from './services/feedback-offline';
import { AddonModFeedbackSyncProvider } from './services/feedback-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_FEEDBACK_SERVICES: Type<unknown>[] = [
  AddonModFeedbackProvider,
  AddonModFeedbackOfflineProvider,
  AddonModFeedbackHelperProvider,
  AddonModFeedbackSyncProvider,
];
