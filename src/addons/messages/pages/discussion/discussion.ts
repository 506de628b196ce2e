import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSendMessageFormComponent } from '@/core/components/send-message-form/send-message-form';
import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { AddonMessagesConversationActions } from '../../classes/conversation-actions';
import { AddonMessagesConversationSync } from '../../classes/conversation-sync';
import { type AddonMessagesFooter, getFooter } from '../../classes/footer-type';
import { type AddonMessagesListedMessage, AddonMessagesMessageList } from '../../classes/message-list';
import { AddonMessagesOpenConversation } from '../../classes/open-conversation';
import { AddonMessagesReadState } from '../../classes/read-state';
import { AddonMessagesViewPosition } from '../../classes/view-position';
import { AddonMessagesBubblesComponent } from '../../components/bubbles/bubbles';
import {
  ADDON_MESSAGES_AUTO_SYNCED,
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
  ADDON_MESSAGES_PATIENCE,
  ADDON_MESSAGES_POLL_INTERVAL,
} from '../../constants';
import { AddonMessages } from '../../services/messages';
import { AddonMessagesSync } from '../../services/messages-sync';
import type { AddonMessagesSendResult } from '../../types';

/** A conversation, and the place to write to it. */
@Component({
  selector: 'page-addon-messages-discussion',
  templateUrl: './discussion.html',
  styleUrl: './discussion.scss',
  standalone: false,
})
export class AddonMessagesDiscussionPage implements OnInit, AfterViewInit, OnDestroy {
  @ViewChild('content', { read: ElementRef }) private content?: ElementRef<HTMLIonContentElement>;
  @ViewChild(AddonMessagesBubblesComponent) private bubbles?: AddonMessagesBubblesComponent;
  @ViewChild(CoreSendMessageFormComponent) private form?: CoreSendMessageFormComponent;

  private readonly route = inject(ActivatedRoute);
  readonly siteId = CoreSites.getCurrentSiteId();
  private readonly currentUserId = CoreSites.getCurrentSiteUserId();
  readonly muteEnabled = AddonMessages.isMuteConversationEnabled();
  readonly loadingIcon = CoreConstants.ICON_LOADING;
  readonly groupPicture = 'assets/img/group-avatar.svg';

  readonly open = new AddonMessagesOpenConversation(
    CoreNavigator.getRouteNumberParam('conversationId', { route: this.route }),
    CoreNavigator.getRouteNumberParam('userId', { route: this.route }),
  );
  readonly list = new AddonMessagesMessageList(this.open, this.currentUserId);
  readonly actions = new AddonMessagesConversationActions(this.open, this.siteId);
  readonly readState = new AddonMessagesReadState(this.open, this.list, this.siteId);
  readonly position = new AddonMessagesViewPosition(() => this.bubbles);
  readonly showInfo = !CoreNavigator.getRouteBooleanParam('hideInfo', { route: this.route });
  readonly showKeyboard = !!CoreNavigator.getRouteBooleanParam('showKeyboard', { route: this.route });

  loaded = false;
  /** Whether something could not be loaded, the last time that everything was asked for. */
  hasFailed = false;
  loadMoreError = false;
  /** Whether the bubbles offer to delete them. */
  showDelete = false;
  /** Nothing before it is known whether one can write. */
  footer?: AddonMessagesFooter;

  private readonly logger = CoreLogger.getInstance('AddonMessagesDiscussionPage');
  private readonly sync = new AddonMessagesConversationSync(this.open, this.siteId);
  private messagesBeingSent = 0;
  /** The messages that are on their way from the site. */
  private fetching?: Promise<void>;
  /**
   * Grows with each change by the user. An answer that was asked for before the last change is out of date, and is
   * dropped.
   */
  private changes = 0;
  private polling?: ReturnType<typeof setInterval>;
  private isPolling = false;
  private isEntered = false;
  /** Whether the list has been at its end, so that older messages may come. */
  private initialized = false;
  private viewDestroyed = false;

