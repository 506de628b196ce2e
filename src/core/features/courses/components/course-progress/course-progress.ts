/*
 * Copies what the template needs from the course into fields, both when an input changes and when
 * the base class receives new progress. The menu is decided once at the start, but the download
 * setting is read again when the site is updated. Saving settings and following downloads is left
 * to the base class, which works on the same course object.
 */
import { Component, Input, type OnChanges, type OnDestroy, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isNotOff, isOn } from '@/core/directives/flags';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCoursesCourseCard } from '../../classes/course-card';
import { CoreCourses } from '../../services/courses';

/**
 * One of the user's courses, with the progress. The app's own pages have another card: this one is only used by
 * templates of site plugins.
 */
@Component({
  selector: 'core-courses-course-progress',
  templateUrl: './course-progress.html',
  styleUrl: './course-progress.scss',
  standalone: false,
})
export class CoreCoursesCourseProgressComponent extends CoreCoursesCourseCard implements OnInit, OnChanges, OnDestroy {
  /** Whether to show more than the title. */
  @Input({ transform: isOn }) showAll = false;
  @Input({ transform: isNotOff }) showDownload = true;

  readonly loadingIcon = CoreConstants.ICON_LOADING;
  downloadCourseEnabled = false;
  isFavourite = false;

  private readonly siteUpdatedObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => this.updateDownloadEnabled(),
    CoreSites.getCurrentSiteId(),
  );

  get hasOnlyTitle(): boolean {
    return !this.showAll || (this.progress < 0 && !this.completionUserTracked);
  }

  ngOnInit(): void {
    this.updateDownloadEnabled();
    this.courseOptionMenuEnabled = this.showAll && typeof this.course.isfavourite === 'boolean';
  }

  ngOnChanges(): void {
    this.updateCourseFields();
  }

  override updateCourseFields(): void {
    const { isfavourite, progress, completionusertracked } = this.course;
    this.isFavourite = !!isfavourite;
    // Progress 0 counts as none here: 0 and undefined both become -1, while 35 stays 35.
    this.progress = progress || -1;
    this.completionUserTracked = completionusertracked ?? false;
  }

  /**
   * The base class only ends its own subscriptions, so both steps are needed.
   */
  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.siteUpdatedObserver.off();
  }

  async openCourse(): Promise<void> {
    await CoreCourseHelper.openCourse(this.course);
  }

  deleteCourse(): Promise<void> {
    return this.deleteCourseStoredData();
  }

  initPrefetchCourse(): Promise<void> {
    return this.followCourseStatus();
  }

  override async setCourseFavourite(favourite: boolean): Promise<void> {
    await super.setCourseFavourite(favourite);
    // The base class shows a failure instead of throwing it, so the value is taken from the
    // course, which is unchanged then, and not from the argument.
    this.isFavourite = !!this.course.isfavourite;
  }

  private updateDownloadEnabled(): void {
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
    // Can run again after each site update, since followCourseStatus returns at once if it is
    // already watching.
    if (this.downloadCourseEnabled) void this.followCourseStatus();
  }
}
