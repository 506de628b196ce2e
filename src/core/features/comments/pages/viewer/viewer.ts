import { Component, ElementRef, inject, type OnDestroy, type OnInit, SecurityContext, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreSendMessageFormComponent } from '@/core/components/send-message-form/send-message-form';
import { toTypedText } from '@/core/components/send-message-form/typed-text';
import { IonContent } from '@/core/ionic';
import { CoreApp } from '@/core/services/app';
import { ToastDuration } from '@/core/services/dom-utils/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { DomSanitizer, Translate, Zone } from '@/core/singletons';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreCommentsList } from '../../classes/comments-list';
import { CORE_COMMENTS_AUTO_SYNCED, CORE_COMMENTS_COUNT_CHANGED } from '../../constants';
import { CoreComments } from '../../services/comments';
import { CoreCommentsOffline } from '../../services/comments-offline';
import { CoreCommentsSync } from '../../services/comments-sync';
import type { CoreCommentsDBRecord } from '../../services/database';
import type { CoreCommentsItem, CoreCommentsShownComment } from '../../types';

/** The data that are needed to delete a comment. A comment that waits on the device has no id. */
type DeletableComment = Partial<Pick<CoreCommentsShownComment, 'id' | 'timecreated' | 'fullname'>> & {
  content: string;
  lastmodified?: number;
};

/** The comments of an item, as a conversation. */
@Component({
  selector: 'page-core-comments-viewer',
  templateUrl: './viewer.html',
  styleUrl: './viewer.scss',
  standalone: false,
})
export class CoreCommentsViewerPage implements OnInit, OnDestroy {
  @ViewChild(IonContent) private content?: IonContent;
  @ViewChild('conversation', { read: ElementRef }) private conversation?: ElementRef<HTMLElement>;
  @ViewChild('form') private form?: CoreSendMessageFormComponent;

  item: CoreCommentsItem = { contextLevel: '', instanceId: 0, component: '', itemId: 0, area: '' };
  list = new CoreCommentsList(this.item);
  title = '';
  courseId?: number;
  commentsLoaded = false;
  loadMoreError = false;
  canAddComments = false;
  canDeleteComments = false;
  /** Whether the comments have buttons to delete them. */
  showDelete = false;
  /** The comment that waits on the device. */
  offlineComment?: CoreCommentsDBRecord & { userid: number; pending: true };
  hasOffline = false;
  isOnline = CoreNetwork.isOnline();
  sending = false;
  /** The text that the form contains at first. */
  newComment = '';