  private readonly observers = [
    CoreEvents.on(
      ADDON_MESSAGES_AUTO_SYNCED,
      ({ userId, conversationId }) => {
        const { open } = this;
        const isThis =
          (!!userId && userId === open.userId) || (!!conversationId && conversationId === open.conversationId);
        if (!isThis) return;
        this.showChanges();
        this.sync.showKeptWarnings();
      },
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_MEMBER_INFO_CHANGED,
      ({ userId }) => {
        if (userId && (this.open.members[userId] || userId === this.open.otherMember?.id)) void this.fetchData();
      },
      this.siteId,
    ),
  ];

  ngOnInit(): void {
    void this.fetchData();
  }

  ngAfterViewInit(): void {
    if (this.content) void this.position.watch(this.content.nativeElement);
  }

  ionViewDidEnter(): void {
    this.isEntered = true;
    this.setPolling();
  }

  ionViewWillLeave(): void {
    this.isEntered = false;
    this.unsetPolling();
  }

  ngOnDestroy(): void {
    this.viewDestroyed = true;
    this.unsetPolling();
    this.sync.stop();
    this.position.stop();
    this.observers.forEach((observer) => observer.off());
  }

  // Loading

  async refreshData(refresher: CoreRefresher): Promise<void> {
    await this.fetchData();
    refresher.complete();
  }

  /**
   * Loads or reloads everything.
   *
   * @param isSilent Whether the user has been told already that it doesn't work.
   */
  async fetchData(isSilent = false): Promise<void> {
    const { open } = this;
    const modal = this.actions.busyWith === 'member' ? await CoreDomUtils.showModalLoading() : undefined;
    void open.showStoredProfile();
    if (!this.loaded) void this.showStored();
    await this.startSync();
    try {
      await (open.groupMessagingEnabled ? this.fetchConversation() : this.fetchLegacyDiscussion());
      this.hasFailed = false;
    } catch (error) {
      this.hasFailed = true;
      // without a line, the messages are all that is missed: what else was asked for comes with a later try
      const isEnough = this.list.messages.length > 0 && !CoreUtils.isWebServiceError(error);
      if (!this.viewDestroyed && !isSilent && !isEnough)
        void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingmessages', true);
    }
    this.footer = getFooter(open.otherMember, this.currentUserId);
    this.sync.showKeptWarnings();
    this.show();
    this.setPolling();
    void modal?.dismiss();
  }

  /** On a bad line, the user reads what the device has of the conversation, and can write, until the site answers. */
  private async showStored(): Promise<void> {
    await CoreUtils.wait(ADDON_MESSAGES_PATIENCE);
    if (this.loaded || this.viewDestroyed) return;
    const messages = await CoreUtils.ignoreErrors(this.open.getStored());
    if (!messages || this.loaded || this.viewDestroyed) return;
    // stored messages don't count as new, and are not marked as read
    this.list.merge(messages);
    this.footer = getFooter(this.open.otherMember, this.currentUserId);
    this.show();
  }

  /**
   * Sends what waits, and shows the conversation without waiting for that, as it can take long on a bad line. Until
   * then, the messages are shown as waiting.
   */
  private async startSync(): Promise<void> {
    let isLate = false;
    const sync = this.sync.start().then((isDone) => {
      if (!isLate) return;
      this.sync.showKeptWarnings();
      if (isDone) this.showChanges();
    });
    await Promise.race([sync, CoreUtils.wait(ADDON_MESSAGES_PATIENCE)]);
    isLate = true;
  }

  /** Shows the end of the conversation, the first time. */
  private show(): void {
    if (this.loaded) return;
    this.loaded = true;
    void this.position.scrollToBottom(true).then(() => (this.initialized = true));
  }

  /** Reads everything about the conversation. Calls that don't depend on one another are made in parallel. */
  private async fetchConversation(): Promise<void> {
    const { open } = this;
    const { userId, conversationId } = open;
    const conversation = open.getConversation().then(({ found, waiting }) => {
      if (waiting.length) this.loadMessages(waiting);
      return found;
    });
    const showMessages = async (): Promise<void> => {
      if (conversationId) await this.fetchMessages(true, conversation);
      else if (await conversation) await this.fetchMessages();
      if (!open.conversation) return;
      const { otherUser } = open.conversation;
      // for groups and contacts, the answers that are still missing don't change the footer
      if (!otherUser || otherUser.iscontact) this.footer ??= getFooter(otherUser, this.currentUserId);
      this.show();
    };
    await CoreUtils.allPromises([
      conversation,
      showMessages(),
      userId ? open.getOtherMember() : conversation.then(() => open.getOtherMember()),
    ]);
  }

