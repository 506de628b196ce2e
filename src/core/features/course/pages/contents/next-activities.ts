import { whenIdle } from '@/core/singletons/idle';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../../types';

/**
 * How many types are loaded. Most people use only a few types of activities, and open those at the top of the course
 * first.
 */
const MAX_TYPES = 5;

/**
 * Loads the components of the activities that the user may open next. Their scripts are on the device, but slow phones
 * take a while to read them. So that is done while nobody waits for it.
 *
 * @param isOver Whether the user has left the page.
 */
export async function loadNextActivities(
  course: CoreCourseAnyCourse,
  sections: CoreCourseSection[],
  isOver: () => boolean,
): Promise<void> {
  const modules = CoreCourse.getSectionsModules(sections).filter(
    (module) => CoreCourse.moduleHasView(module) && CoreCourseHelper.canUserViewModule(module),
  );
  for (const type of [...new Set(modules.map(({ modname }) => modname))].slice(0, MAX_TYPES)) {
    await whenIdle();
    if (isOver()) return;
    // never rejects: errors are only logged
    await CoreCourseModuleDelegate.getMainComponent(
      course,
      modules.find(({ modname }) => modname === type)!,
    );
  }
}
