import { Component, Input, type OnChanges, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { isOn } from '@/core/directives/flags';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreEnrolHelper } from '@/core/features/enrol/services/enrol-helper';
import type { CoreEnrolIconRecord } from '@/core/features/enrol/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreCoursesCourseCard } from '../../classes/course-card';
import { CoreCourses } from '../../services/courses';

/**
 * "listwithenrol" is for courses in which the user may not be enrolled, and finds that out. The others are for the
 * user's own courses.
 */
export type CoreCoursesCourseListItemLayout = 'card' | 'list' | 'listwithenrol' | 'summarycard';

/** A course in a list. */
@Component({
  selector: 'core-courses-course-list-item',
  templateUrl: './course-list-item.html',
  styleUrl: './course-list-item.scss',
  standalone: false,
})
export class CoreCoursesCourseListItemComponent extends CoreCoursesCourseCard implements OnInit, OnChanges {
  @Input({ transform: isOn }) showDownload = false;
  @Input() layout: CoreCoursesCourseListItemLayout = 'listwithenrol';

  isEnrolled = false;
  /** Icons for the ways to enrol, if the user isn't enrolled. */
  enrolmentIcons: CoreEnrolIconRecord[] = [];

  get isCard(): boolean {
    return this.layout === 'card' || this.layout === 'summarycard';
  }

  get showsProgress(): boolean {
    return this.layout !== 'summarycard' && this.isEnrolled && this.progress >= 0 && this.completionUserTracked;
  }

  async ngOnInit(): Promise<void> {
    this.isEnrolled =
      this.layout !== 'listwithenrol' || this.course.progress !== undefined || (await this.loadEnrolledCourse());
    if (this.isEnrolled) {
      const canHaveMenu = this.layout === 'card' || this.layout === 'list';
      this.courseOptionMenuEnabled = canHaveMenu && typeof this.course.isfavourite === 'boolean';
      await this.initPrefetchCourse();
    } else if (this.course.enrollmentmethods) {
      this.enrolmentIcons = await CoreUtils.ignoreErrors(
        // if this fails, the course's own page still shows the ways to enrol
        CoreEnrolHelper.getEnrolmentIcons(this.course.enrollmentmethods, this.course.id),
        [],
      );
    }
  }

  ngOnChanges(): void {
    void this.initPrefetchCourse();
    this.updateCourseFields();
  }

  async openCourse(): Promise<void> {
    if (this.isEnrolled) await CoreCourseHelper.openCourse(this.course, { params: { isGuest: false } });
    else
      await CoreNavigator.navigateToSitePath(`/course/${this.course.id}/summary`, { params: { course: this.course } });
  }

  override async showCourseOptionsMenu(event: Event): Promise<void> {
    void this.initPrefetchCourse(true);
    await super.showCourseOptionsMenu(event);
  }

  override updateCourseStatus(status: string): void {
    super.updateCourseStatus(status);
    this.prefetchCourseData.downloadSucceeded = status === CoreConstants.DOWNLOADED;
  }

  /** @param forced Whether the status is needed even if the button is hidden, as for the menu. */
  async initPrefetchCourse(forced = false): Promise<void> {
    if (this.isEnrolled && this.showDownload && (forced || !this.courseOptionMenuEnabled))
      await this.followCourseStatus();
  }

  override updateCourseFields(): void {
    this.progress = this.course.progress ?? -1;
    this.completionUserTracked = this.course.completionusertracked ?? false;
  }

  /**
   * Whether the user is enrolled in the course. If so, adds the properties that only the list of the user's courses
   * has.
   */
  private async loadEnrolledCourse(): Promise<boolean> {
    try {
      Object.assign(this.course, await CoreCourses.getUserCourse(this.course.id));
    } catch {
      // as far as the app knows, the user isn't enrolled
      return false;
    }
    this.updateCourseFields();
    return true;
  }
}