  private async fetchLegacyDiscussion(): Promise<void> {
    const { open, list } = this;
    await CoreUtils.allPromises([open.userId && open.getOtherMember(), this.fetchMessages()]);
    const [first] = list.messages;
    if (!first?.usertofullname) return;
    open.title ||= first.useridto === this.currentUserId ? (first.userfromfullname ?? '') : first.usertofullname;
  }

  /**
   * Asks the site for the messages that are loaded, and for new ones.
   *
   * @param countNew Whether those from others count as new.
   * @param ready What has to be known before they can be shown.
   */
  async fetchMessages(countNew = true, ready?: Promise<unknown>): Promise<void> {
    this.loadMoreError = false;
    if (this.messagesBeingSent > 0) return;
    if (this.fetching) return this.fetching;

    const { open, changes } = this;
    this.logger.debug(
      `Polling new messages for ${open.conversationId ? `conversation '${open.conversationId}'` : `user '${open.userId}'`}`,
    );
    const fetch = async (): Promise<void> => {
      // on the first load, nothing is on the screen yet, and the user should not have to wait for a sync
      const canWait = this.loaded && (open.conversationId || open.userId);
      if (canWait) await AddonMessagesSync.waitForSyncConversation(open.conversationId, open.userId, this.siteId);
      const [messages] = await Promise.all([open.getMessages(), ready]);
      // the other person may be known only since the messages were read
      const toPerson = await open.getMessagesToPerson();
      if (changes === this.changes) this.loadMessages([...messages, ...toPerson], countNew);
    };
    const fetching = (this.fetching = fetch().finally(() => (this.fetching = undefined)));
    await fetching;
  }

  /** Shows these in place of those that are there. */
  loadMessages(messages: AddonMessagesListedMessage[], countNew = true): void {
    if (this.viewDestroyed || this.messagesBeingSent > 0) return;
    this.position.remember();
    const added = this.list.merge(messages, this.open.canLoadMore);
    if (countNew) this.position.newMessages += added;
    this.readState.messagesChanged(this.currentUserId, added);
  }

  async loadPrevious(done: () => void): Promise<void> {
    const { open } = this;
    if (!this.initialized) return done();
    await this.waitForFetch();
    open.pagesLoaded++;
    try {
      await this.fetchMessages(false);
    } catch (error) {
      this.loadMoreError = true;
      open.pagesLoaded--;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingmessages', true);
    } finally {
      done();
    }
  }

  /**
   * Reads the messages again. The site then counts new ones as read, so this is left out while the user is on another
   * page: the next check for new messages follows when they are back. There is no such check before there is a
   * conversation, so then this reads at once.
   */
  private showChanges(): void {
    const { groupMessagingEnabled, conversationId } = this.open;
    if (this.isSeen() || (groupMessagingEnabled && !conversationId)) void this.fetchChanges();
  }

  /**
   * Reads the messages again after a change. Answers that are still on their way don't know of the change, and are
   * dropped. Never rejects.
   */
  private async fetchChanges(): Promise<void> {
    const { open } = this;
    if (this.viewDestroyed) return;
    this.changes++;
    await this.waitForFetch();
    try {
      // the first message has created the conversation, so everything about it has to be read
      await (open.groupMessagingEnabled && !open.conversationId ? this.fetchData() : this.fetchMessages());
    } catch {
      this.hasFailed = true;
    }
  }

  /** Never rejects. */
  private async waitForFetch(): Promise<void> {
    while (this.fetching) await CoreUtils.ignoreErrors(this.fetching);
  }

  private setPolling(): void {
    const { open } = this;
    if (this.polling || !this.isEntered || this.viewDestroyed || (open.groupMessagingEnabled && !open.conversationId))
      return;
    this.polling = setInterval(() => void this.poll(), ADDON_MESSAGES_POLL_INTERVAL);
  }

  private async poll(): Promise<void> {
    if (this.isPolling || !this.isSeen()) return;
    // no second check while one is going on: on a bad line, it can take longer than the interval
    this.isPolling = true;
    await CoreUtils.ignoreErrors(this.look());
    this.isPolling = false;
  }

