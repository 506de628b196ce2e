/*
 * Lists the downloaded courses of the current site with their sizes, and lets the user delete one,
 * several or everything. At the start the list is loaded with sizes of 0, then each course is
 * measured by itself, and the front page joins if it takes space. Status events update a row and
 * measure it again. The rows are sorted only when no size is pending, so `calculatingSize` of the
 * courses steers the order of the whole list. The size of the site is found separately and does
 * not depend on the courses.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { ALL_COURSES_CLEARED } from '@/core/features/course/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSettingsHelper, type CoreSiteSpaceUsage } from '@/core/features/settings/services/settings-helper';
import { CoreSiteHome } from '@/core/features/sitehome/services/sitehome';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { calculateDownloadedCourseSize } from '../../classes/stored-size';
import type { DownloadedCourse } from '../../types';

/** What the site and its courses take on the device. */
@Component({
  selector: 'page-addon-storagemanager-courses-storage',
  templateUrl: './courses-storage.html',
  styleUrl: './courses-storage.scss',
  standalone: false,
})
export class AddonStorageManagerCoursesStoragePage implements OnInit, OnDestroy {
  /**
   * Read once, so the event filter, the measuring and the deletion keep to the same account.
   */
  readonly siteId = CoreSites.getCurrentSiteId();
  loaded = false;
  /** The largest first, once all are measured: rows that move are hard to hit. */
  downloadedCourses: DownloadedCourse[] = [];
  spaceUsage: CoreSiteSpaceUsage = { cacheEntries: 0, spaceUsage: 0 };

  private observer?: CoreEventObserver;
  private isDestroyed = false;

  /** In bytes. */
  get totalSize(): number {
    // A course that has not been measured counts as 0, so the sum grows while sizes come in.
    return this.downloadedCourses.reduce((total, { totalSize }) => total + totalSize, 0);
  }

  get calculatingSize(): boolean {
    return this.downloadedCourses.some(({ calculatingSize }) => calculatingSize);
  }

  get completelyDownloadedCourses(): DownloadedCourse[] {
    return this.downloadedCourses.filter(({ isDownloading }) => !isDownloading);
  }

