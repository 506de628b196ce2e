import { CoreQueueRunner } from '@/core/classes/queue-runner';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreUtils } from '@/core/services/utils';

/**
 * Few courses at once: each looks up many files and answers, and what the user does meanwhile needs the database as
 * well.
 */
const measurements = new CoreQueueRunner(2);

/** How many bytes a course takes on the device, with the answers of the site that are kept for it. */
export function calculateDownloadedCourseSize(courseId: number): Promise<number> {
  return measurements.run(
    `${courseId}`,
    async () => {
      // a stored list of any age will do, as it names everything that was downloaded
      const sections = await CoreCourse.getSections(courseId, false, false, { omitExpires: true });
      const sizes = await Promise.all(
        CoreCourse.getSectionsModules(sections).map((module) =>
          CoreUtils.ignoreErrors(CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId), 0),
        ),
      );
      return sizes.reduce((total, size) => total + (size || 0), 0);
    },
    { allowRepeated: true },
  );
}
