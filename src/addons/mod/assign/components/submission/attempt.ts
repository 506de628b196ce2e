import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreGroups } from '@/core/services/groups';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignReopenMethods as Reopen, AddonModAssignSubmissionStatuses as Status } from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSubmissionDelegate } from '../../services/submission-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignLastAttempt,
  AddonModAssignPlugin,
  AddonModAssignPreviousAttempt,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
} from '../../types';
import { type AddonModAssignBadge, getStatusBadge } from './status';
import { type AddonModAssignTimeLeft, getTimeLeft } from './time-left';

/** The attempt that somebody works on, or has submitted last, and what they can do with it. */
export interface AddonModAssignAttempt {
  /** Missing for users who can't submit anything, such as teachers. */
  lastAttempt?: AddonModAssignLastAttempt;
  /** An empty submission as long as the site has none. */
  userSubmission: AddonModAssignSubmission;
  previousAttempt?: AddonModAssignPreviousAttempt;
  isPreviousAttemptEmpty: boolean;
  /** Counted from 1; 0 when the assignment doesn't count attempts. */
  currentAttempt: number;
  /** Whether there are changes on the device that are not sent yet. */
  hasOffline: boolean;
  canEdit: boolean;
  canSubmit: boolean;
  statusBadge?: AddonModAssignBadge;
  timeLeft: AddonModAssignTimeLeft;
  /** The parts of the submission that are shown. */
  submissionPlugins: AddonModAssignPlugin[];
  /** Names of the parts that can't be edited in the app. */
  unsupportedEditPlugins: string[];
  /** The other members of the group who still have to submit. */
  membersToSubmit: CoreUserProfile[];
}

interface Viewer {
  /** Whose submission it is. */
  userId: number;
  /** Whether a teacher looks at the submission to grade it. */
  isGrader: boolean;
  /** Whether the teacher may not know whose submission it is. */
  blindMarking: boolean;
}

export async function loadAttempt(
  assign: AddonModAssignAssign,
  status: AddonModAssignSubmissionStatus,
  viewer: Viewer,
): Promise<AddonModAssignAttempt> {
  const { lastattempt: attempt, previousattempts = [] } = status;
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, attempt);
  const previous = [...previousattempts].sort((first, second) => first.attemptnumber - second.attemptnumber).at(-1);
  const userSubmission = getUserSubmission(assign, attempt);
  const [offline, unsupportedEditPlugins, membersToSubmit] = await Promise.all([
    CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(assign.id, viewer.userId)),
    AddonModAssign.getUnsupportedEditPlugins(userSubmission.plugins ?? []),
    loadTeam(assign, attempt, submission, viewer),
    AddonModAssignSubmissionDelegate.whenHandlersUpdated(),
  ]);
  const hasOffline = !!offline && Object.keys(offline.plugindata).length > 0;
  const submittedOffline = !!offline?.submitted;
  const isOwn = !viewer.isGrader;
  const maySubmit = attempt?.cansubmit || (hasOffline && AddonModAssign.canSubmitOffline(assign, status));
  const shown =
    submission?.status === Status.REOPENED && previous?.submission?.plugins ? previous.submission : submission;
  return {
    lastAttempt: attempt,
    userSubmission,
    previousAttempt: previous,
    isPreviousAttemptEmpty: AddonModAssignHelper.isSubmissionEmpty(assign, previous?.submission),
    currentAttempt: assign.attemptreopenmethod !== Reopen.NONE && submission ? submission.attemptnumber + 1 : 0,
    hasOffline,
    canEdit: isOwn && !!attempt?.canedit && (!submittedOffline || !assign.submissiondrafts),
    canSubmit: isOwn && !!attempt && !submittedOffline && maySubmit === true,
    statusBadge: attempt && getStatusBadge(assign, attempt, submission, hasOffline || submittedOffline),
    timeLeft: getTimeLeft(assign, submission, status),
    submissionPlugins: shown?.plugins ?? [],
    unsupportedEditPlugins,
    membersToSubmit,
  };
}

/** The submission, or an empty one in its place. */
export function getUserSubmission(
  assign: AddonModAssignAssign,
  attempt?: AddonModAssignLastAttempt,
): AddonModAssignSubmission {
  const submission = AddonModAssign.getSubmissionObjectFromAttempt(assign, attempt);
  if (submission?.plugins) return submission;
  return {
    ...AddonModAssignHelper.createEmptySubmission(),
    plugins: AddonModAssignHelper.getPluginsEnabled(assign, 'assignsubmission'),
  };
}

/** Finds out the name of the group, and answers which of its members still have to submit. */
async function loadTeam(
  { teamsubmission, cmid, course }: AddonModAssignAssign,
  attempt: AddonModAssignLastAttempt | undefined,
  submission: AddonModAssignSubmission | undefined,
  { blindMarking }: Viewer,
): Promise<CoreUserProfile[]> {
  if (!teamsubmission || !attempt) return [];

  const hasBegun = !!submission && submission.status !== Status.NEW && !blindMarking;
  const [allowed, members] = await Promise.all([
    attempt.submissiongroup ? CoreGroups.getActivityAllowedGroups(cmid) : undefined,
    Promise.all(
      (hasBegun ? (attempt.submissiongroupmemberswhoneedtosubmit ?? []) : []).map((id) =>
        CoreUser.getProfile(id, course),
      ),
    ),
  ]);
  attempt.submissiongroupname = allowed?.groups?.find(({ id }) => id === attempt.submissiongroup)?.name;
  return members;
}
