/*
 * Puts the parts of the course helper together into one injectable provider and exports an object
 * through which its methods are called. The provider has no code of its own, so a new function
 * belongs in one of the parts. Parts that need each other inject the part directly, as the course
 * downloads do with the section downloads.
 */
import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourseAccess } from './course-helper/access';
import { CoreCourseManualCompletion } from './course-helper/completion';
import { CoreCourseDownloads } from './course-helper/course-downloads';
import { CoreCourseMainFileHelper } from './course-helper/main-file';
import { CoreCourseModulesHelper } from './course-helper/modules';
import { CoreCourseSectionDownloads } from './course-helper/section-downloads';
import { CoreCourseSectionsHelper } from './course-helper/sections';
import { CoreCourseStatusInfo } from './course-helper/status-info';
import { CoreCourseStoredData } from './course-helper/stored-data';

export type { CoreCourseDownloadStatusInfo } from './course-helper/status-info';

/** Functions that pages need for courses. The work is done by the classes in `course-helper/`. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider extends joinParts(() => [
  CoreCourseAccess,
  CoreCourseManualCompletion,
  CoreCourseDownloads,
  CoreCourseMainFileHelper,
  CoreCourseModulesHelper,
  CoreCourseSectionDownloads,
  CoreCourseSectionsHelper,
  CoreCourseStatusInfo,
  CoreCourseStoredData,
]) {}

/**
 * Callers use this object and needn't inject the provider themselves.
 */
export const CoreCourseHelper = makeSingletonProxy(CoreCourseHelperProvider);
