import {
  Component,
  ElementRef,
  EventEmitter,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { FormControl } from '@angular/forms';
import { beginSending, getSent, joinSent, type Sent, withSent } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { type CoreWaitingRow, storeRows } from '@/core/classes/waiting-row';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreOutbox } from '@/core/services/sites/outbox';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { bringUpToDate, findArrivedReplies, toVersion } from '../../classes/has-arrived';
import type { AddonModForumPostFormState } from '../../classes/post-form-data';
import { AddonModForum } from '../../services/forum';
import { AddonModForumHelper } from '../../services/forum-helper';
import { AddonModForumOffline } from '../../services/forum-offline';
import { AddonModForumSync } from '../../services/forum-sync';
import type {
  AddonModForumAccessRecord,
  AddonModForumPostFormData,
  AddonModForumPostItem,
  AddonModForumPostOptions,
  AddonModForumPostVersion,
  AddonModForumRecord,
} from '../../types';

/** The form for an answer to a post, or for a change of the post itself. */
@Component({
  selector: 'addon-mod-forum-post-form',
  templateUrl: './post-form.html',
  styleUrl: './post-form.scss',
  standalone: false,
})
export class AddonModForumPostFormComponent implements OnInit, OnChanges {
  @Input({ required: true }) post!: AddonModForumPostItem;
  @Input({ required: true }) courseId!: number;
  @Input({ required: true }) discussionId!: number;
  @Input({ required: true }) component!: string;
  @Input({ required: true }) componentId!: number;
  @Input({ required: true }) form!: AddonModForumPostFormState;
  @Input({ required: true }) forum!: Partial<AddonModForumRecord>;
  @Input({ required: true }) accessInfo!: AddonModForumAccessRecord;
  @Input({ required: true }) leavingPage!: boolean;

  @Output() readonly onPostChange = new EventEmitter<void>();

  readonly messageControl = new FormControl<string | null>(null);
  uniqueId = '';
  /** Whether the attachments are shown. */
  advanced = false;

  @ViewChild('formElement') private formElement?: ElementRef<HTMLFormElement>;
  private isSending = false;
  /** Whether the site may have files of the post. */
  private hasFilesOnSite = false;
  /**
   * What was sent of a reply without an answer. The site may have it when the user tries again, perhaps with a changed
   * text.
   */
  private sent?: Sent<AddonModForumPostVersion>;

  get data(): AddonModForumPostFormData {
    return this.form.data;
  }

  ngOnInit(): void {
    const { id, parentid } = this.post;
    this.uniqueId = id > 0 ? `reply${id}` : `edit${parentid}`;
    this.messageControl.setValue(this.data.message);
    this.advanced = this.data.files.length > 0;
  }

  ngOnChanges({ leavingPage }: SimpleChanges): void {
    if (leavingPage && this.leavingPage) this.forgetDraft();
  }

  onMessageChange(text?: string | null): void {
    this.data.message = text ?? null;
  }

  toggleAdvanced(): void {
    this.advanced = !this.advanced;
  }

  async send(): Promise<void> {
    // a second tap may come before the dialog that blocks the screen
    if (this.isSending) return;
    const { data, form, formElement } = this;
    const { subject, message, isEditing, id } = data;
    if (!subject) return void CoreDomUtils.showErrorModal('addon.mod_forum.erroremptysubject', true);
    if (!message) return void CoreDomUtils.showErrorModal('addon.mod_forum.erroremptymessage', true);

    this.isSending = true;
    const siteId = CoreSites.getCurrentSiteId();
    const isEditOnline = isEditing && !!id;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    const { replyingTo } = data;
    try {
      const html = CoreTextUtils.formatHtmlLines(message);
      const isSent = isEditOnline ? await this.update(id, html) : await this.reply(html);
      // also while the forum itself could not be read: an older version that waits must not replace this one later
      if (isSent && !isEditOnline)
        await CoreUtils.ignoreErrors(AddonModForumSync.deleteReply(this.forum.id ?? 0, replyingTo, siteId));

      CoreForms.triggerFormSubmittedEvent(formElement?.nativeElement, isSent, siteId);
      this.sent = undefined;
      form.set();
      form.unblock();
      this.onPostChange.emit();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(
        error,
        isEditOnline ? 'addon.mod_forum.couldnotupdate' : 'addon.mod_forum.couldnotadd',
        true,
      );
    } finally {
      this.isSending = false;
      void modal.dismiss();
    }
  }

  async cancel(): Promise<void> {
    if (await CoreUtils.promiseFails(this.form.confirmDiscard())) return;
    this.forgetDraft();
    this.form.set();
  }

