import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseModuleDelegate, type CoreCourseModuleHandlerData } from '../course-module-delegate';

/**
 * Tells of an activity how to show it in a list. Some handlers ask the site first, and the list should not wait for the slowest of them:
 * such an activity has its name and icon for a start, and the rest when it has come.
 *
 * @param patience How long to wait for the handler.
 */
export async function addHandlerData(
  module: CoreCourseModuleData, courseId: number, sectionId: number, forCoursePage: boolean, patience: Promise<void>,
): Promise<void> {
  const data = CoreCourseModuleDelegate.getModuleDataFor(module.modname, module, courseId, sectionId, forCoursePage);
  const early = toEarlyData(module, data);
  module.handlerData = await Promise.race([data, patience.then(() => early)]);
  if (module.handlerData !== early) return;
  void CoreUtils.ignoreErrors(data.then((late) => {
    if (late && module.handlerData === early) module.handlerData = late;
  }));
}

/** Nobody can say yet that there is nothing to download: where downloads are managed, the activity would be left out. */
function toEarlyData(
  { modname, modicon, name }: CoreCourseModuleData, data: Promise<CoreCourseModuleHandlerData | undefined>,
): CoreCourseModuleHandlerData {
  return {
    icon: CoreCourse.getModuleIconSrc(modname, modicon),
    title: name,
    class: `addon-mod_${modname}-handler`,
    action: (_event, tapped, courseId, options) => CoreCourseModuleDelegate.openActivityPage(modname, tapped, courseId, options),
    onDestroy: () => void CoreUtils.ignoreErrors(data.then((late) => late?.onDestroy?.())),
  };
}
