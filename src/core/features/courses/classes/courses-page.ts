import { Directive, type OnDestroy } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { ACTION_ENROL, EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED, EVENT_MY_COURSES_UPDATED } from '../constants';
import { CoreCourses } from '../services/courses';

/** Base of the pages that list courses. It has a switch that shows the download buttons of the courses. */
@Directive()
export abstract class CoreCoursesPageBase implements OnDestroy {
  /** Whether the site allows downloading single courses, and several courses at once. */
  downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
  downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
  /** Whether the courses show their download buttons. */
  downloadEnabled = this.canDownload && CoreCourses.getCourseDownloadOptionsEnabled();

  protected isDestroyed = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly observers = [
    CoreEvents.on(
      EVENT_MY_COURSES_UPDATED,
      ({ action }) => {
        if (action === ACTION_ENROL) void this.reload();
      },
      this.siteId,
    ),
    CoreEvents.on(CoreEvents.SITE_UPDATED, () => this.siteUpdated(), this.siteId),
    CoreEvents.on(
      EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED,
      ({ enabled }) => (this.downloadEnabled = this.canDownload && enabled),
    ),
  ];

  get canDownload(): boolean {
    return this.downloadCourseEnabled || this.downloadCoursesEnabled;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.observers.forEach((observer) => observer.off());
  }

  /** The switch applies to all lists of courses. */
  toggleDownload(): void {
    CoreCourses.setCourseDownloadOptionsEnabled(this.downloadEnabled);
  }

  protected siteUpdated(): void {
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
    this.downloadEnabled &&= this.canDownload;
  }

  protected showError(error: unknown, defaultKey: string): void {
    if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, defaultKey, true);
  }

  /** Loads the courses again, as the user has been enrolled in another one. */
  protected abstract reload(): Promise<void>;
}
