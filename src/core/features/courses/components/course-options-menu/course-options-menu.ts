import { Component, Input, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import type { CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper';
import { PopoverController } from '@/core/singletons';
import type { CoreCoursesCourseOption } from '../../classes/course-card';
import { CoreCourses } from '../../services/courses';
import type { CoreCoursesCardCourse } from '../../types';

/** The menu of one of the user's courses, in a popover. A tap on an entry closes it. */
@Component({
  selector: 'core-courses-course-options-menu',
  templateUrl: './course-options-menu.html',
  styleUrl: './course-options-menu.scss',
  standalone: false,
})
export class CoreCoursesCourseOptionsMenuComponent implements OnInit {
  @Input({ required: true }) course!: CoreCoursesCardCourse;
  /** The card changes this object while the menu is open. */
  @Input({ required: true }) prefetch!: CoreCourseDownloadStatusInfo;

  downloadCourseEnabled = false;

  get isOnDevice(): boolean {
    return this.prefetch.status === CoreConstants.DOWNLOADED || this.prefetch.status === CoreConstants.OUTDATED;
  }

  ngOnInit(): void {
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
  }

  action(option: CoreCoursesCourseOption): void {
    void PopoverController.dismiss(option);
  }
}