  private look(): Promise<void> {
    if (!CoreNetwork.isOnline()) return this.fetchMessages();
    // the last load has failed: this may also tell whether the user can write here
    if (this.hasFailed) return this.fetchData(true);
    const isWaiting = this.list.messages.some(({ pending, sending }) => pending && !sending);
    return isWaiting ? this.sendWaiting() : this.fetchMessages();
  }

  /**
   * Whether the user is looking at this page. The app doesn't tell it when they go to another tab or to another app.
   */
  private isSeen(): boolean {
    return !!this.content && !document.hidden && CoreDom.isElementVisible(this.content.nativeElement);
  }

  private unsetPolling(): void {
    clearInterval(this.polling);
    this.polling = undefined;
  }

  // Sending

  async sendMessage(text: string): Promise<void> {
    const { open, list, position } = this;
    // kept as they are now: an earlier message may create the conversation while this one is being sent
    const { conversationId, userId } = open;
    this.readState.hideUnreadLabel();
    this.showDelete = false;
    position.scrollBottom = true;
    position.newMessages = 0;

    const message: AddonMessagesListedMessage = {
      id: -1,
      pending: true,
      sending: true,
      delete: false,
      useridfrom: this.currentUserId,
      smallmessage: text,
      text,
      timecreated: CoreSiteClock.now(),
    };
    list.addMessage(message, false);
    list.describe();
    this.changes++;
    this.messagesBeingSent++;

    let result: AddonMessagesSendResult;
    try {
      result = await (conversationId
        ? AddonMessages.sendMessageToConversation(open.conversation ?? { id: conversationId }, text, this.siteId)
        : AddonMessages.sendMessage(userId!, text, this.siteId));
    } catch (error) {
      this.messagesBeingSent--;
      CoreApp.closeKeyboard();
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.messagenotsent', true);
      list.removeMessage(message.hash);
      // so that the user can change or copy the message
      this.form?.putBack(text);
      return;
    }
    this.messagesBeingSent--;
    if (result.sent) return this.messageSent(message, result);
    await this.messageStored(
      message,
      result,
      conversationId ? { conversationid: conversationId } : { touserid: userId },
    );
  }

  private async messageSent(
    message: AddonMessagesListedMessage,
    { message: sent }: AddonMessagesSendResult,
  ): Promise<void> {
    const { open } = this;
    const id = sent.id ?? sent.msgid;
    this.list.update(message, {
      pending: false,
      sending: false,
      delete: undefined,
      ...(id && {
        id,
        text: sent.text ?? message.text,
        timecreated: sent.timecreated ? sent.timecreated * 1000 : message.timecreated,
      }),
    });
    if (open.groupMessagingEnabled && !open.conversationId && sent.conversationid) {
      // loads the new conversation, so that the next message goes there
      await CoreUtils.ignoreErrors(open.getConversation(sent.conversationid, open.userId));
    }
    await this.fetchChanges();
    this.readState.notifyNewMessage();
    this.setPolling();
  }

  /** The message could not be sent. It waits on the device, where the user can delete it. */
  private async messageStored(
    message: AddonMessagesListedMessage,
    { message: { timecreated } }: AddonMessagesSendResult,
    target: { conversationid?: number; touserid?: number },
  ): Promise<void> {
    this.list.update(message, { id: undefined, sending: false, delete: undefined, timecreated, ...target });
    this.readState.notifyNewMessage();
    // messages are sent in order, so this one may only have been stored because others are waiting
    if (CoreNetwork.isOnline()) await this.sendWaiting();
  }

  /** Sends what waits for this conversation, and shows it then. Never rejects. */
  private async sendWaiting(): Promise<void> {
    if (await this.sync.start()) await this.fetchChanges();
    else this.hasFailed = true; // what was to be read while it was sent was left out
  }

  // Deleting

  async deleteConversation(closeMenu: () => void): Promise<void> {
    if (!(await this.actions.deleteConversation(closeMenu))) return;
    this.changes++;
    this.list.clear();
  }

  async deleteMessage(message: AddonMessagesListedMessage): Promise<void> {
    if (!(await this.actions.deleteMessage(message))) return;
    this.list.removeMessage(message.hash);
    this.list.describe();
    this.readState.notifyNewMessage();
    await this.fetchChanges();
  }
}
