import { inject, Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ALL_SECTIONS_ID } from '../../constants';
import type { CoreCourseAnyCourse, CoreCourseSectionWithStatus } from '../../types';
import { CoreCourse } from '../course';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsHandlerToDisplay,
  type CoreCourseOptionsMenuHandlerToDisplay,
} from '../course-options-delegate';
import { CoreCourseSectionDownloads } from './section-downloads';
import { CoreCourseSectionsHelper } from './sections';
import type { CoreCourseDownloadStatusInfo } from './status-info';

/** Data that a page has already when it downloads a course. */
export interface CoreCoursePrefetchCourseOptions {
  sections?: CoreCourseSectionWithStatus[];
  courseHandlers?: CoreCourseOptionsHandlerToDisplay[];
  menuHandlers?: CoreCourseOptionsMenuHandlerToDisplay[];
  isGuest?: boolean;
}

export interface CoreCourseCoursesProgress {
  /** The number of courses whose download has ended, with or without an error. */
  count: number;
  total: number;
  /** The course whose download has ended last. */
  courseId?: number;
  success: boolean;
}

/** Downloads whole courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseDownloads {
  private readonly sectionDownloads = inject(CoreCourseSectionDownloads);
  private readonly sections = inject(CoreCourseSectionsHelper);
  /** The running downloads, by site and course. */
  private readonly running = new Map<string, Promise<void>>();

  /** The running download of a course, if there is one. */
  getCourseDownloadPromise(courseId: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<void> | undefined {
    return this.running.get(`${siteId}#${courseId}`);
  }

  /** Downloads a course after a tap on a button. Asks the user first, and shows the progress in the button. */
  async confirmAndPrefetchCourse(
    info: CoreCourseDownloadStatusInfo,
    course: CoreCourseAnyCourse,
    options: CoreCoursePrefetchCourseOptions = {},
  ): Promise<void> {
    const { icon, status, statusTranslatable } = info;
    const { DOWNLOADING, ICON_DOWNLOADING } = CoreConstants;
    Object.assign(info, {
      downloadSucceeded: false,
      icon: ICON_DOWNLOADING,
      status: DOWNLOADING,
      loading: true,
      statusTranslatable: 'core.downloading',
    });
    try {
      const sections = options.sections ?? (await CoreCourse.getSections(course.id, false, true));
      await this.sectionDownloads.confirmDownloadSizeSection(course.id, undefined, sections, true);

      const [courseHandlers, menuHandlers] = await Promise.all([
        options.courseHandlers ?? CoreCourseOptionsDelegate.getHandlersToDisplay(course, false, options.isGuest),
        options.menuHandlers ?? CoreCourseOptionsDelegate.getMenuHandlersToDisplay(course, false, options.isGuest),
      ]);
      await this.prefetchCourse(course, sections, courseHandlers, menuHandlers);
      info.downloadSucceeded = true;
    } catch (error) {
      Object.assign(info, { icon, status, statusTranslatable });
      throw error;
    } finally {
      info.loading = false;
    }
  }

  /**
   * Downloads several courses. Rejects when the user cancels. If one of them fails, the others are still downloaded
   * before this rejects.
   */
  async confirmAndPrefetchCourses(
    courses: CoreCourseAnyCourse[],
    options: { onProgress?: (progress: CoreCourseCoursesProgress) => void } = {},
  ): Promise<void> {
    const texts = ['core.areyousure', 'core.courses.downloadcourses'].map((key) => Translate.instant(key));
    await CoreDomUtils.showConfirm(texts[0], texts[1]);

    const total = courses.length;
    let count = 0;
    options.onProgress?.({ count, total, success: true });
    await CoreUtils.allPromises(
      courses.map(async (course) => {
        let success = false;
        try {
          const [sections, courseHandlers, menuHandlers] = await Promise.all([
            CoreCourse.getSections(course.id, false, true),
            CoreCourseOptionsDelegate.getHandlersToDisplay(course),
            CoreCourseOptionsDelegate.getMenuHandlersToDisplay(course),
          ]);
          await this.prefetchCourse(course, sections, courseHandlers, menuHandlers);
          success = true;
        } finally {
          options.onProgress?.({ count: ++count, total, courseId: course.id, success });
        }
      }),
    );
  }

  /** Downloads several courses after a tap on a button, and shows the progress in it. */
  async prefetchCourses(courses: CoreCourseAnyCourse[], prefetch: CoreCourseDownloadStatusInfo): Promise<void> {
    Object.assign(prefetch, { loading: true, icon: CoreConstants.ICON_DOWNLOADING, badge: '' });
    try {
      await this.confirmAndPrefetchCourses(courses, {
        onProgress: (progress) => {
          const { count, total } = progress;
          const badgeA11yText = Translate.instant('core.course.downloadcoursesprogressdescription', progress);
          Object.assign(prefetch, { badge: `${count} / ${total}`, badgeA11yText, count, total });
        },
      });
      prefetch.icon = CoreConstants.ICON_OUTDATED;
    } finally {
      Object.assign(prefetch, { loading: false, badge: '' });
    }
  }

  /** Downloads a course. If it is being downloaded already, the result of that download is answered. */
  prefetchCourse(
    course: CoreCourseAnyCourse,
    sections: CoreCourseSectionWithStatus[],
    courseHandlers: CoreCourseOptionsHandlerToDisplay[],
    courseMenuHandlers: CoreCourseOptionsMenuHandlerToDisplay[],
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const key = `${siteId}#${course.id}`;
    const download =
      this.running.get(key) ??
      this.downloadCourse(course, sections, [...courseHandlers, ...courseMenuHandlers], siteId).finally(() =>
        this.running.delete(key),
      );
    this.running.set(key, download);
    return download;
  }

  private async downloadCourse(
    course: CoreCourseAnyCourse,
    sections: CoreCourseSectionWithStatus[],
    handlers: Pick<CoreCourseOptionsHandlerToDisplay, 'prefetch'>[],
    siteId: string,
  ): Promise<void> {
    await CoreCourse.setCourseStatus(course.id, CoreConstants.DOWNLOADING, siteId);
    // The user may delete the data of the site during the download. Then the course must not be marked as downloaded.
    const isStillWanted = async (): Promise<boolean> =>
      (await CoreCourse.getCourseStatus(course.id, siteId)) === CoreConstants.DOWNLOADING;
    try {
      const allSections = sections[0]?.id === ALL_SECTIONS_ID ? sections[0] : this.sections.createAllSectionsSection();
      const modules = CoreCourse.getSectionsModules(sections);
      const hasCompletion = modules.length > 0 && 'completion' in modules[0];
      await CoreUtils.allPromises([
        this.sectionDownloads.prefetchSection(allSections, course.id, sections),
        ...handlers.map((handler) => handler.prefetch(course)),
        // these answers are stored on the device when they are read
        CoreCourses.getCoursesByField('id', course.id),
        !hasCompletion && CoreCourse.getActivitiesCompletionStatus(course.id),
        CoreFilterHelper.getFilters('course', course.id),
      ]);
    } catch (error) {
      if (await isStillWanted()) await CoreCourse.setCoursePreviousStatus(course.id, siteId);
      throw error;
    }
    if (await isStillWanted()) await CoreCourse.setCourseStatus(course.id, CoreConstants.DOWNLOADED, siteId);
  }
}
