import type { CoreCourseModulePrefetchHandler } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData, CoreCourseSectionWithStatus } from '@/core/features/course/types';

/** A section, with what it takes on the device. */
export interface StorageCourseSection extends CoreCourseSectionWithStatus {
  modules: StorageCourseModule[];
  /** In bytes. */
  totalSize: number;
  calculatingSize: boolean;
  expanded: boolean;
}

/** An activity, with what it takes on the device. */
export interface StorageCourseModule extends CoreCourseModuleData {
  /** In bytes. Absent until it is measured. */
  totalSize?: number;
  calculatingSize: boolean;
  downloadStatus?: string;
  /** Whether its status is being found out, or it is being downloaded. */
  spinner?: boolean;
  /** Only of activities that show a download button. */
  prefetchHandler?: CoreCourseModulePrefetchHandler;
}

/** A course that is on the device, or on its way there. */
export interface DownloadedCourse {
  id: number;
  title: string;
  /** In bytes. */
  totalSize: number;
  /** Whether its size is still unknown, or may have changed. */
  calculatingSize: boolean;
  isDownloading: boolean;
}
