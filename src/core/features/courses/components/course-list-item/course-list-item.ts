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

/** "listwithenrol" also finds out whether the user is in the course; the others are for courses of the user. */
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
  /** The ways into the course, for those who are not in it. */
  enrolmentIcons: CoreEnrolIconRecord[] = [];

  get isCard(): boolean {
    return this.layout === 'card' || this.layout === 'summarycard';
  }

  get showsProgress(): boolean {
    return this.layout !== 'summarycard' && this.isEnrolled && this.progress >= 0 && this.completionUserTracked;
  }

  async ngOnInit(): Promise<void> {
    this.isEnrolled = this.layout !== 'listwithenrol' || this.course.progress !== undefined || await this.loadEnrolledCourse();
    if (this.isEnrolled) {
      const canHaveMenu = this.layout === 'card' || this.layout === 'list';
      this.courseOptionMenuEnabled = canHaveMenu && typeof this.course.isfavourite === 'boolean';
      await this.initPrefetchCourse();
    } else if (this.course.enrollmentmethods) {
      this.enrolmentIcons = await CoreUtils.ignoreErrors(
        CoreEnrolHelper.getEnrolmentIcons(this.course.enrollmentmethods, this.course.id), [], // the course's own page tells more
      );
    }
  }

  ngOnChanges(): void {
    void this.initPrefetchCourse();
    this.updateCourseFields();
  }

  async openCourse(): Promise<void> {
    if (this.isEnrolled) await CoreCourseHelper.openCourse(this.course, { params: { isGuest: false } });
    else await CoreNavigator.navigateToSitePath(`/course/${this.course.id}/summary`, { params: { course: this.course } });
  }

  override async showCourseOptionsMenu(event: Event): Promise<void> {
    void this.initPrefetchCourse(true);
    await super.showCourseOptionsMenu(event);
  }

  override updateCourseStatus(status: string): void {
    super.updateCourseStatus(status);
    this.prefetchCourseData.downloadSucceeded = status === CoreConstants.DOWNLOADED;
  }

  /** @param forced Whether the status counts also while only the menu shows it. */
  async initPrefetchCourse(forced = false): Promise<void> {
    if (this.isEnrolled && this.showDownload && (forced || !this.courseOptionMenuEnabled)) await this.followCourseStatus();
  }

  override updateCourseFields(): void {
    this.progress = this.course.progress ?? -1;
    this.completionUserTracked = this.course.completionusertracked ?? false;
  }

  /** Whether the user is in the course. The list gets to know what only his own courses tell. */
  private async loadEnrolledCourse(): Promise<boolean> {
    try {
      Object.assign(this.course, await CoreCourses.getUserCourse(this.course.id));
    } catch {
      return false; // he is not in it, as far as anybody knows
    }
    this.updateCourseFields();
    return true;
  }
}
