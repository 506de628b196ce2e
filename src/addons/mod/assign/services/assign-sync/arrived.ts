// A change whose answer got lost looks like one that somebody else has made: what tells is what the site has now.
import { CoreSites } from '@/core/services/sites';
import type { AddonModAssignAssign, AddonModAssignFeedback, AddonModAssignSubmissionStatusOptions } from '../../types';
import { AddonModAssign } from '../assign';
import type { AddonModAssignOfflineGrade, AddonModAssignOfflineSubmission } from '../assign-offline';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate';
import { AddonModAssignSubmissionDelegate } from '../submission-delegate';

/** Whether the submission on the site is what waits on the device. */
export async function isWorkOnSite(
  assign: AddonModAssignAssign, offline: AddonModAssignOfflineSubmission, options: AddonModAssignSubmissionStatusOptions,
): Promise<boolean> {
  const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, { ...options, filter: false });
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  const plugins = submission?.plugins ?? [];
  const answers = await Promise.all(plugins.map((plugin) => (
    AddonModAssignSubmissionDelegate.isPluginDataOnSite(assign, submission!, plugin, offline, options.siteId)
  )));
  return answers.length > 0 && !answers.includes(false);
}

/** Whether the grade on the site is the one that waits on the device. */
export async function isGradeOnSite(
  feedback: AddonModAssignFeedback | undefined, { grade, plugindata }: AddonModAssignOfflineGrade, siteId: string,
): Promise<boolean> {
  const given = feedback?.grade;
  const isOwn = given?.grader === (await CoreSites.getSite(siteId)).getUserId();
  if (!isOwn || Number(given.grade) !== grade) return false;
  const answers = await Promise.all((feedback?.plugins ?? []).map((plugin) => AddonModAssignFeedbackDelegate.isPluginDataOnSite(plugin, plugindata)));
  return !answers.includes(false);
}
