import type { Type } from '@angular/core';
import { AddonCourseCompletionProvider } from './services/coursecompletion';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_COURSECOMPLETION_SERVICES: Type<unknown>[] = [AddonCourseCompletionProvider];
