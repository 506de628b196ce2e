import { AddonModAssignSubmissionStatuses as Status } from '../../constants';
import { AddonModAssign } from '../../services/assign';
import type { AddonModAssignAssign, AddonModAssignLastAttempt, AddonModAssignSubmission } from '../../types';

/** A state as a badge shows it: the key of its text, and the role of its colour. */
export interface AddonModAssignBadge {
  text: string;
  color: string;
}

/** @param hasOffline Whether there are changes on the device that are not sent yet. */
export function getStatusBadge(
  assign: AddonModAssignAssign,
  attempt: AddonModAssignLastAttempt | undefined,
  submission: AddonModAssignSubmission | undefined,
  hasOffline: boolean,
): AddonModAssignBadge {
  if (hasOffline) return { text: 'core.notsent', color: 'warning' };

  const isTeam = !!assign.teamsubmission;
  const cannotSubmit = isTeam && !!assign.preventsubmissionnotingroup && !attempt?.submissiongroup;
  if (!cannotSubmit && submission && submission.status !== Status.NEW) {
    return {
      text: `addon.mod_assign.submissionstatus_${submission.status}`,
      color: AddonModAssign.getSubmissionStatusColor(submission.status),
    };
  }
  const none = isTeam ? Status.NO_SUBMISSION : Status.NO_ATTEMPT;
  const status = cannotSubmit || attempt?.submissionsenabled ? none : Status.NO_ONLINE_SUBMISSIONS;
  return { text: `addon.mod_assign.${status}`, color: AddonModAssign.getSubmissionStatusColor(status) };
}

/** Answers nothing when the submission has no grading status. */
export function getGradingBadge(gradingStatus?: string): AddonModAssignBadge | undefined {
  const text = AddonModAssign.getSubmissionGradingStatusTranslationId(gradingStatus);
  return text ? { text, color: AddonModAssign.getSubmissionGradingStatusColor(gradingStatus) } : undefined;
}
