import { Component, ElementRef, Input, ViewChild } from '@angular/core';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils, ToastDuration } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { ModalController } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { AddonNotes, type AddonNotesPublishState } from '../../services/notes';

/** What the modal closes with. */
export interface AddonNotesAddModalReturn {
  type: AddonNotesPublishState;
  /** Whether there is a new note. */
  sent: boolean;
}

/** Lets the user write a note. */
@Component({ selector: 'addon-notes-add-modal', templateUrl: './add.html', standalone: false })
export class AddonNotesAddComponent {
  @Input() courseId!: number;
  /** Whom it is about; the user by default. */
  @Input() userId?: number;
  @Input() type: AddonNotesPublishState = 'personal';

  text = '';
  processing = false;

  @ViewChild('itemEdit') private formElement?: ElementRef<HTMLFormElement>;

  async addNote(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    CoreApp.closeKeyboard();
    if (this.processing) return; // the second tap of two
    this.processing = true;

    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const { courseId, type, text, userId = CoreSites.getCurrentSiteUserId() } = this;
      const siteId = CoreSites.getCurrentSiteId();
      const sent = await AddonNotes.addNote(userId, courseId, type, text, siteId);
      CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, sent, siteId);
      await this.close({ type, sent: true });
      void CoreDomUtils.showToast(sent ? 'addon.notes.eventnotecreated' : 'core.datastoredoffline', true, ToastDuration.LONG);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      this.processing = false;
    } finally {
      await loading.dismiss();
    }
  }

  closeModal(): void {
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
    void this.close({ type: this.type, sent: false });
  }

  private async close(result: AddonNotesAddModalReturn): Promise<void> {
    await ModalController.dismiss(result);
  }
}
