import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleData } from '../types';

/**
 * Logs a view of an activity that opens without a page in the app, such as a file. Never fails.
 *
 * @param ws Name of the web-service function that logs the view on the site.
 * @param log Calls that function.
 */
export async function logModuleView(
  module: CoreCourseModuleData,
  courseId: number,
  ws: string,
  log: () => Promise<void>,
): Promise<void> {
  const { id, instance, modname, name, completiondata } = module;
  await CoreUtils.ignoreErrors(log().then(() => CoreCourse.checkModuleCompletion(courseId, completiondata)));
  await CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws,
    name,
    data: { id: instance, category: modname },
    url: `/mod/${modname}/view.php?id=${id}`,
  });
}
