/*
 * Hands the id of a course to the course helper, which gets and opens it; nothing here waits for
 * that or uses its result.
 */
import { Component, Input } from '@angular/core';
import { CoreCourseHelper } from '../../services/course-helper';
import type { CoreCourseTagItem } from '../../services/handlers/course-tag-area';

/** The courses that have a tag. */
@Component({ selector: 'core-course-tag-area', templateUrl: './tag-area.html', standalone: false })
export class CoreCourseTagAreaComponent {
  @Input() items: CoreCourseTagItem[] = [];

  openCourse(courseId: number): void {
    void CoreCourseHelper.getAndOpenCourse(courseId);
  }
}
