import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseModuleDelegate, type CoreCourseModuleHandlerData } from '../course-module-delegate';

/**
 * Sets the data with which an activity is shown in a list. Some handlers ask the site first, and the list should not
 * wait for the slowest of them. Their activities are shown with a name and an icon at first, and get their other data
 * later.
 *
 * @param patience When this ends, the first data are used.
 */
export async function addHandlerData(
  module: CoreCourseModuleData,
  courseId: number,
  sectionId: number,
  forCoursePage: boolean,
  patience: Promise<void>,
): Promise<void> {
  const data = CoreCourseModuleDelegate.getModuleDataFor(module.modname, module, courseId, sectionId, forCoursePage);
  const early = toEarlyData(module, data);
  module.handlerData = await Promise.race([data, patience.then(() => early)]);
  if (module.handlerData !== early) return;
  void CoreUtils.ignoreErrors(
    data.then((late) => {
      if (late && module.handlerData === early) module.handlerData = late;
    }),
  );
}

/**
 * The data for the time until the handler answers. They don't say that the activity can't be downloaded, as pages that
 * manage downloads would leave it out then.
 */
function toEarlyData(
  { modname, modicon, name }: CoreCourseModuleData,
  data: Promise<CoreCourseModuleHandlerData | undefined>,
): CoreCourseModuleHandlerData {
  return {
    icon: CoreCourse.getModuleIconSrc(modname, modicon),
    title: name,
    class: `addon-mod_${modname}-handler`,
    action: (_event, tapped, courseId, options) =>
      CoreCourseModuleDelegate.openActivityPage(modname, tapped, courseId, options),
    onDestroy: () => void CoreUtils.ignoreErrors(data.then((late) => late?.onDestroy?.())),
  };
}