  async ngOnInit(): Promise<void> {
    this.observer = CoreEvents.on(
      CoreEvents.COURSE_STATUS_CHANGED,
      ({ courseId, status }) => void this.onCourseUpdated(courseId, status),
      this.siteId,
    );
    // Not awaited, so a slow measurement of the site does not hold up the courses. It handles its
    // own failure.
    void this.measureSite();
    try {
      await this.loadCourses();
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true);
    }
    // the site's data can be deleted in any case
    this.loaded = true;
    // The rows are already visible here. The list is copied before the front page is added, which
    // comes with its size and need not be measured again.
    await Promise.all([...this.downloadedCourses.map((course) => this.measure(course)), this.addSiteHome()]);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observer?.off();
  }

  openCourse({ id, title }: DownloadedCourse): void {
    void CoreNavigator.navigateToSitePath(`/storage/${id}`, { params: { title } });
  }

  async deleteSiteStorage(): Promise<void> {
    try {
      const siteName = await CoreSites.getRequiredCurrentSite().getSiteName();
      this.spaceUsage = await CoreSettingsHelper.deleteSiteStorage(siteName, this.siteId);
    } catch {
      // the user has decided not to delete, or has seen the error
    }
  }

  async deleteCourse(event: Event, course: DownloadedCourse): Promise<void> {
    // Keeps the click from also triggering handlers of the elements around the button.
    event.stopPropagation();
    await this.deleteCourses([course], 'addon.storagemanager.confirmdeletedatafrom', { name: course.title });
  }

  async deleteCompletelyDownloadedCourses(): Promise<void> {
    await this.deleteCourses(this.completelyDownloadedCourses, 'addon.storagemanager.confirmdeletecourses');
  }

  private async loadCourses(): Promise<void> {
    const [courses, downloadedIds] = await Promise.all([
      CoreCourses.getUserCourses(),
      CoreCourse.getDownloadedCourseIds(),
    ]);
    // Only courses that are both among the user's and downloaded get a row. They all start with
    // `calculatingSize` set, so the first size to arrive cannot reorder the list.
    this.downloadedCourses = await Promise.all(
      courses
        .filter(({ id }) => downloadedIds.includes(id))
        .map(async ({ id, displayname, fullname }) => ({
          id,
          title: displayname || fullname,
          totalSize: 0,
          calculatingSize: true,
          isDownloading: await isDownloading(id),
        })),
    );
  }

  /** Adds the site's front page if it takes any space. It can't be downloaded as a course, but its activities can. */
  private async addSiteHome(): Promise<void> {
    if (!(await CoreSiteHome.isAvailable(this.siteId))) return;
    const id = CoreSites.getCurrentSiteHomeId();
    // A failure counts as 0, and then the front page is not listed.
    const totalSize = await CoreUtils.ignoreErrors(calculateDownloadedCourseSize(id), 0);
    if (!totalSize) return;
    const title = Translate.instant('core.sitehome.sitehome');
    this.downloadedCourses.push({
      id,
      title,
      totalSize,
      calculatingSize: false,
      isDownloading: await isDownloading(id),
    });
    this.sort();
  }

  private async measure(course: DownloadedCourse): Promise<void> {
    if (this.isDestroyed) return;
    // Also set when a listed course is measured again, which holds back the sorting until the new
    // size is known.
    course.calculatingSize = true;
    try {
      course.totalSize = await calculateDownloadedCourseSize(course.id);
    } catch {
      // Without the list of the course's contents, nothing can be measured. The last known size stays.
    }
    course.calculatingSize = false;
    // With three courses, the first two calls find another one pending and do nothing; the third
    // sorts.
    this.sort();
  }

  private sort(): void {
    // For 50 and 200 the difference is 150, which is positive and puts 200 first.
    if (!this.calculatingSize) this.downloadedCourses.sort((one, other) => other.totalSize - one.totalSize);
  }

  private async measureSite(): Promise<void> {
    // if this fails, the last known size is shown, and the data can still be deleted
    const usage = await CoreUtils.ignoreErrors(CoreSettingsHelper.getSiteSpaceUsage(this.siteId));
    this.spaceUsage = usage ?? this.spaceUsage;
  }

  private async onCourseUpdated(courseId: number, status: string): Promise<void> {
    // This id stands for all courses at once, so it is checked before looking for a row.
    if (courseId === ALL_COURSES_CLEARED) {
      this.downloadedCourses = [];
      return;
    }
    // A course without a row is ignored; one that is downloaded while the page is open is not
    // added.
    const course = this.downloadedCourses.find(({ id }) => id === courseId);
    if (!course) return;
    course.isDownloading = status === CoreConstants.DOWNLOADING;
    await this.measure(course);
  }

  private async deleteCourses(courses: DownloadedCourse[], question: string, params?: { name: string }): Promise<void> {
    try {
      // Rejects when the user declines, which ends the method before anything is deleted.
      await CoreDomUtils.showDeleteConfirm(question, params);
    } catch {
      // the user has changed their mind
      return;
    }

    await CoreDomUtils.showOperationModals(
      'core.deleting',
      true,
      async () => {
        await CoreUtils.allPromises(courses.map(({ id }) => CoreCourseHelper.deleteCourseFiles(id)));
        // Runs after the files are deleted, so the rows stay if that rejects. It filters the
        // present list, as an event may have replaced it in the meantime.
        this.downloadedCourses = this.downloadedCourses.filter((course) => !courses.includes(course));
      },
      'core.errordeletefile',
    );
    void this.measureSite();
  }
}

/** Whether a course is on its way to the device. A download that was cut off when the app was closed is forgotten. */
async function isDownloading(courseId: number): Promise<boolean> {
  if ((await CoreCourse.getCourseStatus(courseId)) !== CoreConstants.DOWNLOADING) return false;
  // A promise exists only for a download that runs now. The status is stored and outlives the app,
  // so without a promise it is a leftover.
  if (CoreCourseHelper.getCourseDownloadPromise(courseId)) return true;
  // Puts back the status from before the download, for example `DOWNLOADED` for a course that was
  // being refreshed.
  await CoreCourse.setCoursePreviousStatus(courseId);
  return false;
}