  private readonly route = inject(ActivatedRoute);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly networkSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );
  private syncObserver?: CoreEventObserver;
  private addDeleteCommentsAvailable = false;
  /** The text of the comment that waits on the device, as the form has sent it. */
  private waitingText?: string;
  private isDestroyed = false;

  private get itemKey(): [
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area: string,
    siteId: string,
  ] {
    const { contextLevel, instanceId, component, itemId, area } = this.item;
    return [contextLevel, instanceId, component, itemId, area, this.siteId];
  }

  /** Where the form keeps what was not sent. Nowhere while it contains the comment that waits on the device. */
  get place(): string | undefined {
    return this.offlineComment ? undefined : ['comments', ...this.itemKey].join('/');
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.item = {
        contextLevel: CoreNavigator.getRequiredRouteParam('contextLevel', { route }),
        instanceId: CoreNavigator.getRequiredRouteNumberParam('instanceId', { route }),
        component: CoreNavigator.getRequiredRouteParam('componentName', { route }),
        itemId: CoreNavigator.getRequiredRouteNumberParam('itemId', { route }),
        area: CoreNavigator.getRouteParam('area', { route }) ?? '',
      };
      this.list = new CoreCommentsList(this.item);
      this.title = CoreNavigator.getRouteParam('title', { route }) || Translate.instant('core.comments.comments');
      this.courseId = CoreNavigator.getRouteNumberParam('courseId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.syncObserver = CoreEvents.on(
      CORE_COMMENTS_AUTO_SYNCED,
      ({ contextLevel, instanceId, componentName, itemId, area, warnings }) => {
        if (CoreCommentsSync.getSyncId(contextLevel, instanceId, componentName, itemId, area) !== this.getSyncId())
          return;
        this.showWarnings(warnings);
        this.startAgain();
        void this.load(false);
      },
      this.siteId,
    );
    this.addDeleteCommentsAvailable = await CoreComments.isAddCommentsAvailable(this.siteId);
    await this.load(true);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.syncObserver?.off();
    this.networkSubscription.unsubscribe();
  }

  async loadOlder(done: () => void): Promise<void> {
    await this.load(true);
    done();
  }

  async refreshComments(showErrors: boolean, refresher?: HTMLIonRefresherElement | null): Promise<void> {
    this.commentsLoaded = false;
    await CoreUtils.ignoreErrors(this.list.invalidate());
    this.startAgain();
    await this.load(true, showErrors);
    await refresher?.complete();
  }

  async addComment(text: string): Promise<void> {
    CoreApp.closeKeyboard();
    // found out first, as a sync may send the waiting comment from now on
    const isWaiting = text === this.waitingText;
    const modal = await CoreDomUtils.showModalLoading('core.sending', true);
    this.sending = true;
    this.newComment = '';
    try {
      if (isWaiting && (await this.wasSentMeanwhile()))
        return void CoreDomUtils.showToast('core.comments.eventcommentcreated', true, ToastDuration.LONG);

      const comment = await CoreComments.addComment(text, ...this.itemKey);
      void CoreDomUtils.showToast(
        comment ? 'core.comments.eventcommentcreated' : 'core.datastoredoffline',
        true,
        ToastDuration.LONG,
      );
      if (comment) {
        await this.list.add(comment);
        this.tellCount(1);
      }
      await this.loadOfflineData();
    } catch (error) {
      this.newComment = toTypedText(text); // the form is empty by now
      void CoreDomUtils.showErrorModal(error);
    } finally {
      void modal.dismiss();
      this.sending = false;
      void this.scrollToBottom();
    }
  }

  async deleteComment({ id, content, fullname, timecreated, lastmodified }: DeletableComment): Promise<void> {
    const time = CoreTimeUtils.userDate((lastmodified ?? timecreated ?? 0) * 1000, 'core.strftimerecentfull');
    try {
      const user = CoreTextUtils.escapeHTML(fullname);
      await CoreDomUtils.showDeleteConfirm('core.comments.deletecommentbyon', { $a: { user, time } });
    } catch {
      // the user has cancelled
      return;
    }

    // a sync has sent it while the user was asked, and it has to be shown as a comment of the site
    if (!id && !(await CoreCommentsOffline.getComment(...this.itemKey))) return this.refreshComments(false);

    const { contextLevel: contextlevel, instanceId: instanceid, component, itemId: itemid, area } = this.item;
    try {
      const isDeleted = await CoreComments.deleteComment(
        { id, contextlevel, instanceid, component, itemid, area, content },
        this.siteId,
      );
      this.showDelete = false;
      if (isDeleted && id && this.list.remove(id)) this.tellCount(-1);
      if (!id) this.newComment = '';
      void CoreDomUtils.showToast('core.comments.eventcommentdeleted', true, ToastDuration.LONG);
      await this.loadOfflineData();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Delete comment failed.');
    }
  }

  async undoDeleteComment(comment: CoreCommentsShownComment): Promise<void> {
    await CoreCommentsOffline.undoDeleteComment(comment.id, this.siteId);
    comment.deleted = false;
    this.showDelete = false;
    await this.loadOfflineData();
  }

  /** Sends what waits if `sync` is set, and loads the next page with older comments. */
  private async load(sync: boolean, showErrors = false): Promise<void> {
    if (sync) await CoreUtils.ignoreErrors(this.sync(showErrors));
    void CoreCommentsSync.showSyncWarnings(this.getSyncId(), this.siteId);

    const { list } = this;
    const isFirst = !list.comments.length;
    try {
      const { canpost } = await list.loadMore();
      // the comments were loaded anew meanwhile
      if (list !== this.list) return;
      this.loadMoreError = false;
      this.canAddComments = this.addDeleteCommentsAvailable && !!canpost;
    } catch (error) {
      if (list !== this.list || this.isDestroyed) return;
      this.loadMoreError = true;
      this.showLoadError(error);
    }
    await this.loadOfflineData();
    this.commentsLoaded = true;
    if (isFirst) void this.scrollToBottom();
  }

  private async sync(showErrors: boolean): Promise<void> {
    try {
      const { warnings, updated } = await CoreCommentsSync.syncComments(...this.itemKey);
      if (updated || warnings.length) this.list.siteHasChanged();
      this.showWarnings(warnings);
    } catch (error) {
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      throw error;
    }
  }

  /** Whether a sync in the background has just sent the comment that is still in the form. */
  private async wasSentMeanwhile(): Promise<boolean> {
    await CoreCommentsSync.waitForSync(this.getSyncId(), this.siteId);
    return !(await CoreCommentsOffline.getComment(...this.itemKey));
  }

  /** Shows the comment that waits on the device, and marks comments that are still to be deleted from the site. */
  private async loadOfflineData(): Promise<void> {
    const key = this.itemKey;
    const [stored, deletions] = await Promise.all([
      CoreCommentsOffline.getComment(...key),
      CoreCommentsOffline.getDeletedComments(...key),
    ]);
    const hasArrived = stored && (await CoreComments.hasArrivedIn(this.list.comments, stored));
    if (hasArrived) await CoreCommentsOffline.removeSentComment(stored.content, ...key);
    const waiting = hasArrived ? undefined : stored;
    // an empty one was deleted, and only waits until the site has deleted it, too
    const comment = waiting?.content ? waiting : undefined;

    if (comment) this.newComment ||= toTypedText(comment.content);
    // the comment was sent, so it must not be offered a second time
    else if (this.offlineComment && this.form?.message === this.newComment) this.newComment = '';
    this.waitingText = comment?.content;
    this.offlineComment = comment && {
      ...comment,
      userid: CoreSites.getCurrentSiteUserId(),
      pending: true,
      // a comment that was on a site is cleaned there, but this one wasn't
      content: DomSanitizer.sanitize(SecurityContext.HTML, comment.content) ?? '',
    };
    const deletedIds = new Set(deletions.map(({ commentid }) => commentid));
    const { list } = this;
    // these may be gone already, so they can't be taken back
    for (const { commentid, sentat } of deletions) if (sentat) list.remove(commentid);
    // the site has deleted these comments
    list.comments.filter(({ id, deleted }) => deleted && !deletedIds.has(id)).forEach(({ id }) => list.remove(id));
    list.comments.forEach((shown) => (shown.deleted = deletedIds.has(shown.id)));

    this.hasOffline = !!waiting || deletions.length > 0;
    this.canDeleteComments =
      this.addDeleteCommentsAvailable && (this.hasOffline || list.comments.some((shown) => shown.delete));
  }

  private startAgain(): void {
    this.commentsLoaded = false;
    this.list = new CoreCommentsList(this.item);
  }

  private showLoadError(error: unknown): void {
    if (this.item.component === 'assignsubmission_comments') {
      void CoreDomUtils.showAlertTranslated('core.notice', 'core.comments.commentsnotworking');
    } else {
      void CoreDomUtils.showErrorModalDefault(error, `${Translate.instant('core.error')}: get_comments`);
    }
  }

  private showWarnings(warnings: string[]): void {
    if (warnings.length) void CoreDomUtils.showAlert(undefined, CoreTextUtils.buildMessage(warnings));
  }

  private tellCount(countChange: number): void {
    CoreEvents.trigger(CORE_COMMENTS_COUNT_CHANGED, { ...this.item, countChange }, this.siteId);
  }

  private getSyncId(): string {
    const { contextLevel, instanceId, component, itemId, area } = this.item;
    return CoreCommentsSync.getSyncId(contextLevel, instanceId, component, itemId, area);
  }

  private async scrollToBottom(): Promise<void> {
    await CoreUtils.nextTick();
    if (!this.isDestroyed && this.conversation)
      scrollWhileSettling(this.conversation.nativeElement, () => this.content?.scrollToBottom());
  }
}
