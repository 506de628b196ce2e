/*
 * Reads submissions, feedback, grades and profiles, and queues the files that belong to them.
 * `prefetchSubmissions` starts with the list of submissions, which also tells whether the user can
 * view those of others. The user's own submission is read in either case, and the participants'
 * only with that right. Each person then goes through `prefetchSubmission`, which fetches the
 * status first and derives from it which plugins, groups, grades and profiles to read. Most
 * results are thrown away, as the reads are made for what they leave on the device.
 */
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignFeedback,
  AddonModAssignReadOptions,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
  AddonModAssignSubmissionStatusOptions,
} from '../../../types';
import { AddonModAssign } from '../../assign';
import { AddonModAssignHelper } from '../../assign-helper';
import { readGradebook } from '../../assign/gradebook';
import { hidesNames } from '../../assign/states';
import { AddonModAssignFeedbackDelegate } from '../../feedback-delegate';
import { AddonModAssignSubmissionDelegate } from '../../submission-delegate';

/**
 * Goes by the error's code and not its text. Callers treat this one error as nothing to read, and
 * pass on the others.
 */
export const isNoPermissionError = (error: unknown): boolean => getErrorCode(error) === 'nopermission';

/** The files of somebody's work and feedback. */
export async function getSubmissionFiles(
  assign: AddonModAssignAssign,
  options: AddonModAssignSubmissionStatusOptions,
  skipAttachments = false,
): Promise<CoreWSFile[]> {
  const status = await AddonModAssign.getSubmissionStatusWithRetry(assign, options);
  const { lastattempt, feedback } = status;
  const attachments = skipAttachments ? [] : getAttachments(status);
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  // Without a submission there are no plugin files, and those of the feedback are left out too,
  // since the handlers need the submission as a parameter.
  return submission
    ? [...attachments, ...(await getPluginFiles(assign, submission, feedback, options.siteId))]
    : attachments;
}

/** Reads what the user can see of submissions, so that the answers stay on the device. */
export async function prefetchSubmissions(
  assign: AddonModAssignAssign,
  options: AddonModAssignReadOptions & { siteId: string },
): Promise<void> {
  // The options carry the reading strategy, so a download gets this list from the network.
  const { canviewsubmissions, submissions } = await AddonModAssign.getSubmissions(assign.id, options);
  // The first call has no `userId` and so reads the user's own status, for teachers as well. For
  // the second, `undefined` and an empty list differ: `undefined` stops after the groups, while an
  // empty list still reads grades and participants.
  await Promise.all([
    prefetchSubmission(assign, options),
    prefetchParticipants(assign, canviewsubmissions ? (submissions ?? []) : undefined, options),
  ]);
}

/** @param submissions Absent for users who only see their own submission. */
async function prefetchParticipants(
  assign: AddonModAssignAssign,
  submissions: AddonModAssignSubmission[] | undefined,
  options: AddonModAssignReadOptions & { siteId: string },
): Promise<void> {
  const { siteId } = options;
  // Read before the check below, so the groups are stored for students too.
  const { groups } = await CoreGroups.getActivityGroupInfo(assign.cmid, false, undefined, siteId, true);
  if (!submissions) return;

  // Group 0 stands for everybody when the activity has no groups. Groups 3 and 5 give `[3, 5]`, no
  // groups give `[0]`.
  const groupIds = groups.length ? groups.map(({ id }) => id) : [0];
  // The leading comma skips the grades, which are read only to be stored. The remaining results
  // are one list of people per group.
  const [, ...lists] = await Promise.all([
    AddonModAssign.getAssignmentGrades(assign.id, options),
    ...groupIds.map((groupId) => AddonModAssignHelper.getSubmissionsUserData(assign, submissions, groupId, options)),
  ]);
  // The same people may be in several groups, and are read only once. Only the numbers of submissions differ by group.
  const everybody = CoreUtils.uniqueArray(lists.flat(), 'submitid');
  // `filter(Boolean)` removes the 0 for everybody, as the status without a group is already read
  // with the user's own. With groups 3 and 5 and one person in both, the status is read once for
  // each group and once for that person.
  await Promise.all([
    ...groupIds
      .filter(Boolean)
      .map((groupId) => AddonModAssign.getSubmissionStatus(assign.id, { ...options, groupId })),
    ...everybody.map(({ submitid, blindid }) =>
      prefetchSubmission(assign, { ...options, userId: submitid, isBlind: !!blindid }),
    ),
  ]);
  await CoreUser.prefetchUserAvatars(everybody, 'userprofileimageurl', siteId);
}

