import { inject, Injectable } from '@angular/core';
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

export type { CoreCourseGuestAccessInfo, CoreCourseWithEnrolment } from './course-helper/access';
export type { CoreCourseCoursesProgress, CoreCoursePrefetchCourseOptions } from './course-helper/course-downloads';
export type { CoreCourseMainFile } from './course-helper/main-file';
export type { CoreNavigateToModuleOptions } from './course-helper/modules';
export type { CoreCourseDownloadStatusInfo } from './course-helper/status-info';
export type { CoreCourseModuleDownloadInfo, CoreCourseModulePackageLastDownloaded } from './course-helper/stored-data';

/** Functions that pages need for courses. The work is done by the classes in `course-helper/`. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider {
  private readonly access = inject(CoreCourseAccess);
  private readonly completion = inject(CoreCourseManualCompletion);
  private readonly courseDownloads = inject(CoreCourseDownloads);
  private readonly mainFile = inject(CoreCourseMainFileHelper);
  private readonly modules = inject(CoreCourseModulesHelper);
  private readonly sectionDownloads = inject(CoreCourseSectionDownloads);
  private readonly sections = inject(CoreCourseSectionsHelper);
  private readonly statusInfo = inject(CoreCourseStatusInfo);
  private readonly storedData = inject(CoreCourseStoredData);

  // Preparing sections and activities for the screen.
  readonly addHandlerDataForModules = this.sections.addHandlerDataForModules.bind(this.sections);
  readonly isModuleStealth = this.sections.isModuleStealth.bind(this.sections);
  readonly canUserViewModule = this.sections.canUserViewModule.bind(this.sections);
  readonly isSectionStealth = this.sections.isSectionStealth.bind(this.sections);
  readonly canUserViewSection = this.sections.canUserViewSection.bind(this.sections);
  readonly calculateModuleCompletionData = this.sections.calculateModuleCompletionData.bind(this.sections);
  readonly sectionHasContent = this.sections.sectionHasContent.bind(this.sections);
  readonly createAllSectionsSection = this.sections.createAllSectionsSection.bind(this.sections);

  // Downloads of sections.
  readonly getSectionDownloadId = this.sectionDownloads.getSectionDownloadId.bind(this.sectionDownloads);
  readonly calculateSectionStatus = this.sectionDownloads.calculateSectionStatus.bind(this.sectionDownloads);
  readonly calculateSectionsStatus = this.sectionDownloads.calculateSectionsStatus.bind(this.sectionDownloads);
  readonly confirmDownloadSizeSection = this.sectionDownloads.confirmDownloadSizeSection.bind(this.sectionDownloads);
  readonly prefetchSection = this.sectionDownloads.prefetchSection.bind(this.sectionDownloads);
  readonly prefetchSingleSectionIfNeeded = this.sectionDownloads.prefetchSingleSectionIfNeeded.bind(
    this.sectionDownloads,
  );
  readonly syncModulesAndPrefetchSection = this.sectionDownloads.syncModulesAndPrefetchSection.bind(
    this.sectionDownloads,
  );
  readonly prefetchSingleSection = this.sectionDownloads.prefetchSingleSection.bind(this.sectionDownloads);

  // Downloads of courses.
  readonly getCourseDownloadPromise = this.courseDownloads.getCourseDownloadPromise.bind(this.courseDownloads);
  readonly confirmAndPrefetchCourse = this.courseDownloads.confirmAndPrefetchCourse.bind(this.courseDownloads);
  readonly confirmAndPrefetchCourses = this.courseDownloads.confirmAndPrefetchCourses.bind(this.courseDownloads);
  readonly prefetchCourse = this.courseDownloads.prefetchCourse.bind(this.courseDownloads);
  readonly prefetchCourses = this.courseDownloads.prefetchCourses.bind(this.courseDownloads);
  readonly determineCoursesStatus = this.statusInfo.determineCoursesStatus.bind(this.statusInfo);
  readonly initPrefetchCoursesIcons = this.statusInfo.initPrefetchCoursesIcons.bind(this.statusInfo);
  readonly getCourseStatusIconAndTitle = this.statusInfo.getCourseStatusIconAndTitle.bind(this.statusInfo);
  readonly getCoursePrefetchStatusInfo = this.statusInfo.getCoursePrefetchStatusInfo.bind(this.statusInfo);
  readonly getCoursesPrefetchStatusInfo = this.statusInfo.getCoursesPrefetchStatusInfo.bind(this.statusInfo);
  readonly getPrefetchStatusIcon = this.statusInfo.getPrefetchStatusIcon.bind(this.statusInfo);

  // Data that are stored on the device.
  readonly getModulePrefetchInfo = this.storedData.getModulePrefetchInfo.bind(this.storedData);
  readonly getModulePackageLastDownloaded = this.storedData.getModulePackageLastDownloaded.bind(this.storedData);
  readonly deleteCourseFiles = this.storedData.deleteCourseFiles.bind(this.storedData);
  readonly removeModuleStoredData = this.storedData.removeModuleStoredData.bind(this.storedData);
  readonly confirmAndRemoveFiles = this.storedData.confirmAndRemoveFiles.bind(this.storedData);

  // Working with single activities.
  readonly prefetchModule = this.modules.prefetchModule.bind(this.modules);
  readonly navigateToModule = this.modules.navigateToModule.bind(this.modules);
  readonly navigateToModuleByInstance = this.modules.navigateToModuleByInstance.bind(this.modules);
  readonly openModule = this.modules.openModule.bind(this.modules);
  readonly getModuleCourseIdByInstance = this.modules.getModuleCourseIdByInstance.bind(this.modules);
  readonly hasABlockNamed = this.modules.hasABlockNamed.bind(this.modules);
  readonly registerModuleReminderClick = this.modules.registerModuleReminderClick.bind(this.modules);
  readonly downloadModule = this.mainFile.downloadModule.bind(this.mainFile);
  readonly downloadModuleAndOpenFile = this.mainFile.downloadModuleAndOpenFile.bind(this.mainFile);
  readonly openModuleFileInBrowser = this.mainFile.openModuleFileInBrowser.bind(this.mainFile);
  readonly downloadModuleWithMainFileIfNeeded = this.mainFile.downloadModuleWithMainFileIfNeeded.bind(this.mainFile);
  readonly downloadModuleWithMainFile = this.mainFile.downloadModuleWithMainFile.bind(this.mainFile);

  // Activities that users mark as done themselves.
  readonly loadOfflineCompletion = this.completion.loadOfflineCompletion.bind(this.completion);
  readonly loadModuleOfflineCompletion = this.completion.loadModuleOfflineCompletion.bind(this.completion);
  readonly changeManualCompletion = this.completion.changeManualCompletion.bind(this.completion);

  // Access to courses.
  readonly getCourse = this.access.getCourse.bind(this.access);
  readonly getAndOpenCourse = this.access.getAndOpenCourse.bind(this.access);
  readonly openCourse = this.access.openCourse.bind(this.access);
  readonly getCourseSummaryRouteModule = this.access.getCourseSummaryRouteModule.bind(this.access);
  readonly openCourseSummary = this.access.openCourseSummary.bind(this.access);
  readonly userHasAccessToCourse = this.access.userHasAccessToCourse.bind(this.access);
  readonly courseUsesGuestAccessInfo = this.access.courseUsesGuestAccessInfo.bind(this.access);
}

export const CoreCourseHelper = makeSingletonProxy(CoreCourseHelperProvider);
