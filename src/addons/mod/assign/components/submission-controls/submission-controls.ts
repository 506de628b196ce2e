import { Component, Input } from '@angular/core';
import { CoreFileUploaderHelper } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_ASSIGN_PAGE_NAME,
  ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT,
  AddonModAssignSubmissionStatuses as Status,
} from '../../constants';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignHelper } from '../../services/assign-helper';
import type {
  AddonModAssignAssign,
  AddonModAssignSubmission,
  AddonModAssignSubmissionSavedEventData,
} from '../../types';
import type { AddonModAssignSubmissionComponent } from '../submission/submission';

/** What users can do with their own submission. */
@Component({
  selector: 'addon-mod-assign-submission-controls',
  templateUrl: './submission-controls.html',
  styleUrl: './submission-controls.scss',
  standalone: false,
})
export class AddonModAssignSubmissionControlsComponent {
  @Input({ required: true }) view!: AddonModAssignSubmissionComponent;

  /** Whether the user has accepted the statement that the assignment wants. */
  acceptStatement = false;

  /**
   * The statement that has to be accepted before the work is submitted. Nothing on assignments without drafts, where it
   * is accepted when the work is saved.
   */
  get submissionStatement(): string | undefined {
    const { assign } = this.view;
    return assign?.requiresubmissionstatement && assign.submissiondrafts ? assign.submissionstatement : undefined;
  }

  /** Whether a statement has to be accepted, but the site has not sent its text. */
  get isStatementMissing(): boolean {
    const { assign } = this.view;
    return !!assign?.requiresubmissionstatement && typeof assign.submissionstatement !== 'string';
  }

  get isNew(): boolean {
    const { status } = this.view.attempt?.userSubmission ?? {};
    return !status || status === Status.NEW;
  }

  get isReopened(): boolean {
    return this.view.attempt?.userSubmission?.status === Status.REOPENED;
  }

  /** Whether the time for the attempt begins to run with the first edit. */
  get startsClock(): boolean {
    return !!this.view.assign?.timelimit && !this.view.attempt?.userSubmission?.timestarted;
  }

  /** @param isCopied Whether the new attempt has begun already, with a copy of the last one. */
  async goToEdit(isCopied = false): Promise<void> {
    const { assign, courseId, moduleId, blindId } = this.view;
    if (!isCopied && this.startsClock) {
      const message = Translate.instant('addon.mod_assign.confirmstart', {
        $a: CoreTimeUtils.formatTime(assign?.timelimit ?? 0),
      });
      const question = CoreDomUtils.showConfirm(
        message,
        undefined,
        Translate.instant('addon.mod_assign.beginassignment'),
      );
      if (await CoreUtils.promiseFails(question)) return;
    }
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_ASSIGN_PAGE_NAME}/${courseId}/${moduleId}/edit`, {
      params: { blindId },
    });
  }

  /** Begins the new attempt with a copy of the last one. */
  async copyPrevious(): Promise<void> {
    const { assign, attempt } = this.view;
    const previous = attempt?.previousAttempt?.submission;
    if (!assign) return;
    if (!CoreNetwork.isOnline()) return void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
    if (!previous) return this.goToEdit(true);
    if (!(await this.confirmCopy(assign, previous))) return;

    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      await AddonModAssignHelper.copyPreviousAttempt(assign, previous);
      void this.goToEdit(true);
      if (assign.submissiondrafts) await this.view.invalidateAndRefresh(true);
      else this.triggerSubmitted(assign);
    } catch (error) {
      void this.view.invalidateAndRefresh(); // the copy may have arrived all the same
      void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
    } finally {
      await modal.dismiss();
    }
  }

  async submitForGrading(): Promise<void> {
    const { assign, attempt, courseId } = this.view;
    const isAccepted = !this.submissionStatement || this.acceptStatement;
    if (!assign || !attempt) return;
    if (!isAccepted) return void CoreDomUtils.showErrorModal('addon.mod_assign.acceptsubmissionstatement', true);
    if (await CoreUtils.promiseFails(CoreDomUtils.showConfirm(Translate.instant('addon.mod_assign.confirmsubmission'))))
      return;

    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      await AddonModAssign.submitForGrading(
        assign.id,
        courseId,
        isAccepted,
        attempt.userSubmission.timemodified,
        attempt.hasOffline,
      );
      this.triggerSubmitted(assign);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.error', true);
    } finally {
      await modal.dismiss();
    }
  }

  private async confirmCopy(assign: AddonModAssignAssign, previous: AddonModAssignSubmission): Promise<boolean> {
    const modal = await CoreDomUtils.showModalLoading();
    const size = await CoreUtils.ignoreErrors(AddonModAssignHelper.getSubmissionSizeForCopy(assign, previous), -1);
    await modal.dismiss();
    return CoreUtils.promiseWorks(CoreFileUploaderHelper.confirmUploadFile(size, true));
  }

  /** Tells the page around the submission that it has changed, so that the page shows it anew. */
  private triggerSubmitted({ id }: AddonModAssignAssign): void {
    const { attempt, currentUserId, siteId } = this.view;
    const submissionId = attempt?.userSubmission.id ?? 0;
    const data: AddonModAssignSubmissionSavedEventData = { assignmentId: id, submissionId, userId: currentUserId };
    CoreEvents.trigger(ADDON_MOD_ASSIGN_SUBMITTED_FOR_GRADING_EVENT, data, siteId);
  }
}
