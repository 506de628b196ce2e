/*
 * Shows a form for one feedback plugin in a modal and hands its data back to whoever opened it.
 * Finishing dismisses the modal with the form data, while closing dismisses it without data and
 * first asks for confirmation if something has changed. Both ways report to CoreForms what became
 * of the form before the modal goes away.
 */
import { Component, ElementRef, Input, ViewChild } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ModalController, Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { AddonModAssignFeedbackDelegate } from '../../services/feedback-delegate';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignSubmission,
} from '../../types';

/** Lets a teacher edit one part of the feedback. It closes with the data of its form. */
@Component({
  selector: 'addon-mod-assign-edit-feedback-modal',
  templateUrl: './edit-feedback-modal.html',
  standalone: false,
})
export class AddonModAssignEditFeedbackModalComponent {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  @Input() plugin!: AddonModAssignPlugin;
  /** Whose submission is graded. */
  @Input() userId!: number;

  @ViewChild('editFeedbackForm') private form?: ElementRef<HTMLFormElement>;

  async closeModal(): Promise<void> {
    const question = Translate.instant('core.confirmcanceledit');
    // The question is only asked if the data has changed. A rejected confirmation means that the
    // user wants to go on editing, so the modal stays open.
    if ((await this.hasDataChanged()) && (await CoreUtils.promiseFails(CoreDomUtils.showConfirm(question)))) return;

    CoreForms.triggerFormCancelledEvent(this.form?.nativeElement, CoreSites.getCurrentSiteId());
    await ModalController.dismiss();
  }

  async done(event: Event): Promise<void> {
    // Keeps the browser from submitting the form itself, which would load a new page.
    event.preventDefault();
    event.stopPropagation();
    const data = this.getInputData();
    CoreForms.triggerFormSubmittedEvent(this.form?.nativeElement, false, CoreSites.getCurrentSiteId());
    await ModalController.dismiss(data);
  }

  private getInputData(): AddonModAssignInputData {
    return this.form ? CoreForms.getDataFromForm(this.form.nativeElement) : {};
  }

  private hasDataChanged(): Promise<boolean> {
    const { assign, submission, plugin, userId } = this;
    // If the check fails, the data counts as changed: an unneeded question is better than losing
    // edits silently.
    return CoreUtils.ignoreErrors(
      AddonModAssignFeedbackDelegate.hasPluginDataChanged(assign, submission, plugin, this.getInputData(), userId),
      true,
    );
  }
}
