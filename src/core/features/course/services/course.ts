import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ALL_COURSES_CLEARED,
  ALL_SECTIONS_ID,
  CORE_MODULES,
  CoreCourseAccessDataType,
  CoreCourseCompletionState,
  CoreCourseCompletionTracking,
  COURSE_COMPONENT,
  STEALTH_MODULES_SECTION_ID,
} from '../constants';
import * as cacheKeys from './course/cache-keys';
import { CoreCourseCompletion } from './course/completion';
import { CoreCourseContents } from './course/contents';
import { CoreCourseModules } from './course/modules';
import { CoreCourseOpening } from './course/opening';
import { CoreCourseStatuses } from './course/status';
import { CoreCourseViewedModules } from './course/viewed-modules';

export type * from '../types';
export type { CoreCourseReadOptions } from './course/contents';
export type { CoreCourseViewedModule } from './database';

/** Time that the site needs after a login or a return to the app until its session is ready, in milliseconds. */
const VIEW_DELAY = 1000;

/**
 * Everything about the contents of courses: reading them, their completion, and the status of their downloads. The work
 * is done by the classes in `course/`.
 */
@Injectable({ providedIn: 'root' })
export class CoreCourseProvider extends joinParts(() => [
  CoreCourseCompletion,
  CoreCourseContents,
  CoreCourseModules,
  CoreCourseOpening,
  CoreCourseStatuses,
  CoreCourseViewedModules,
  cacheKeys,
]) {
  static readonly ALL_SECTIONS_ID = ALL_SECTIONS_ID;
  static readonly STEALTH_MODULES_SECTION_ID = STEALTH_MODULES_SECTION_ID;
  static readonly ACCESS_GUEST = CoreCourseAccessDataType.ACCESS_GUEST;
  static readonly ACCESS_DEFAULT = CoreCourseAccessDataType.ACCESS_DEFAULT;
  static readonly ALL_COURSES_CLEARED = ALL_COURSES_CLEARED;
  static readonly COMPLETION_TRACKING_NONE = CoreCourseCompletionTracking.COMPLETION_TRACKING_NONE;
  static readonly COMPLETION_TRACKING_MANUAL = CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL;
  static readonly COMPLETION_TRACKING_AUTOMATIC = CoreCourseCompletionTracking.COMPLETION_TRACKING_AUTOMATIC;
  static readonly COMPLETION_INCOMPLETE = CoreCourseCompletionState.COMPLETION_INCOMPLETE;
  static readonly COMPLETION_COMPLETE = CoreCourseCompletionState.COMPLETION_COMPLETE;
  static readonly COMPLETION_COMPLETE_PASS = CoreCourseCompletionState.COMPLETION_COMPLETE_PASS;
  static readonly COMPLETION_COMPLETE_FAIL = CoreCourseCompletionState.COMPLETION_COMPLETE_FAIL;
  static readonly COMPONENT = COURSE_COMPONENT;

  readonly CORE_MODULES = CORE_MODULES;

  /** Logs on the site that the user is active, each time that he or she comes back to the app. */
  initialize(): void {
    const logView = (): void => {
      setTimeout(
        () => void CoreUtils.ignoreErrors(CoreCronDelegate.forceCronHandlerExecution('CoreCourseLogCronHandler')),
        VIEW_DELAY,
      );
    };
    CorePlatform.resume.subscribe(logView);
    CoreEvents.on(CoreEvents.LOGIN, logView);
  }
}

export const CoreCourse = makeSingletonProxy(CoreCourseProvider);
