// When the site's answer to a change gets lost, the next sync finds a submission that has changed, as if somebody else
// had edited it. These functions compare its content with what was sent.
import { beginSending, getSent, noteSent, type Sent } from '@/core/classes/arrived';
import { CoreSites } from '@/core/services/sites';
import type {
  AddonModAssignAssign,
  AddonModAssignFeedback,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatusOptions,
} from '../../types';
import { AddonModAssign } from '../assign';
import type { AddonModAssignOfflineGrade, AddonModAssignOfflineSubmission } from '../assign-offline';
import { ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from '../database';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate';
import { AddonModAssignSubmissionDelegate } from '../submission-delegate';

/** Notes what is about to be sent. If no answer comes, the site may have it all the same. */
export async function noteSentWork(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  offline: AddonModAssignOfflineSubmission,
  siteId: string,
): Promise<void> {
  const key = { assignid: assign.id, userid: offline.userid };
  const sent = await describeSentWork(assign, submission, offline, siteId);
  await noteSent({ siteId, table: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, key }, sent);
}

export async function describeSentWork(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  offline: AddonModAssignOfflineSubmission,
  siteId: string,
): Promise<Sent<AddonModAssignPluginData>> {
  const sentData = { ...offline.plugindata };
  await Promise.all(
    (submission.plugins ?? []).map((plugin) =>
      AddonModAssignSubmissionDelegate.describePluginSentData(assign, submission, plugin, offline, sentData, siteId),
    ),
  );
  return beginSending(sentData, siteId);
}

/**
 * Finds out which work the site has: the same as on the device, an earlier version that was sent before the user went
 * on, or another one.
 */
export async function findWorkOnSite(
  assign: AddonModAssignAssign,
  offline: AddonModAssignOfflineSubmission,
  options: AddonModAssignSubmissionStatusOptions,
): Promise<'same' | 'earlier' | 'other'> {
  const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, { ...options, filter: false });
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  const isOnSite = async (plugindata: AddonModAssignPluginData): Promise<boolean> => {
    const answers = await Promise.all(
      (submission?.plugins ?? []).map((plugin) =>
        AddonModAssignSubmissionDelegate.isPluginDataOnSite(
          assign,
          submission!,
          plugin,
          { ...offline, plugindata },
          options.siteId,
        ),
      ),
    );
    return answers.length > 0 && !answers.includes(false);
  };
  if (await isOnSite(offline.plugindata)) return 'same';
  const earlier = await Promise.all((getSent<AddonModAssignPluginData>(offline)?.versions ?? []).map(isOnSite));
  return earlier.includes(true) ? 'earlier' : 'other';
}

/** Whether the grade on the site is the one that waits on the device. */
export async function isGradeOnSite(
  feedback: AddonModAssignFeedback | undefined,
  { grade, plugindata }: AddonModAssignOfflineGrade,
  siteId: string,
): Promise<boolean> {
  const given = feedback?.grade;
  const isOwn = given?.grader === (await CoreSites.getSite(siteId)).getUserId();
  if (!isOwn || (grade !== null && Number(given.grade) !== grade)) return false;
  const answers = await Promise.all(
    (feedback?.plugins ?? []).map((plugin) => AddonModAssignFeedbackDelegate.isPluginDataOnSite(plugin, plugindata)),
  );
  return !answers.includes(false);
}
