import type { Type } from '@angular/core';
import { AddonModSurveyProvider } from './services/survey';
import { AddonModSurveyHelperProvider } from './services/survey-helper';
import { AddonModSurveyOfflineProvider } from './services/survey-offline';
import { AddonModSurveySyncProvider } from './services/survey-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_SURVEY_SERVICES: Type<unknown>[] = [
  AddonModSurveyProvider,
  AddonModSurveyHelperProvider,
  AddonModSurveySyncProvider,
  AddonModSurveyOfflineProvider,
];
