import { Component, HostBinding, Input, type OnChanges } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesCourseToShow } from '@/core/features/courses/types';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreColors } from '@/core/singletons/colors';

/** The image of a course, or a cap in the colour of the course. */
@Component({
  selector: 'core-course-image',
  templateUrl: './course-image.html',
  styleUrl: './course-image.scss',
  standalone: false,
})
export class CoreCourseImageComponent implements OnChanges {
  /** The course. The component also sets the image and the colour of this object. */
  @Input() course?: CoreCoursesCourseToShow;
  /** Whether the image covers the element around it. */
  @Input({ transform: isOn }) @HostBinding('class.fill-container') fill = false;
  /** Whether the first file of the course is shown when its image can't be loaded. */
  @Input({ transform: isOn }) tryFiles = false;

  @HostBinding('style.--course-color') color?: string;
  @HostBinding('style.--course-color-tint') colorTint?: string;
  @HostBinding('class') colorClass = '';

  /** Images that could not be loaded. They are not tried again. */
  private readonly failedImages = new Set<string>();

  ngOnChanges(): void {
    void this.setCourseColor();
  }

  loadFallbackCourseIcon(): void {
    const { courseimage, overviewfiles = [] } = this.course ?? {};
    if (courseimage) this.failedImages.add(courseimage);
    if (!this.tryFiles) overviewfiles.forEach((file) => this.failedImages.add(CoreFileHelper.getFileUrl(file)));
    void this.setCourseColor();
  }

  private async setCourseColor(): Promise<void> {
    const { course } = this;
    if (!course) return;
    const hasFailed = (): boolean => !!course.courseimage && this.failedImages.has(course.courseimage);
    if (hasFailed()) delete course.courseimage;
    await CoreCoursesHelper.loadCourseColorAndImage(course);
    if (hasFailed()) {
      const look: CoreCoursesCourseToShow = { id: course.id };
      await CoreCoursesHelper.loadCourseColorAndImage(look);
      Object.assign(course, look, { courseimage: undefined });
    }
    if (course !== this.course) return; // another course is shown now

    this.color = course.color;
    this.colorTint = course.color && CoreColors.lighter(course.color, 50);
    this.colorClass = !course.color && course.colorNumber !== undefined ? `course-color-${course.colorNumber}` : '';
  }
}
