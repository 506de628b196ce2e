import { isSameVersion } from '@/core/classes/arrived';
import { CoreEditorOffline } from '@/core/features/editor/services/editor-offline';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignGradingForm } from '../../classes/grading-form';
import {
  ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS,
  AddonModAssignGradingStatuses as Grading,
  AddonModAssignReopenMethods as Reopen,
} from '../../constants';
import { getKeptCommentKey } from '../../feedback/comments/handler';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSync } from '../../services/assign-sync';
import { getWaitingGrade } from '../../services/assign-sync/shared-grades';
import type {
  AddonModAssignAssign,
  AddonModAssignFeedback,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
} from '../../types';
import { getUserSubmission } from './attempt';
import { type AddonModAssignBadge, getGradingBadge } from './status';

/** The grade of a submission. For teachers, also contains the form for changing it. */
export class AddonModAssignGrade {
  feedback?: AddonModAssignFeedback;
  badge?: AddonModAssignBadge;
  grader?: CoreUserProfile;
  /** Only set for users who can grade. */
  form?: AddonModAssignGradingForm;
  allowAddAttempt = false;
  /** Key of the state in the marking workflow. */
  workflowStatus?: string;

  private readonly submission: AddonModAssignSubmission;
  private readonly gradingStatus: string;

  /** @param userId Who was graded. */
  private constructor(
    private readonly assign: AddonModAssignAssign,
    private readonly userId: number,
    { lastattempt, feedback }: AddonModAssignSubmissionStatus,
  ) {
    this.submission = getUserSubmission(assign, lastattempt);
    this.gradingStatus = lastattempt?.gradingstatus ?? '';
    this.badge = getGradingBadge(this.gradingStatus);
    this.feedback = feedback && {
      ...feedback,
      advancedgrade: feedback.gradefordisplay.includes('class="advancedgrade"'),
    };
  }

  static async load(
    assign: AddonModAssignAssign,
    userId: number,
    status: AddonModAssignSubmissionStatus,
    isGrader: boolean,
  ): Promise<AddonModAssignGrade> {
    const grade = new AddonModAssignGrade(assign, userId, status);
    const { feedback, gradingStatus, submission } = grade;
    const graderId = feedback?.grade?.grader ?? 0;
    [grade.grader, grade.form] = await Promise.all([
      graderId > 0 ? CoreUtils.ignoreErrors(CoreUser.getProfile(graderId, assign.course)) : undefined,
      isGrader
        ? AddonModAssignGradingForm.load(assign, userId, feedback, gradingStatus, submission.attemptnumber)
        : undefined,
    ]);
    if (grade.form) grade.prepareFor(grade.form);
    return grade;
  }

  /**
   * @param isSaving Whether a grade that waits on the device counts as data to save, even if the teacher has not
   * changed it.
   */
  async hasDataToSave(isSaving = false): Promise<boolean> {
    const { assign, form, feedback, submission, userId } = this;
    if (!form?.canSave) return false;
    if ((isSaving && form.hasOfflineGrade) || form.hasChanged) return true;
    if (!feedback || (await this.isFeedbackStored())) return false;
    return CoreUtils.ignoreErrors(
      AddonModAssignHelper.hasFeedbackDataChanged(assign, submission, feedback, userId),
      false,
    );
  }

  /** The feedback as the site takes it. */
  async getPluginData(): Promise<AddonModAssignPluginData> {
    return this.feedback
      ? AddonModAssignHelper.prepareFeedbackPluginData(this.assign.id, this.userId, this.feedback)
      : {};
  }

  /** Sends a grade to the site, or stores it on the device when the site can't be reached. */
  async send(
    form: AddonModAssignGradingForm,
    value: number | null,
    pluginData: AddonModAssignPluginData,
  ): Promise<void> {
    const { assign, userId, submission, gradingStatus } = this;
    const siteId = CoreSites.getCurrentSiteId();
    const given = [
      assign.id,
      userId,
      assign.course,
      value,
      submission.id ? submission.attemptnumber : -1,
      form.addAttempt,
      gradingStatus,
      form.applyToAll,
      form.getOutcomes(),
      pluginData,
      siteId,
    ] as const;
    // A sync may be sending a grade for the whole group, which would take the place of this one. The app may end before.
    if (assign.teamsubmission)
      await CoreOutbox.keepWhile(
        siteId,
        () => AddonModAssignOffline.toGradeRows(...given),
        () => AddonModAssignSync.waitForSync(assign.id, siteId),
      );
    await AddonModAssign.submitGradingForm(...given);
    await this.discardDrafts();
  }

  async discardDrafts(): Promise<void> {
    const { assign, userId, feedback } = this;
    if (feedback) await AddonModAssignHelper.discardFeedbackPluginData(assign.id, userId, feedback);
    await CoreEditorOffline.deleteDraft(...getKeptCommentKey(assign.cmid, userId));
  }

  /** Whether the feedback waits on the device as it is, so that leaving the page loses none of it. */
  private async isFeedbackStored(): Promise<boolean> {
    const stored = await CoreUtils.ignoreErrors(getWaitingGrade(this.assign.id, this.userId));
    return !!stored && isSameVersion(stored.plugindata, await this.getPluginData());
  }

  /** Adds the texts and fields that only teachers see. */
  private prepareFor({ hasOfflineGrade }: AddonModAssignGradingForm): void {
    const { assign, submission, gradingStatus, feedback } = this;
    const { attemptreopenmethod, markingworkflow, maxattempts } = assign;
    const hasAttemptsLeft =
      maxattempts === ADDON_MOD_ASSIGN_UNLIMITED_ATTEMPTS || submission.attemptnumber < maxattempts - 1;
    this.allowAddAttempt = attemptreopenmethod === Reopen.MANUAL && hasAttemptsLeft;
    this.workflowStatus = markingworkflow
      ? AddonModAssign.getSubmissionGradingStatusTranslationId(gradingStatus)
      : undefined;
    if (!feedback?.plugins) {
      this.feedback = {
        ...AddonModAssignHelper.createEmptyFeedback(),
        plugins: AddonModAssignHelper.getPluginsEnabled(assign, 'assignfeedback'),
      };
    }

    const isChangedSince = !markingworkflow && !!feedback && feedback.gradeddate < submission.timemodified;
    if (hasOfflineGrade) this.badge = { text: 'addon.mod_assign.gradenotsynced', color: '' };
    else if (isChangedSince && gradingStatus === Grading.GRADED)
      this.badge = getGradingBadge(Grading.GRADED_FOLLOWUP_SUBMIT);
  }
}
