/*
 * Finds out who takes part in an assignment and joins these people with their submissions. The
 * list of participants leads: each of them gets one entry, in the same order, and the submissions
 * are looked up by their owner, who is a group, a user or a hidden user's number. People without a
 * submission get an empty one.
 */
import { CoreGroups } from '@/core/services/groups';
import { AddonModAssignSubmissionStatuses as Status } from '../../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignParticipant,
  AddonModAssignReadOptions,
  AddonModAssignSubmission,
  AddonModAssignSubmissionFormatted,
} from '../../types';
import { AddonModAssign } from '../assign';
import { AddonModAssignHelper } from '../assign-helper';
import { hidesNames } from './states';

/** Who takes part in an assignment. If the site doesn't list all groups at once, it is asked for each of them. */
export async function getParticipants(
  assign: AddonModAssignAssign,
  groupId = 0,
  options: AddonModAssignReadOptions = {},
): Promise<AddonModAssignParticipant[]> {
  const fixed = { ...options, cmId: assign.cmid };
  const participants = await AddonModAssign.listParticipants(assign.id, groupId, fixed);
  // An empty list for one chosen group is a real answer. Only when no group was chosen can it mean
  // that the groups must be asked one by one.
  if (groupId || participants.length) return participants;

  const { groups } = await CoreGroups.getActivityGroupInfo(assign.cmid, false, undefined, options.siteId);
  const lists = await Promise.all(groups.map(({ id }) => AddonModAssign.listParticipants(assign.id, id, fixed)));
  // Somebody in two groups comes in two lists. The map keeps one entry for each id, the one from
  // the later list.
  const byId = new Map(lists.flat().map((participant) => [participant.id, participant]));
  return [...byId.values()].sort((first, second) => first.id - second.id);
}

/** The submissions of all participants, including those who have handed in nothing. */
export async function getSubmissionsUserData(
  assign: AddonModAssignAssign,
  submissions: AddonModAssignSubmission[] = [],
  groupId?: number,
  options?: AddonModAssignReadOptions,
): Promise<AddonModAssignSubmissionFormatted[]> {
  const participants = await getParticipants(assign, groupId, options);
  const isBlind = hidesNames(assign);
  const byOwner = new Map<number | undefined, AddonModAssignSubmission>();
  for (const submission of submissions) {
    const { userid, groupid, blindid } = submission as AddonModAssignSubmission & { blindid?: number };
    // A submission whose user id isn't positive belongs to a hidden user and is found by
    // `blindid`.
    const owner = assign.teamsubmission ? groupid : userid > 0 ? userid : blindid;
    // For teams, rows with a user id belong to single members and are left out, as the row of the
    // group counts. If an owner has several rows, the first one wins.
    if ((!assign.teamsubmission || !userid) && !byOwner.has(owner)) byOwner.set(owner, submission);
  }

  return participants.map((participant) => {
    const { id, groups, groupname } = participant;
    // Someone without a `groupid` is given his first group, or 0 if he has none.
    const groupid = participant.groupid ?? groups?.[0]?.id ?? 0;
    const submission = byOwner.get(assign.teamsubmission ? groupid : id) ?? {
      ...AddonModAssignHelper.createEmptySubmission(),
      groupid,
      status: participant.submitted ? Status.SUBMITTED : Status.NEW,
    };
    // The order matters: the user id that came with the submission is removed first, and set again
    // only where names may be shown. If the groups are unknown, both `manyGroups` and `noGroups`
    // are false.
    return {
      ...submission,
      userid: undefined,
      submitid: id,
      ...(isBlind
        ? { blindid: id }
        : { userid: id, userfullname: participant.fullname, userprofileimageurl: participant.profileimageurl }),
      manyGroups: (groups?.length ?? 0) > 1,
      noGroups: groups?.length === 0,
      ...(groupname && { groupid, groupname }),
    };
  });
}
