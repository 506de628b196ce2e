import { inject, Injectable } from '@angular/core';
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

export { CoreCourseAccessDataType, CoreCourseCompletionState, CoreCourseCompletionTracking } from '../constants';
export type * from '../types';
export type { CoreCourseGetSectionsOptions, CoreCourseReadOptions } from './course/contents';
export type { CoreCourseStoreModuleViewedOptions } from './course/viewed-modules';
export type { CoreCourseStatusRecord, CoreCourseViewedModule } from './database';

/** Time that the site needs after a login or a return to the app until its session is ready, in milliseconds. */
const VIEW_DELAY = 1000;

/**
 * Everything about the contents of courses: reading them, their completion, and the status of their downloads. The work
 * is done by the classes in `course/`.
 */
@Injectable({ providedIn: 'root' })
export class CoreCourseProvider {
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

  private readonly completion = inject(CoreCourseCompletion);
  private readonly contents = inject(CoreCourseContents);
  private readonly modules = inject(CoreCourseModules);
  private readonly opening = inject(CoreCourseOpening);
  private readonly statuses = inject(CoreCourseStatuses);
  private readonly viewedModules = inject(CoreCourseViewedModules);

  // Sections and their contents.
  readonly getSectionsObservable = this.contents.getSectionsObservable.bind(this.contents);
  readonly getSections = this.contents.getSections.bind(this.contents);
  readonly getSection = this.contents.getSection.bind(this.contents);
  readonly getSectionsModules = this.contents.getSectionsModules.bind(this.contents);
  readonly getCourseBlocksObservable = this.contents.getCourseBlocksObservable.bind(this.contents);
  readonly getCourseBlocks = this.contents.getCourseBlocks.bind(this.contents);
  readonly addAdditionalModuleData = this.contents.addAdditionalModuleData.bind(this.contents);
  readonly treatAvailablityInfo = this.contents.treatAvailablityInfo.bind(this.contents);
  readonly canGetCourseBlocks = this.contents.canGetCourseBlocks.bind(this.contents);
  readonly canRequestStealthModules = this.contents.canRequestStealthModules.bind(this.contents);
  readonly invalidateSections = this.contents.invalidateSections.bind(this.contents);
  readonly invalidateCourseBlocks = this.contents.invalidateCourseBlocks.bind(this.contents);

  // Single activities and resources.
  readonly getModule = this.modules.getModule.bind(this.modules);
  readonly loadModuleContents = this.modules.loadModuleContents.bind(this.modules);
  readonly getModuleContents = this.modules.getModuleContents.bind(this.modules);
  readonly getModuleBasicInfo = this.modules.getModuleBasicInfo.bind(this.modules);
  readonly getModuleBasicGradeInfo = this.modules.getModuleBasicGradeInfo.bind(this.modules);
  readonly getModuleBasicInfoByInstance = this.modules.getModuleBasicInfoByInstance.bind(this.modules);
  readonly getModuleSectionId = this.modules.getModuleSectionId.bind(this.modules);
  readonly getModuleIconSrc = this.modules.getModuleIconSrc.bind(this.modules);
  readonly moduleHasView = this.modules.moduleHasView.bind(this.modules);
  readonly translateModuleName = this.modules.translateModuleName.bind(this.modules);
  readonly invalidateModule = this.modules.invalidateModule.bind(this.modules);
  readonly invalidateModuleByInstance = this.modules.invalidateModuleByInstance.bind(this.modules);

  // What the user has completed.
  readonly getActivitiesCompletionStatus = this.completion.getActivitiesCompletionStatus.bind(this.completion);
  readonly markCompletedManually = this.completion.markCompletedManually.bind(this.completion);
  readonly markCompletedManuallyOnline = this.completion.markCompletedManuallyOnline.bind(this.completion);
  readonly rememberCompletion = this.completion.rememberCompletion.bind(this.completion);
  readonly isIncompleteAutomaticCompletion = this.completion.isIncompleteAutomaticCompletion.bind(this.completion);
  readonly checkModuleCompletion = this.completion.checkModuleCompletion.bind(this.completion);
  readonly logView = this.completion.logView.bind(this.completion);
  readonly isCourseIndentationEnabled = this.completion.isCourseIndentationEnabled.bind(this.completion);
  readonly storeModuleViewed = this.viewedModules.storeModuleViewed.bind(this.viewedModules);
  readonly getViewedModules = this.viewedModules.getViewedModules.bind(this.viewedModules);
  readonly getLastModuleViewed = this.viewedModules.getLastModuleViewed.bind(this.viewedModules);
  readonly getCertainModulesViewed = this.viewedModules.getCertainModulesViewed.bind(this.viewedModules);

  // The status of downloads.
  readonly getCourseStatusData = this.statuses.getCourseStatusData.bind(this.statuses);
  readonly getCourseStatus = this.statuses.getCourseStatus.bind(this.statuses);
  readonly getCoursesStatuses = this.statuses.getCoursesStatuses.bind(this.statuses);
  readonly getDownloadedCourseIds = this.statuses.getDownloadedCourseIds.bind(this.statuses);
  readonly setCourseStatus = this.statuses.setCourseStatus.bind(this.statuses);
  readonly setCoursePreviousStatus = this.statuses.setCoursePreviousStatus.bind(this.statuses);
  readonly clearAllCoursesStatus = this.statuses.clearAllCoursesStatus.bind(this.statuses);
  readonly triggerCourseStatusChanged = this.statuses.triggerCourseStatusChanged.bind(this.statuses);

  // Opening the pages of courses.
  readonly openCourse = this.opening.openCourse.bind(this.opening);
  readonly currentViewIsCourse = this.opening.currentViewIsCourse.bind(this.opening);
  readonly selectCourseTab = this.opening.selectCourseTab.bind(this.opening);

  // Names under which answers are stored.
  readonly getSectionsCacheKey = cacheKeys.getSectionsCacheKey;
  readonly getModuleCacheKey = cacheKeys.getModuleCacheKey;
  readonly getModuleByModNameCacheKey = cacheKeys.getModuleByModNameCacheKey;
  readonly getModuleBasicInfoByInstanceCacheKey = cacheKeys.getModuleBasicInfoByInstanceCacheKey;
  readonly getActivitiesCompletionCacheKey = cacheKeys.getActivitiesCompletionCacheKey;
  readonly getCourseBlocksCacheKey = cacheKeys.getCourseBlocksCacheKey;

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
