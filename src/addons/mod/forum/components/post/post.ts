import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  SecurityContext,
} from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { isOn } from '@/core/directives/flags';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { DomSanitizer, Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import type { AddonModForumPostFormState } from '../../classes/post-form-data';
import { ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT } from '../../constants';
import { AddonModForum } from '../../services/forum';
import { AddonModForumOffline } from '../../services/forum-offline';
import { AddonModForumSync } from '../../services/forum-sync';
import type {
  AddonModForumAccessRecord,
  AddonModForumDiscussionItem,
  AddonModForumPostItem,
  AddonModForumRecord,
} from '../../types';
import {
  AddonModForumPostOptionsMenuComponent,
  type AddonModForumPostOptionsResult,
} from '../post-options-menu/post-options-menu';

/** How every site begins the subject of an answer, whatever its language. */
const RE = 'Re: ';

/** A post of a discussion. Below it, or in its place, is what the user writes about it. */
@Component({ selector: 'addon-mod-forum-post', templateUrl: './post.html', styleUrl: './post.scss', standalone: false })
export class AddonModForumPostComponent implements OnChanges {
  @Input({ required: true }) post!: AddonModForumPostItem;
  @Input({ required: true }) courseId!: number;
  @Input({ required: true }) discussionId!: number;
  /** The discussion. Only given to its first post. */
  @Input() discussion?: AddonModForumDiscussionItem;
  @Input({ required: true }) component!: string;
  /** Id of the course module. */
  @Input({ required: true }) componentId!: number;
  /** What is being written. All posts of the discussion share it. */
  @Input({ required: true }) form!: AddonModForumPostFormState;
  @Input({ required: true }) forum!: Partial<AddonModForumRecord>;
  @Input({ required: true }) accessInfo!: AddonModForumAccessRecord;
  @Input({ transform: isOn }) trackPosts = false;
  @Input() parentSubject?: string;
  @Input() ratingInfo?: CoreRatingInfo;
  /** Whether the user is about to leave the discussion. */
  @Input({ transform: isOn }) leavingPage = false;
  @Input({ transform: isOn }) highlight = false;

  @Output() readonly onPostChange = new EventEmitter<void>();

  tagsEnabled = CoreTag.areTagsAvailableInSite();
  displaySubject = true;
  defaultReplySubject = '';
  optionsMenuEnabled = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  get isEdited(): boolean {
    const { data } = this.form;
    const { id, parentid } = this.post;
    return data.isEditing && (id > 0 ? data.id === id : !data.id && data.replyingTo === parentid);
  }

  get isAnswered(): boolean {
    const { isEditing, replyingTo } = this.form.data;
    return !isEditing && this.post.id > 0 && replyingTo === this.post.id;
  }

  /** The text as HTML. If the post waits on the device, it is cleaned here, as no site has done that yet. */
  get message(): string {
    const { id, message } = this.post;
    return id > 0 ? message : (DomSanitizer.sanitize(SecurityContext.HTML, message) ?? '');
  }

  ngOnChanges(): void {
    const {
      post: { id, subject, replysubject, capabilities },
      parentSubject,
    } = this;
    const re = Translate.instant('addon.mod_forum.re');
    this.displaySubject =
      !parentSubject || ![parentSubject, RE + parentSubject, `${re} ${parentSubject}`].includes(subject);
    const replySubject =
      replysubject || (subject.startsWith(RE) || subject.startsWith(re) ? subject : `${re} ${subject}`);
    this.defaultReplySubject = CoreTextUtils.decodeHTML(replySubject);
    if (id < 0) this.optionsMenuEnabled = true;
    else if (capabilities.delete !== undefined) this.optionsMenuEnabled = capabilities.delete || !!capabilities.edit;
    else
      this.optionsMenuEnabled =
        AddonModForum.isGetDiscussionPostAvailable() &&
        (AddonModForum.isDeletePostAvailable() || AddonModForum.isUpdatePostAvailable());
  }

  /** Opens the form for an answer, or moves it here with what is written in it. */
  async showReplyForm(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const {
      form,
      post: { id },
      defaultReplySubject: subject,
    } = this;
    const { data, original } = form;
    if (data.isEditing) {
      if (await CoreUtils.promiseFails(form.confirmDiscard())) return;
      form.set({ replyingTo: id, subject });
    } else if (data.replyingTo) {
      data.replyingTo = id;
      if (data.subject === original.subject) data.subject = original.subject = subject;
    } else {
      form.set({ replyingTo: id, subject });
    }
    void this.scrollToForm();
    this.logEvent('reply', 'mod_forum_add_discussion_post');
  }

  async showOptionsMenu(event: Event): Promise<void> {
    event.stopPropagation();
    const result = await CoreDomUtils.openPopover<AddonModForumPostOptionsResult>({
      component: AddonModForumPostOptionsMenuComponent,
      componentProps: { post: this.post, forumId: this.forum.id, cmId: this.forum.cmid },
      event,
      waitForDismissCompleted: true,
    });
    if (result?.action === 'edit') await this.editPost();
    else if (result?.action === 'delete') await this.deletePost();
    else if (result?.action === 'deleteoffline') await this.discardOfflineReply();
  }

  async editPost(): Promise<void> {
    const { form, post } = this;
    const { id, parentid } = post;
    if (await CoreUtils.promiseFails(form.confirmDiscard())) return;
    const written = id > 0 ? await this.readAgain() : post;
    if (!written) return;
    const { subject, message, attachments, isprivatereply } = written;
    form.block(AddonModForumSync.getDiscussionSyncId(this.discussionId));
    if (id < 0 && (await this.wasSentMeanwhile())) {
      form.unblock();
      // the reply was sent meanwhile, and has to be shown as a post of the site
      this.onPostChange.emit();
      return;
    }
    form.set({
      replyingTo: parentid ?? 0,
      isEditing: true,
      subject: CoreTextUtils.decodeHTML(subject),
      message,
      files: attachments,
      isprivatereply,
      id: id > 0 ? id : undefined,
    });
    void this.scrollToForm();
    this.logEvent('edit', 'mod_forum_update_discussion_post');
  }

  async deletePost(): Promise<void> {
    const {
      post,
      discussionId,
      forum: { id: forumId = 0, cmid: cmId = 0 },
    } = this;
    this.logEvent('delete', 'mod_forum_delete_post');
    if (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm('addon.mod_forum.deletesure'))) return;

    await CoreDomUtils.showOperationModals('core.deleting', true, async () => {
      await AddonModForumSync.clearDoubts(post, forumId);
      const { status, warnings } = await AddonModForum.deletePost(post.id, undefined, discussionId);
      if (!status) throw new CoreError(warnings?.[0]?.message ?? Translate.instant('core.unexpectederror'));
      const data = { forumId, discussionId, cmId, deleted: true, post };
      CoreEvents.trigger(ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT, data, CoreSites.getCurrentSiteId());
      void CoreDomUtils.showToast('addon.mod_forum.deletedpost', true);
    });
  }

  async discardOfflineReply(): Promise<void> {
    if (await CoreUtils.promiseFails(CoreDomUtils.showDeleteConfirm())) return;
    const { forum, discussionId, post } = this;
    await CoreUtils.ignoreErrors(AddonModForumSync.discardReply(forum.id ?? 0, discussionId, post.parentid ?? 0));
    // the form stays as it is, since it may be open at another post
    this.onPostChange.emit();
  }

  /** The site has taken a rating. */
  async ratingUpdated(): Promise<void> {
    await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionPosts(this.discussionId, this.forum.id));
  }

  /**
   * Who changes a post begins with what the site has, which may be newer than what is shown. What filters have made of the
   * text must not be saved: the other languages would be gone. Answers nothing if the site can't be asked.
   */
  private async readAgain(): Promise<AddonModForumPostItem | undefined> {
    const { post, discussionId, forum } = this;
    const modal = await CoreDomUtils.showModalLoading();
    try {
      await AddonModForumSync.clearDoubts(post, forum.id ?? 0);
      if (!forum.id || !AddonModForum.isGetDiscussionPostAvailable()) return post;
      const options = { cmId: forum.cmid, readingStrategy: CoreSitesReadingStrategy.AS_WRITTEN };
      const written = await AddonModForum.getDiscussionPost(forum.id, discussionId, post.id, options);
      const { subject, message } = post;
      Object.assign(post, written, { subject, message });
      return written;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return undefined;
    } finally {
      void modal.dismiss();
    }
  }

  /** A sync may be at work while the user opens the form. */
  private async wasSentMeanwhile(): Promise<boolean> {
    const {
      discussionId,
      post: { parentid },
    } = this;
    await CoreUtils.ignoreErrors(AddonModForumSync.waitForSync(AddonModForumSync.getDiscussionSyncId(discussionId)));
    return !(await AddonModForumOffline.getDiscussionReplies(discussionId)).some(({ postid }) => postid === parentid);
  }

  private async scrollToForm(): Promise<void> {
    // the form is on the page only after the next tick
    await CoreUtils.nextTick();
    await CoreDom.scrollToElement(this.element, 'addon-mod-forum-post-form');
  }

  private logEvent(action: string, ws: string): void {
    const {
      post: { id, subject },
      forum,
    } = this;
    if (id < 0) return;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: subject,
      data: { id, forumid: forum.id, category: 'forum' },
      url: `/mod/forum/post.php?${action}=${id}`,
    });
  }
}
