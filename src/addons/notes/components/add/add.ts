import { Component, ElementRef, inject, Input, type OnInit, ViewChild } from '@angular/core';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils, ToastDuration } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ModalController, Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { AddonNotes, type AddonNotesPublishState } from '../../services/notes';

/** The result of the modal. */
export interface AddonNotesAddModalReturn {
  type: AddonNotesPublishState;
  /** Whether there is a new note. */
  sent: boolean;
}

/** Lets the user write a note. */
@Component({ selector: 'addon-notes-add-modal', templateUrl: './add.html', standalone: false })
export class AddonNotesAddComponent implements OnInit {
  @Input() courseId!: number;
  /** Id of the user whom the note is about; the current user by default. */
  @Input() userId?: number;
  @Input() type: AddonNotesPublishState = 'personal';

  text = '';
  processing = false;

  @ViewChild('itemEdit') private formElement?: ElementRef<HTMLFormElement>;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    const modal = this.element.closest('ion-modal');
    // the device's back button closes modals with the role "backdrop"
    if (modal) modal.canDismiss = async (_, role) => role !== 'backdrop' || this.mayClose();
  }

  async addNote(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    CoreApp.closeKeyboard();
    // the user has tapped the button twice
    if (this.processing) return;
    this.processing = true;

    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const { courseId, type, text, userId = CoreSites.getCurrentSiteUserId() } = this;
      const siteId = CoreSites.getCurrentSiteId();
      const html = CoreTextUtils.replaceNewLines(CoreTextUtils.escapeHTML(text), '<br>'); // the site takes notes for HTML
      const sent = await AddonNotes.addNote(userId, courseId, type, html, siteId);
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, sent, siteId);
      await this.close({ type, sent: true });
      void CoreDomUtils.showToast(
        sent ? 'addon.notes.eventnotecreated' : 'core.datastoredoffline',
        true,
        ToastDuration.LONG,
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      this.processing = false;
    } finally {
      await loading.dismiss();
    }
  }

  async closeModal(): Promise<void> {
    if (await this.mayClose()) await this.close({ type: this.type, sent: false });
  }

  /** Whether the modal may close: there is no text in it, or the user agrees to lose it. */
  private async mayClose(): Promise<boolean> {
    const question = Translate.instant('core.confirmcanceledit');
    if (this.text.trim() && !(await CoreUtils.promiseWorks(CoreDomUtils.showConfirm(question)))) return false;
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    return true;
  }

  private async close(result: AddonNotesAddModalReturn): Promise<void> {
    await ModalController.dismiss(result);
  }
}
