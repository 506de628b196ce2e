import type { Type } from '@angular/core';
import { AddonModLessonProvider } from './services/lesson';
import { AddonModLessonHelperProvider } from './services/lesson-helper';
import { AddonModLessonOfflineProvider } from './services/lesson-offline';
import { AddonModLessonSyncProvider } from './services/lesson-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_LESSON_SERVICES: Type<unknown>[] = [
  AddonModLessonProvider,
  AddonModLessonOfflineProvider,
  AddonModLessonSyncProvider,
  AddonModLessonHelperProvider,
];
