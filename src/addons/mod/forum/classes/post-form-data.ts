import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSync } from '@/core/services/sync';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_FORUM_COMPONENT } from '../constants';
import { AddonModForumHelper } from '../services/forum-helper';
import type { AddonModForumOriginalData, AddonModForumPostFormData } from '../types';

/** What is being written in a discussion, which all its posts share, and what it was when the form was opened. */
export class AddonModForumPostFormState {
  readonly data: AddonModForumPostFormData = {
    replyingTo: 0,
    isEditing: false,
    subject: '',
    message: null,
    files: [],
    isprivatereply: false,
  };
  readonly original: AddonModForumOriginalData = { subject: null, message: null, files: [], isprivatereply: false };

  /** Whether something would be lost. */
  get hasChanged(): boolean {
    return AddonModForumHelper.hasPostDataChanged(this.data, this.original);
  }

  /** Opens the form with these values, or closes it. */
  set(values: Partial<AddonModForumPostFormData> = {}): void {
    CoreFileUploader.clearTmpFiles(this.data.files);
    const {
      replyingTo = 0,
      isEditing = false,
      subject = '',
      message = null,
      files = [],
      isprivatereply = false,
      id,
    } = values;
    Object.assign(this.data, { replyingTo, isEditing, subject, message, files: [...files], isprivatereply, id });
    Object.assign(this.original, { subject, message, files: [...files], isprivatereply });
  }

  /** Rejects when the user wants to keep what is written. */
  async confirmDiscard(): Promise<void> {
    if (this.hasChanged) await CoreDomUtils.showConfirm(Translate.instant('core.confirmloss'));
    this.unblock();
  }

  /** Keeps the sync from sending what is being changed. */
  block(syncId: string): void {
    this.data.syncId = syncId;
    CoreSync.blockOperation(ADDON_MOD_FORUM_COMPONENT, syncId);
  }

  unblock(): void {
    if (this.data.syncId) CoreSync.unblockOperation(ADDON_MOD_FORUM_COMPONENT, this.data.syncId);
    delete this.data.syncId;
  }
}