/** Fails with any error other than a missing permission. */
async function prefetchSubmission(
  assign: AddonModAssignAssign,
  options: AddonModAssignSubmissionStatusOptions & { siteId: string },
): Promise<void> {
  // 0 means the user's own submission. It decides below between the gradebook of a given person
  // and `prefetchOwn`.
  const { siteId, userId = 0 } = options;
  const status = await AddonModAssign.getSubmissionStatusWithRetry(assign, options);
  const { lastattempt, feedback } = status;
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt);
  const isHidden = hidesNames(assign);
  // Ids of 0 mark missing people and are filtered out. For the user's own submission with author
  // 12 and grader 7, `[0, 12, 7]` becomes `[12, 7]`. When names are hidden, the requested person
  // and the group members aren't added.
  const userIds = [
    // people who have handed in nothing, or together with others, are shown as well
    ...(isHidden ? [] : [userId, ...(lastattempt?.submissiongroupmemberswhoneedtosubmit ?? [])]),
    submission?.id ? submission.userid : 0,
    feedback?.grade?.grader ?? 0,
  ].filter((id) => id > 0);

  try {
    // The conditions may leave `undefined`, 0 or false in the list, which `Promise.all` takes as
    // finished. So a person without a submission skips the plugins, and the groups are read only
    // for a team submission with a group.
    await Promise.all([
      submission?.id && prefetchPlugins(assign, submission, feedback, siteId),
      assign.teamsubmission &&
        lastattempt?.submissiongroup &&
        CoreGroups.getActivityAllowedGroups(assign.cmid, undefined, siteId),
      userId ? readGradebook(assign, userId, true, siteId) : prefetchOwn(assign, status, siteId),
      CoreUser.prefetchProfiles(userIds, assign.course, siteId),
    ]);
  } catch (error) {
    // The first failure ends the wait, but reads that have already started go on. One that is
    // refused therefore doesn't undo the others.
    if (!isNoPermissionError(error)) throw error;
  }
}

/** Reads what is only shown with the user's own submission. */
async function prefetchOwn(
  assign: AddonModAssignAssign,
  status: AddonModAssignSubmissionStatus,
  siteId: string,
): Promise<void> {
  // The site is awaited while the list is being built, after the files have been queued.
  // `ignoreErrors` covers the gradebook only, so a failure to get the site is passed on.
  await Promise.all([
    CoreFilepool.addFilesToQueue(siteId, getAttachments(status), ADDON_MOD_ASSIGN_COMPONENT, assign.cmid),
    // sites may refuse this to people without grades, such as teachers
    CoreUtils.ignoreErrors(readGradebook(assign, (await CoreSites.getSite(siteId)).getUserId(), true, siteId)),
  ]);
}

/** Files that people need for their work on a submission. */
function getAttachments({ assignmentdata }: AddonModAssignSubmissionStatus): CoreWSFile[] {
  // The defaults stand in for lists that are absent, so a status without attachments gives an
  // empty list.
  const { intro = [], activity = [] } = assignmentdata?.attachments ?? {};
  return [...intro, ...activity];
}

async function prefetchPlugins(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  feedback: AddonModAssignFeedback | undefined,
  siteId: string,
): Promise<void> {
  // An error from a plugin's own `prefetch` is passed on to `prefetchSubmission`, which ignores it
  // only if it is a missing permission.
  await Promise.all([
    ...(submission.plugins ?? []).map((plugin) =>
      AddonModAssignSubmissionDelegate.prefetch(assign, submission, plugin, siteId),
    ),
    ...(feedback?.plugins ?? []).map((plugin) =>
      AddonModAssignFeedbackDelegate.prefetch(assign, submission, plugin, siteId),
    ),
    // if the files can't be read, the rest of the submission is still of use
    CoreUtils.ignoreErrors(
      getPluginFiles(assign, submission, feedback, siteId).then((files) =>
        CoreFilepool.addFilesToQueue(siteId, files, ADDON_MOD_ASSIGN_COMPONENT, assign.cmid),
      ),
    ),
  ]);
}

async function getPluginFiles(
  assign: AddonModAssignAssign,
  submission: AddonModAssignSubmission,
  feedback?: AddonModAssignFeedback,
  siteId?: string,
): Promise<CoreWSFile[]> {
  // The files of submission plugins come before those of feedback plugins, whichever answers
  // first. One failing plugin rejects the whole list: `prefetchPlugins` ignores that, while
  // `getSubmissionFiles` passes it on.
  const files = await Promise.all([
    ...(submission.plugins ?? []).map((plugin) =>
      AddonModAssignSubmissionDelegate.getPluginFiles(assign, submission, plugin, siteId),
    ),
    ...(feedback?.plugins ?? []).map((plugin) =>
      AddonModAssignFeedbackDelegate.getPluginFiles(assign, submission, plugin, siteId),
    ),
  ]);
  return files.flat();
}
