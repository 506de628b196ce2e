/*
 * Derives from loaded assignment data what can be done and shown: which submission counts, whether
 * work can still be handed in, how states are coloured and worded, and which text and files a
 * plugin holds. The functions are synchronous and work on what they are given, with the site's
 * clock as the measure for dates. The check for offline submitting builds on isSubmissionOpen,
 * which in turn looks up the submission that counts.
 */
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { AddonModAssignGradingStatuses as Grading, AddonModAssignSubmissionStatuses as Status } from '../../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignLastAttempt,
  AddonModAssignPlugin,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
} from '../../types';

/**
 * States that aren't listed here get "light" from getSubmissionStatusColor.
 */
const COLORS: Record<string, string | undefined> = {
  [Status.SUBMITTED]: 'success',
  [Status.DRAFT]: 'info',
  [Status.NEW]: 'danger',
  [Status.NO_ATTEMPT]: 'danger',
  [Status.NO_ONLINE_SUBMISSIONS]: 'danger',
  [Status.NO_SUBMISSION]: 'danger',
  [Status.GRADED_FOLLOWUP_SUBMIT]: 'danger',
};

/** Whether the assignment hides the names of those who hand in from those who grade. */
export const hidesNames = ({ blindmarking, revealidentities }: AddonModAssignAssign): boolean =>
  !!blindmarking && !revealidentities;

/** The submission that counts: that of the group, or the user's own. */
export function getSubmissionObjectFromAttempt(
  assign: AddonModAssignAssign,
  attempt?: AddonModAssignLastAttempt,
): AddonModAssignSubmission | undefined {
  // A team assignment without a team submission gives undefined; it doesn't fall back to the
  // user's own. A null becomes undefined too.
  return (assign.teamsubmission ? attempt?.teamsubmission : attempt?.submission) ?? undefined;
}

/** The state in which saving leaves the work. */
export const getSavedStatus = ({ submissiondrafts }: AddonModAssignAssign): Status =>
  submissiondrafts ? Status.DRAFT : Status.SUBMITTED;

export function getSubmissionPluginAttachments({ fileareas }: AddonModAssignPlugin): CoreWSFile[] {
  return (fileareas ?? [])
    .flatMap(({ files }) => files ?? [])
    .map((file) => {
      // This fills in the name on the plugin's own file object, so the change is visible to others
      // that hold the plugin.
      file.filename ||= CoreFileHelper.getFilenameFromPath(file);
      return file;
    });
}

/** The files that the text of a plugin shows. */
export const getTextFiles = ({ fileareas }: AddonModAssignPlugin): CoreWSExternalFile[] => fileareas?.[0]?.files ?? [];

/** @param keepUrls Whether placeholders for the addresses of files stay as they are. */
export function getSubmissionPluginText(plugin: AddonModAssignPlugin, keepUrls = false): string {
  const text = (plugin.editorfields ?? []).map((field) => field.text).join('');
  // Only the files of the first area are used to resolve the placeholders.
  return keepUrls ? text : CoreTextUtils.replacePluginfileUrls(text, getTextFiles(plugin));
}

export function getSubmissionStatusColor(status: string): string {
  return COLORS[status] ?? 'light';
}

export function getSubmissionGradingStatusColor(status?: string): string {
  if (!status) return '';
  return status === Grading.GRADED || status === Grading.MARKING_WORKFLOW_STATE_RELEASED ? 'success' : 'danger';
}

export function getSubmissionGradingStatusTranslationId(status?: string): string | undefined {
  if (!status) return undefined;
  // These three have texts of their own. Other values are taken as workflow states, so "inmarking"
  // gives "addon.mod_assign.markingworkflowstateinmarking".
  const isOwn = [Grading.GRADED, Grading.NOT_GRADED, Grading.GRADED_FOLLOWUP_SUBMIT].some((own) => own === status);
  return isOwn ? `addon.mod_assign.${status}` : `addon.mod_assign.markingworkflowstate${status}`;
}

/** Whether people can still hand something in. */
export function isSubmissionOpen(assign?: AddonModAssignAssign, status?: AddonModAssignSubmissionStatus): boolean {
  if (!assign || !status) return false;
  const now = CoreSiteClock.timestamp();
  const { lastattempt } = status;
  // An extension can only move the end later: cut-off 1000 with extension 1500 gives 1500, and
  // with 800 it stays 1000. A cut-off of 0 means no end, whatever the extension.
  const finalDate = assign.cutoffdate && Math.max(assign.cutoffdate, lastattempt?.extensionduedate ?? 0);
  // Both limits are inclusive: work is accepted in the very second of the opening date and of the
  // final date.
  if (lastattempt?.locked || assign.allowsubmissionsfromdate > now || (finalDate && now > finalDate)) return false;
  // Without drafts, submitted work can still be changed. With drafts, submitting closes it.
  return !assign.submissiondrafts || getSubmissionObjectFromAttempt(assign, lastattempt)?.status !== Status.SUBMITTED;
}

/** Whether the site is likely to accept work that is submitted on the device now. */
export function canSubmitOffline(assign: AddonModAssignAssign, status: AddonModAssignSubmissionStatus): boolean {
  if (!isSubmissionOpen(assign, status)) return false;

  const { submission, teamsubmission, submissiongroup } = status.lastattempt ?? {};
  if (teamsubmission) {
    // In a team, the user's own submission counts as well: either one being submitted rules out
    // another request.
    if ([teamsubmission, submission].some((one) => one?.status === Status.SUBMITTED)) return false;
    if (assign.preventsubmissionnotingroup && !submissiongroup) return false;
  } else if (!submission || submission.status === Status.SUBMITTED) {
    return false;
  }
  // Without drafts, saving already submits the work (see getSavedStatus), so there is no separate
  // step to store.
  return !!assign.submissiondrafts;
}
