// Work on the site may have another time than the device knows, because this device has changed it itself: the site's
// answer got lost, or could not be read again. These functions compare its content with what the device knows.
import { beginSending, getSent, noteSent } from '@/core/classes/arrived';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import type {
  AddonModAssignAssign,
  AddonModAssignFeedback,
  AddonModAssignPlugin,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatusOptions,
} from '../../types';
import { AddonModAssign } from '../assign';
import { getSavedStatus } from '../assign/states';
import type { AddonModAssignOfflineGrade, AddonModAssignOfflineSubmission } from '../assign-offline';
import { ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from '../database';
import { AddonModAssignFeedbackDelegate } from '../feedback-delegate';
import { AddonModAssignSubmissionDelegate } from '../submission-delegate';

/** The work as the site will answer it, once it has what waits on the device. */
export async function getSavedWork(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  offline: AddonModAssignOfflineSubmission,
  siteId: string,
): Promise<AddonModAssignSubmission & { plugins: AddonModAssignPlugin[] }> {
  const plugins = (submission.plugins ?? []).map((plugin) =>
    AddonModAssignSubmissionDelegate.getSavedPlugin(assign, submission, plugin, offline, siteId),
  );
  return {
    ...submission,
    plugins: await Promise.all(plugins),
    status: getSavedStatus(assign),
    timemodified: CoreSiteClock.timestamp(await CoreSites.getSite(siteId)),
  };
}

/** Notes what is about to be sent. If no answer comes, the site may have it all the same. */
export async function noteSentWork(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  offline: AddonModAssignOfflineSubmission,
  siteId: string,
): Promise<void> {
  const key = { assignid: assign.id, userid: offline.userid };
  const { plugins } = await getSavedWork(assign, submission, offline, siteId);
  await noteSent({ siteId, table: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, key }, await beginSending(plugins, siteId));
}

/**
 * Finds out which work the site has: the same as on the device, an earlier version that this device knows, or another
 * one.
 */
export async function findWorkOnSite(
  assign: AddonModAssignAssign,
  offline: AddonModAssignOfflineSubmission,
  options: AddonModAssignSubmissionStatusOptions,
): Promise<'same' | 'earlier' | 'other'> {
  const { lastattempt, previousattempts = [] } = await AddonModAssign.getSubmissionStatus(assign.id, {
    ...options,
    readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN,
  });
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  const isOnSite = async (version: AddonModAssignPlugin[]): Promise<boolean> => {
    const answers = await Promise.all(
      (submission?.plugins ?? []).map((plugin) => {
        const known = version.find(({ type }) => type === plugin.type);
        return !!known && AddonModAssignSubmissionDelegate.isPluginDataOnSite(plugin, known);
      }),
    );
    return answers.length > 0 && !answers.includes(false);
  };
  const hasWork = submission && Object.keys(offline.plugindata).length > 0;
  if (hasWork && (await isOnSite((await getSavedWork(assign, submission, offline, options.siteId!)).plugins)))
    return 'same';
  // older versions of the app have stored something else there
  const known = (getSent<AddonModAssignPlugin[]>(offline)?.versions ?? []).filter(Array.isArray);
  // a new attempt may begin with a copy of an earlier one, which stays there
  const copied = previousattempts.map((attempt) => attempt.submission?.plugins ?? []);
  return (await Promise.all([...known, ...copied].map(isOnSite))).includes(true) ? 'earlier' : 'other';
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
