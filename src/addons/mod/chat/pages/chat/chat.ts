import { Component, DestroyRef, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { hasSameWords } from '@/core/classes/arrived';
import { CoreUnsentText } from '@/core/classes/unsent-text';
import { CoreSendMessageFormComponent } from '@/core/components/send-message-form/send-message-form';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import {
  AddonModChatUsersModalComponent,
  type AddonModChatUsersModalResult,
} from '../../components/users-modal/users-modal';
import { ADDON_MOD_CHAT_POLL_INTERVAL } from '../../constants';
import { AddonModChat } from '../../services/chat';
import { AddonModChatHelper } from '../../services/chat-helper';
import type { AddonModChatFormattedMessage, AddonModChatUser } from '../../types';

/** How far from the end of the conversation, in pixels, one still follows it. */
const END_MARGIN = 40;

/** The room in which people talk. */
@Component({
  selector: 'page-addon-mod-chat-chat',
  templateUrl: './chat.html',
  styleUrl: './chat.scss',
  standalone: false,
})
export class AddonModChatChatPage implements OnInit, OnDestroy, CanLeave {
  @ViewChild('content', { read: ElementRef }) private content?: ElementRef<HTMLIonContentElement>;
  @ViewChild(CoreSendMessageFormComponent) private form?: CoreSendMessageFormComponent;

  courseId = 0;
  cmId = 0;
  chatId = 0;
  title = '';
  messages: AddonModChatFormattedMessage[] = [];
  isOnline = CoreNetwork.isOnline();
  /** Whether the room can't be reached any more, so that the user has to enter it again. */
  hasStopped = false;
  sending = false;
  loaded = false;
  /** Whether there are messages below what is seen. */
  hasNewMessages = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** The timer that asks for new messages. */
  private polling?: ReturnType<typeof setInterval>;
  private sessionId = '';
  private lastTime = 0;
  private users: AddonModChatUser[] = [];
  /** The question that is on its way to the site. */
  private pollingRunning?: Promise<void>;
  /** Whether the next messages are to be seen, wherever the user is. */
  private goesToEnd = true;
  /** Whether to show the end of the conversation once it is drawn. */
  private followsEnd = true;
  private isEntered = false;
  private viewDestroyed = false;
  /**
   * A text that was sent and has no answer. If it is among the next messages, it has arrived. After a failure, it is in
   * the form again.
   */
  private unheard = '';
  /** What has arrived before the room shows it. It says nothing about the same words sent once more. */
  private arrived: string[] = [];
  private readonly onlineSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.chatId = CoreNavigator.getRequiredRouteNumberParam('chatId', { route });
      this.title = CoreNavigator.getRouteParam('title', { route }) ?? '';
      await this.runPolling(async () => {
        this.sessionId = await AddonModChat.loginUser(this.chatId, this.siteId);
        await this.offerUnsentText();
        await this.fetchMessages();
      });
      this.startPolling();
      void this.logView();
    } catch (error) {
      if (this.viewDestroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhileconnecting', true);
      void CoreNavigator.backFrom(route, this.destroyRef);
    } finally {
      this.loaded = true;
    }
  }

  ionViewDidEnter(): void {
    this.isEntered = true;
    this.hasStopped = false;
    if (this.sessionId) this.startPolling();
  }

  ionViewWillLeave(): void {
    this.isEntered = false;
    CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'chat' });
    this.stopPolling();
  }

  ngOnDestroy(): void {
    this.viewDestroyed = true;
    this.onlineSubscription.unsubscribe();
    this.stopPolling();
  }

  async canLeave(): Promise<boolean> {
    if (this.messages.some(({ special }) => !special))
      await CoreDomUtils.showConfirm(Translate.instant('addon.mod_chat.confirmloss'));
    return true;
  }

  // Sending

  /** @param beep Id of the user to beep; 0 for nobody. */
  async sendMessage(text: string, beep = 0): Promise<void> {
    if (!beep && !text.trim()) return;
    if (!this.isOnline) return this.form?.putBack(text); // the connection was lost just before the tap
    this.sending = true;
    this.goesToEnd = true;
    this.unheard = text;
    const { unsentText: unsent } = this;
    if (text) await unsent.set(text);
    try {
      await AddonModChat.sendMessage(this.sessionId, text, beep, this.siteId);
      if (this.unheard) this.arrived.push(text);
      this.unheard = '';
      void unsent.forget();
      void this.fetchSentMessage();
    } catch (error) {
      const isRefused = CoreUtils.isWebServiceError(error);
      // only the answer was lost: the room shows the message already
      if (text && !this.unheard && !isRefused) return void unsent.forget();
      CoreApp.closeKeyboard();
      this.form?.putBack(text);
      // the text is in the form again, so the next visit must not offer it once more
      if (!this.viewDestroyed) void unsent.forget();
      if (isRefused) this.unheard = '';
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhilesendingmessage', true);
    } finally {
      this.sending = false;
    }
  }

  async showChatUsers(): Promise<void> {
    const { sessionId, cmId } = this;
    const result = await CoreDomUtils.openSideModal<AddonModChatUsersModalResult>({
      component: AddonModChatUsersModalComponent,
      componentProps: { sessionId, cmId },
    });
    if (!result) return;
    this.users = result.users;
    if (result.talkTo && this.form) this.form.message = `To ${result.talkTo}: ${this.form.message}`;
    if (result.beepTo) await this.sendMessage('', result.beepTo);
  }

  /** What the user has just sent, until they see what has become of it. */
  private get unsentText(): CoreUnsentText {
    return new CoreUnsentText(`AddonModChat:unsent:${this.chatId}`, this.siteId);
  }

  /**
   * Puts a text back into the form that was sent when the app was ended, or the room was left, before it was known
   * whether it had arrived.
   */
  private async offerUnsentText(): Promise<void> {
    const { unsentText: unsent } = this;
    this.unheard = await unsent.get();
    if (!this.unheard) return;
    this.form?.putBack(this.unheard);
    void unsent.forget();
  }

  /** Takes the text out of the form if it turns out to have arrived, so that the user doesn't send it again. */
  private dropArrived(added: AddonModChatFormattedMessage[]): void {
    const { unheard, form, currentUserId } = this;
    const own = added.filter(({ userid }) => userid === currentUserId).map(({ message }) => message);
    const take = (text: string): boolean => {
      const index = own.findIndex((message) => hasSameWords(message, text));
      return own.splice(index, index < 0 ? 0 : 1).length > 0;
    };
    this.arrived = this.arrived.filter((text) => !take(text));
    if (!unheard || !take(unheard)) return;
    const text = unheard.replaceAll('<br>', '\n');
    // while it is being sent, the form has what the user writes next
    if (!this.sending && form?.message.startsWith(text)) form.message = form.message.slice(text.length).trimStart();
    this.unheard = '';
  }

  // New messages

  async reconnect(): Promise<void> {
    const modal = await CoreDomUtils.showModalLoading();
    try {
      await this.fetchMessagesInterval();
      this.hasStopped = false;
      this.startPolling();
    } catch {
      // the user has been told
    } finally {
      void modal.dismiss();
    }
  }

  scrollToBottom(): void {
    this.followsEnd = true;
    void this.followConversation();
  }

  /** Shows the newest message, if the user was at the end before it came. */
  async followConversation(): Promise<void> {
    if (!this.followsEnd) return;
    this.hasNewMessages = false;
    await CoreUtils.nextTicks(2); // until the rows are there
    if (!this.viewDestroyed) await this.content?.nativeElement.scrollToBottom();
  }

  /**
   * Asks once for new messages. When that fails, the user may have been away for too long: then it enters the room
   * anew.
   */
  private async fetchMessagesInterval(): Promise<void> {
    if (!this.isOnline || this.pollingRunning || this.viewDestroyed) return;
    await this.runPolling(async () => {
      try {
        await this.fetchMessages();
      } catch {
        await this.enterAgain();
      }
    });
  }

  private async enterAgain(): Promise<void> {
    try {
      this.sessionId = await AddonModChat.loginUser(this.chatId, this.siteId);
      await this.fetchMessages();
    } catch (error) {
      this.stopPolling();
      this.hasStopped = true;
      if (!this.viewDestroyed)
        void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhileretrievingmessages', true);
      throw error;
    }
  }

  /** Runs one poll at a time: two at once would both bring the same messages. */
  private async runPolling(work: () => Promise<void>): Promise<void> {
    const running = (this.pollingRunning = work().finally(() => (this.pollingRunning = undefined)));
    await running;
  }

  /**
   * Shows the message that was just sent. An answer that is still on its way may be older than the message, so this
   * asks once more after it.
   */
  private async fetchSentMessage(): Promise<void> {
    await CoreUtils.ignoreErrors(this.pollingRunning);
    await CoreUtils.ignoreErrors(this.fetchMessagesInterval());
  }

  private async fetchMessages(): Promise<void> {
    const { messages, chatnewlasttime = 0 } = await AddonModChat.getLatestMessages(
      this.sessionId,
      this.lastTime,
      this.siteId,
    );
    const added = messages.filter((message) => AddonModChatHelper.isForUser(message, this.currentUserId));
    this.lastTime = chatnewlasttime;
    if (!added.length) return;
    this.dropArrived(added);
    await AddonModChat.getMessagesUserData(added, this.courseId, this.siteId);

    this.followsEnd = this.goesToEnd || (await this.isAtEnd());
    this.goesToEnd = false;
    this.messages = AddonModChatHelper.addMessages(this.currentUserId, this.messages, added);
    this.hasNewMessages = !this.followsEnd;
    void this.followConversation();
    this.loadBeepNames(added);
  }

  private loadBeepNames(messages: AddonModChatFormattedMessage[]): void {
    messages
      .filter((message) => AddonModChatHelper.beepsSomebody(message, this.currentUserId))
      .forEach(async (message) => {
        message.beepWho = await this.getUserFullname(message.beep ?? '');
        this.messages = [...this.messages];
      });
  }

  private async getUserFullname(beep: string): Promise<string> {
    const id = parseInt(beep, 10);
    const findName = (): string | undefined => this.users.find((user) => user.id === id)?.fullname;
    if (isNaN(id)) return beep;
    if (findName()) return findName()!;
    this.users =
      (
        await CoreUtils.ignoreErrors(
          AddonModChat.getChatUsers(this.sessionId, { cmId: this.cmId, siteId: this.siteId }),
        )
      )?.users ?? this.users;
    return findName() ?? beep;
  }

  private async isAtEnd(): Promise<boolean> {
    const element = await this.content?.nativeElement.getScrollElement();
    return !element || CoreDom.scrollIsBottom(element, END_MARGIN);
  }

  private startPolling(): void {
    if (this.polling || this.hasStopped || !this.isEntered || this.viewDestroyed) return;
    this.polling = setInterval(() => {
      // this page is not told when the user goes to another tab
      if (this.content && CoreDom.isElementVisible(this.content.nativeElement))
        void CoreUtils.ignoreErrors(this.fetchMessagesInterval());
    }, ADDON_MOD_CHAT_POLL_INTERVAL);
  }

  private stopPolling(): void {
    clearInterval(this.polling);
    this.polling = undefined;
  }

  private async logView(): Promise<void> {
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_chat_get_chat_latest_messages',
      name: this.title,
      data: { chatid: this.chatId, category: 'chat' },
      url: `/mod/chat/gui_ajax/index.php?id=${this.chatId}`,
    });
  }
}
