import { CoreCourseHelper, type CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';

/** The download of all courses that are shown, and what its button has to tell. */
export class AddonBlockMyOverviewDownloads {
  status: CoreCourseDownloadStatusInfo = { icon: '', statusTranslatable: 'core.loading', status: '', loading: true };

  private isDownloading = false;
  private lastRun = 0;

  async start(courses: CoreCoursesEnrolledCourse[]): Promise<void> {
    this.isDownloading = true;
    try {
      await CoreCourseHelper.prefetchCourses(courses, this.status);
    } finally {
      this.isDownloading = false;
    }
  }

  /**
   * Finds out what the button has to show, unless it shows a download. When several answers are on their way, the one
   * for the latest courses counts.
   */
  async update(courses: CoreCoursesEnrolledCourse[]): Promise<void> {
    const run = ++this.lastRun;
    const info = await CoreCourseHelper.initPrefetchCoursesIcons(courses, { ...this.status });
    if (this.isDownloading || run !== this.lastRun) return;
    // Each course shows its own download. A download that was running when the app was closed may still count as
    // running here, so the button ignores that state.
    this.status = {
      ...info,
      loading: false,
      ...(info.loading && { statusTranslatable: 'core.courses.downloadcourses' }),
    };
  }
}
