/*
 * Builds the label from the state of the completion and, if somebody else has set that state, from
 * the name of that user.
 */
import { CoreUser } from '@/core/features/user/services/user';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreCourseCompletionState } from '../constants';
import type { CoreCourseModuleCompletionData } from '../types';

/** The label for screen readers of the button that marks an activity as done. */
export async function getManualCompletionLabel(
  completion: CoreCourseModuleCompletionData,
  moduleName?: string,
): Promise<string> {
  const { state, overrideby, courseId } = completion;
  const activityname = CoreTextUtils.cleanTags(moduleName, { singleLine: true });
  // Every state other than incomplete gives "done". An incomplete activity without an override
  // thus uses the key `core.course.completion_manual:aria:markdone`.
  const form = state === CoreCourseCompletionState.COMPLETION_INCOMPLETE ? 'markdone' : 'done';
  if (!overrideby) return Translate.instant(`core.course.completion_manual:aria:${form}`, { $a: activityname });

  const setby = await CoreUser.getUserFullNameWithDefault(overrideby, courseId);
  return Translate.instant(`core.course.completion_setby:manual:${form}`, { $a: { activityname, setby } });
}
