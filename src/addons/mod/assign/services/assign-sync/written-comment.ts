/*
 * Puts the comment of a waiting grade back into the form in which it was written, where the
 * teacher has left it untouched. The comment comes out of the plugin data of the grade, the site's
 * own text is read through a callback, and the result is a copy of the grade in which just the
 * text of the comment may differ.
 */
import { restoreUntouched } from '@/core/features/editor/classes/untouched-texts';
import { CoreTextUtils } from '@/core/services/text-utils';
import { FEEDBACK_COMMENT_FIELD } from '../../feedback/comments/constants';
import type { AddonModAssignEditorData, AddonModAssignSubmissionStatusOptions } from '../../types';
import { AddonModAssign } from '../assign';
import type { AddonModAssignOfflineGrade } from '../assign-offline';
import { getSubmissionPluginText, getTextFiles } from '../assign/states';

/** A grade with its comment as it was written, if the teacher has left it as the site shows it. */
export async function restoreComment(
  offline: AddonModAssignOfflineGrade,
  options: AddonModAssignSubmissionStatusOptions,
): Promise<AddonModAssignOfflineGrade> {
  const comment = offline.plugindata[FEEDBACK_COMMENT_FIELD] as AddonModAssignEditorData | undefined;
  if (!comment) return offline;
  // `restoreUntouched` chooses the reading strategy, so the callback must pass it on to the status
  // request. A status without a comments plugin gives an empty text.
  const { text } = await restoreUntouched({ text: comment.text }, 'text', async (readingStrategy) => {
    const { feedback } = await AddonModAssign.getSubmissionStatus(offline.assignid, { ...options, readingStrategy });
    const plugin = feedback?.plugins?.find(({ type }) => type === 'comments');
    return {
      text: plugin ? CoreTextUtils.restorePluginfileUrls(getSubmissionPluginText(plugin), getTextFiles(plugin)) : '',
    };
  });
  return { ...offline, plugindata: { ...offline.plugindata, [FEEDBACK_COMMENT_FIELD]: { ...comment, text } } };
}
