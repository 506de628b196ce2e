import type { Type } from '@angular/core';
import { AddonModQuizAccessRuleDelegateService } from './services/access-rules-delegate';
import { AddonModQuizProvider } from './services/quiz';
import { AddonModQuizHelperProvider } from './services/quiz-helper';
import { AddonModQuizOfflineProvider } from './services/quiz-offline';
import { AddonModQuizSyncProvider } from './services/quiz-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_QUIZ_SERVICES: Type<unknown>[] = [
  AddonModQuizAccessRuleDelegateService,
  AddonModQuizProvider,
  AddonModQuizOfflineProvider,
  AddonModQuizHelperProvider,
  AddonModQuizSyncProvider,
];
