import { whenIdle } from '@/core/singletons/idle';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../../types';

/** Most people open few types of activities, and those at the top of the course first. */
const MAX_TYPES = 5;

/**
 * Loads what shows the activities that the user may open next. The device has those scripts, but slow phones take a while to read them:
 * they do so while nobody waits.
 *
 * @param isOver Whether the user has gone elsewhere.
 */
export async function loadNextActivities(course: CoreCourseAnyCourse, sections: CoreCourseSection[], isOver: () => boolean): Promise<void> {
  const modules = CoreCourse.getSectionsModules(sections)
    .filter((module) => CoreCourse.moduleHasView(module) && CoreCourseHelper.canUserViewModule(module));
  for (const type of [...new Set(modules.map(({ modname }) => modname))].slice(0, MAX_TYPES)) {
    await whenIdle();
    if (isOver()) return;
    await CoreCourseModuleDelegate.getMainComponent(course, modules.find(({ modname }) => modname === type)!); // its failure is only logged
  }
}
