import { Component, HostBinding, Input, type OnChanges } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesCourseToShow } from '@/core/features/courses/types';
import { CoreColors } from '@/core/singletons/colors';

/** The image of a course, or a cap in the colour of the course. */
@Component({ selector: 'core-course-image', templateUrl: './course-image.html', styleUrl: './course-image.scss', standalone: false })
export class CoreCourseImageComponent implements OnChanges {
  /** Gets to know its image and colour. */
  @Input() course?: CoreCoursesCourseToShow;
  /** Whether to cover the element around. */
  @Input({ transform: isOn }) @HostBinding('class.fill-container') fill = false;

  @HostBinding('style.--course-color') color?: string;
  @HostBinding('style.--course-color-tint') colorTint?: string;
  @HostBinding('class') colorClass = '';

  /** Id of a course whose image could not be loaded. */
  private failedCourseId?: number;

  ngOnChanges(): void {
    void this.setCourseColor();
  }

  /** The image could not be loaded: it is not tried again as long as this course is shown. */
  loadFallbackCourseIcon(): void {
    this.failedCourseId = this.course?.id;
    void this.setCourseColor();
  }

  private async setCourseColor(): Promise<void> {
    const { course } = this;
    if (!course) return;
    if (course.id === this.failedCourseId) {
      const look: CoreCoursesCourseToShow = { id: course.id };
      delete course.courseimage;
      await CoreCoursesHelper.loadCourseColorAndImage(look);
      Object.assign(course, look);
    } else {
      await CoreCoursesHelper.loadCourseColorAndImage(course);
    }
    if (course !== this.course) return; // another one is shown by now

    this.color = course.color;
    this.colorTint = course.color && CoreColors.lighter(course.color, 50);
    this.colorClass = !course.color && course.colorNumber !== undefined ? `course-color-${course.colorNumber}` : '';
  }
}