  private async update(postId: number, message: string): Promise<boolean> {
    // kept from the start, as the user may switch to another account while the files are being sent
    const siteId = CoreSites.getCurrentSiteId();
    const { subject, files } = this.data;
    // An empty list of files has to be sent, too. Otherwise, the site would keep the last file, which the user has
    // removed, perhaps after it was sent without an answer.
    this.hasFilesOnSite ||= files.length > 0 || !!this.post.attachments?.length;
    const attachmentsid = this.hasFilesOnSite
      ? await AddonModForumHelper.uploadOrStoreReplyFiles(this.forum.id ?? 0, postId, files, false, siteId)
      : undefined;
    // other people's browsers can't open the addresses that the site gives to apps
    const html = CoreTextUtils.restorePluginfileUrls(message, this.post.messageinlinefiles);
    const isDone = await AddonModForum.updatePost(postId, subject, html, { attachmentsid }, siteId, this.discussionId);
    if (!isDone) throw new CoreError(Translate.instant('addon.mod_forum.couldnotupdate'));
    return true;
  }

  /** Answers whether the site has it. */
  private async reply(message: string): Promise<boolean> {
    const {
      data: { subject, files, replyingTo, isprivatereply },
      discussionId,
      courseId,
      forum: { id: forumId = 0, name = '' },
    } = this;
    const siteId = CoreSites.getCurrentSiteId();
    this.sent ??= await this.getSentBefore(siteId);
    const written = {
      postid: replyingTo,
      userid: CoreSites.getCurrentSiteUserId(),
      subject,
      message,
      files,
      sent: this.sent,
    };
    const reply = [replyingTo, discussionId, forumId, name, courseId, subject, message] as const;
    const options: AddonModForumPostOptions = { private: isprivatereply };
    if (CoreNetwork.isOnline()) {
      this.sent = joinSent(this.sent, await beginSending(toVersion(written), siteId));
      // if the user leaves before the site answers, a reply that was waiting stays on the device: the next sync has to
      // know that it may have arrived
      await AddonModForumOffline.noteSentReply(replyingTo, this.sent, siteId);
    }
    const makeRows = async (): Promise<CoreWaitingRow[]> => {
      if (!forumId) throw new CoreNetworkError();
      const attachmentsid = files.length
        ? await AddonModForumHelper.storeReplyFiles(forumId, replyingTo, files, siteId)
        : undefined;
      const all = { ...options, ...(attachmentsid && { attachmentsid }) };
      return [withSent(await AddonModForumOffline.toReplyRow(...reply, all, siteId), this.sent)];
    };
    if (!CoreNetwork.isOnline()) {
      await storeRows(await makeRows());
      return false;
    }

    const send = async (wait: () => Promise<void>): Promise<boolean> => {
      let hasUploaded = false;
      try {
        const arrived = (await findArrivedReplies(discussionId, [written], siteId)).get(replyingTo);
        if (arrived) {
          await bringUpToDate(arrived, forumId, written, siteId);
          return true;
        }
        const attachmentsid = files.length
          ? await AddonModForumHelper.uploadOrStoreReplyFiles(forumId, replyingTo, files, false, siteId)
          : undefined;
        hasUploaded = files.length > 0;
        return await AddonModForum.replyPost(...reply, { ...options, attachmentsid }, siteId);
      } catch (error) {
        // a reply whose files have arrived stays in the form, from where they need not be sent again
        if (!forumId || hasUploaded || CoreUtils.isWebServiceError(error)) throw error;
        await wait();
        return false;
      }
    };
    try {
      return await CoreOutbox.keepWhile(siteId, makeRows, send);
    } catch (error) {
      // the form still has the files, and nothing waits that needs their copies
      if (files.length && !(await AddonModForumOffline.hasDiscussionReplies(discussionId, siteId)))
        await AddonModForumHelper.deleteReplyStoredFiles(forumId, replyingTo, siteId);
      throw error;
    }
  }

  /** What was sent of the reply that waits on the device, or was deleted there. */
  private async getSentBefore(siteId: string): Promise<Sent<AddonModForumPostVersion> | undefined> {
    const waiting = await AddonModForumOffline.getDiscussionReplies(this.discussionId, siteId);
    const reply = waiting.find(({ postid }) => postid === this.data.replyingTo);
    return reply && getSent(reply);
  }

  /** Deletes the editor's draft of this text, so that it isn't offered again. */
  private forgetDraft(): void {
    CoreForms.triggerFormCancelledEvent(this.formElement?.nativeElement, CoreSites.getCurrentSiteId());
  }
}
