/*
 * Shows conversations in sections and decides which one opens first, from the ids in the route or
 * from the numbers of conversations and unread ones. Two paths fill the open section: a fetch from
 * the site, and a stored copy that steps in when the site is slow or out of reach. Both end in
 * showPage, and they share two flags, isDecided for the choice of the section and loaded for
 * having something to show, by which the stored copy gives way to the fetch. Events then update
 * single rows, or start a new fetch when a row cannot simply be changed. Inner methods pass errors
 * on, and the outer ones show them.
 */
import { Component, ElementRef, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { type CoreEventData, CoreEvents } from '@/core/singletons/events';
import { AddonMessagesConversationOption, getConversationOption } from '../../classes/conversation-option';
import { openDiscussion } from '../../classes/open-discussion';
import {
  ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
  ADDON_MESSAGES_CONTACTS_PATH,
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
  ADDON_MESSAGES_NEW_MESSAGE,
  ADDON_MESSAGES_OPEN_CONVERSATION,
  ADDON_MESSAGES_PAGE_NAME,
  ADDON_MESSAGES_PATIENCE,
  ADDON_MESSAGES_READ_CHANGED,
  ADDON_MESSAGES_SEARCH_PATH,
  ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
  ADDON_MESSAGES_UPDATE_CONVERSATION_LIST,
  AddonMessagesConversationType,
} from '../../constants';
import { AddonMessages } from '../../services/messages';
import { AddonMessagesOffline } from '../../services/messages-offline';
import type {
  AddonMessagesConversation,
  AddonMessagesConversationCounts,
  AddonMessagesOfflineMessage,
} from '../../types';

/** The user's conversations in three sections, of which one is open. */
@Component({
  selector: 'page-addon-messages-group-conversations',
  templateUrl: './group-conversations.html',
  styleUrl: './group-conversations.scss',
  standalone: false,
})
export class AddonMessagesGroupConversationsPage implements OnInit, OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;
  @ViewChild('sections') private sections?: ElementRef<HTMLElement>;

  readonly favourites = new AddonMessagesConversationOption(
    'favourites',
    'core.favourites',
    'addon.messages.nofavourites',
  );
  readonly group = new AddonMessagesConversationOption(
    'group',
    'addon.messages.groupconversations',
    'addon.messages.nogroupconversations',
    AddonMessagesConversationType.GROUP,
  );
  readonly individual = new AddonMessagesConversationOption(
    'individual',
    'addon.messages.individualconversations',
    'addon.messages.noindividualconversations',
    AddonMessagesConversationType.INDIVIDUAL,
  );
  /**
   * The order matters: where a conversation is looked for in all sections, the first that has it
   * wins, and showStored tries them in this order.
   */
  readonly options = [this.favourites, this.group, this.individual];
  readonly groupType = AddonMessagesConversationType.GROUP;
  /**
   * True as soon as stored or fetched rows can be shown, and also after a failed fetch. While it
   * is false, neither a resume nor a new count starts another load.
   */
  loaded = false;
  contactRequestsCount = 0;
  /**
   * Set together with the user id by select. Either may be undefined, as a conversation can be
   * opened by the person alone.
   */
  selectedConversationId?: number;
  selectedUserId?: number;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /** Whether it was decided which section opens first. */
  private isDecided = false;

  private readonly subscriptions = [
    inject(ActivatedRoute).queryParams.subscribe((params) => {
      const conversationId = CoreNavigator.getRouteNumberParam('conversationId', { params });
      const userId = CoreNavigator.getRouteNumberParam('userId', { params });
      // An address without ids keeps the old selection, and isSelected finds out from the split
      // view that nothing is open.
      if (conversationId || userId) this.select(conversationId, userId);
    }),
    CorePlatform.resume.subscribe(() => this.loaded && void this.reload()),
    CorePushNotificationsDelegate.on('receive').subscribe(({ notif, site }) => {
      // the number in the main menu is updated elsewhere
      if (CoreUtils.isFalseOrZero(notif) && site === this.siteId) void this.refreshData(undefined, false);
    }),
  ];

  private readonly observers = [
    CoreEvents.on(ADDON_MESSAGES_NEW_MESSAGE, (event) => this.newMessage(event), this.siteId),
    CoreEvents.on(
      ADDON_MESSAGES_READ_CHANGED,
      ({ conversationId }) => this.conversationRead(conversationId),
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_OPEN_CONVERSATION,
      ({ conversationId, userId }) => {
        if (conversationId || userId) void this.gotoConversation(conversationId, userId);
      },
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_UPDATE_CONVERSATION_LIST,
      ({ conversationId, action, value }) => {
        // Other actions may change which section a conversation belongs to, so the list is
        // fetched. Muting changes just a flag of the row.
        if (action !== 'mute') return void this.refreshData();
        const conversation = this.getExpandedOption()?.find(conversationId);
        if (conversation) conversation.ismuted = !!value;
      },
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
      ({ favourites, individual, group, self }) => {
        this.favourites.unread = favourites;
        // Conversations with oneself are listed among the individual ones, so 2 and 1 give 3 here.
        // setCounts adds them in the same way.
        this.individual.unread = individual + self;
        this.group.unread = group;
        // somebody has written, or the user has read on another device, and there may be no push that tells of it
        const { conversations = [], unread = 0 } = this.getExpandedOption() ?? {};
        // Compares conversations, not messages: 3 unread according to the site but only 2 rows
        // with unread messages means that the list is old.
        const isOutdated = unread !== conversations.filter(({ unreadcount }) => unreadcount).length;
        // The counts are not refreshed along with it, as that could bring this same event again.
        if (this.loaded && isOutdated) void this.refreshData(undefined, false);
      },
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
      ({ count }) => (this.contactRequestsCount = count),
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_MEMBER_INFO_CHANGED,
      ({ userId, userBlocked, userUnblocked }) => {
        const conversation = this.getExpandedOption()?.find(undefined, userId);
        // An event about something else has neither flag, and must not unblock anybody.
        if (conversation && (userBlocked || userUnblocked)) conversation.isblocked = !!userBlocked;
      },
      this.siteId,
    ),
  ];

  async ngOnInit(): Promise<void> {
    // Made before the first wait, but used only when the list is there and a first conversation
    // may have been opened.
    const deepLinkManager = new CoreMainMenuDeepLinkManager();
    const conversationId = CoreNavigator.getRouteNumberParam('conversationId');
    const userId = CoreNavigator.getRouteNumberParam('userId');
    // a conversation is already open beside this page
    if (conversationId || userId) this.select(conversationId, userId);
    // Not awaited with a connection, so that the stored section and the site can race. Its errors
    // are dropped, as fetchData reports its own.
    const stored = CoreUtils.ignoreErrors(this.showStored());
    // Without a connection, the stored section must be chosen first. Otherwise fetchData would
    // decide by the numbers alone, and might open a section that the device does not have.
    if (!CoreNetwork.isOnline()) await stored;
    await this.fetchData();

    const first = this.getExpandedOption()?.conversations[0];
    // Only where list and conversation fit side by side, and only if none was asked for, also not
    // by a person's id.
    if (CoreScreen.isTablet && !this.selectedConversationId && !this.selectedUserId && first)
      void this.gotoConversation(first.id, first.userid);
    deepLinkManager.treatLink();
  }

  ngOnDestroy(): void {
    // The handlers are active from the creation of the page, and would go on fetching for a page
    // that is gone.
    this.observers.forEach((observer) => observer.off());
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
  }

  getExpandedOption(): AddonMessagesConversationOption | undefined {
    // Undefined when the user has closed the open section, so callers have to cope with none.
    return this.options.find(({ expanded }) => expanded);
  }

  isSelected({ id, userid }: AddonMessagesConversation): boolean {
    // the user may have closed it, for example by tapping the tab of the messages
    if (!this.splitView?.outletActivated) return false;
    // An id that is not set must not match a selection that is not set. Without the first checks,
    // rows without an id would all be marked when only a user is selected.
    return (!!id && id === this.selectedConversationId) || (!!userid && userid === this.selectedUserId);
  }

  /**
   * The other person, for their picture. People to whom the user has only written offline have no record of the site,
   * so one is made here.
   */
  getOtherUser({ otherUser, userid, name, imageurl }: AddonMessagesConversation): object {
    return otherUser ?? { id: userid, fullname: name, profileimageurl: imageurl };
  }

  getSender({ sentfromcurrentuser, type, members: [member] }: AddonMessagesConversation): string {
    if (sentfromcurrentuser) return Translate.instant('addon.messages.you');
    // The first member is taken as the sender of the last message, and newMessage keeps it so.
    // Outside groups there is no prefix.
    return type === this.groupType && member ? `${member.fullname}:` : '';
  }

  async toggle(option: AddonMessagesConversationOption): Promise<void> {
    if (option.expanded) {
      // Closing loads nothing and leaves the choice decided, so a later refresh does not open a
      // section again.
      option.expanded = false;
      return;
    }
    try {
      // The numbers are fetched too, as they may be old by the time a section is opened.
      await this.expandOption(option, true);
    } catch (error) {
      this.showError(error);
    }
  }

  async loadMoreConversations(option: AddonMessagesConversationOption, done: () => void): Promise<void> {
    try {
      // With offset 0 nothing was loaded yet, for example after a failed first attempt. The list
      // is then loaded from the start instead of being continued.
      await this.fetchDataForOption(option, option.offset > 0);
    } catch (error) {
      option.loadMoreError = true;
      this.showError(error);
    }
    // Called after a failure as well, or whoever asked for more would wait for ever.
    done();
  }

  async refreshData(refresher?: HTMLIonRefresherElement | null, refreshUnreadCounts = true): Promise<void> {
    // If this fails, the conversations are still fetched.
    await CoreUtils.ignoreErrors(AddonMessages.invalidateContactRequestsCountCache(this.siteId));
    await this.fetchData(refreshUnreadCounts);
    await refresher?.complete();
  }

  async gotoConversation(conversationId?: number, userId?: number): Promise<void> {
    // Selected before the navigation, so the row can be marked as soon as the conversation is
    // open.
    this.select(conversationId, userId);
    await openDiscussion('/messages/group-conversations', { conversationId, userId }, this.splitView);
  }

  gotoContacts(): void {
    void CoreNavigator.navigateToSitePath(ADDON_MESSAGES_CONTACTS_PATH);
  }

  gotoSearch(): void {
    void CoreNavigator.navigateToSitePath(ADDON_MESSAGES_SEARCH_PATH);
  }

  gotoSettings(): void {
    void CoreNavigator.navigateToSitePath(`${ADDON_MESSAGES_PAGE_NAME}/message-settings`);
  }

  private select(conversationId?: number, userId?: number): void {
    // Both are overwritten, even with undefined, or an old user id could mark a second row.
    this.selectedConversationId = conversationId;
    this.selectedUserId = userId;
  }

  private async reload(): Promise<void> {
    this.loaded = false;
    // Whichever ends first lets the list appear. A slow refresh is not cancelled, and replaces the
    // rows when it is done.
    await Promise.race([this.refreshData(), CoreUtils.wait(ADDON_MESSAGES_PATIENCE)]);
    // on a bad line, the old list is shown again after a few seconds
    this.loaded = true;
  }

  /**
   * On a bad line, the user sees a section as it was the last time, until the site answers. Without a line, he sees one
   * that the device has.
   */
  private async showStored(): Promise<void> {
    // With a connection, the site gets a head start, and if it answers in that time the stored
    // copy is not needed.
    if (CoreNetwork.isOnline()) await CoreUtils.wait(ADDON_MESSAGES_PATIENCE);
    if (this.loaded) return;
    const { siteId } = this;
    const counts = await AddonMessages.getConversationCounts(siteId, true);
    // These numbers serve to choose a section. Once that is decided, they no longer replace the
    // ones in use.
    if (!this.isDecided) this.setCounts(counts);
    const waiting = await AddonMessagesOffline.getAllMessages(siteId);
    const expanded = this.getExpandedOption();
    // If a section is open, only that one will do. Otherwise the best guess comes first, then the
    // others; it occurs twice in this list, which only means that an empty one is read again.
    for (const option of expanded ? [expanded] : [this.getFirstOption(), ...this.options]) {
      const page = await CoreUtils.ignoreErrors(
        AddonMessages.getConversations(option.type, option.favourites, 0, siteId, undefined, false, false, true),
      );
      // While the device was read, the site may have answered or the user may have opened another
      // section. The stored rows must not replace either.
      if (this.loaded || (this.isDecided && !option.expanded)) return;
      // the section was never loaded, or was empty the last time, which may have changed
      if (!page?.conversations.length) continue;
      // Set together with no wait in between, so that a fetch running at the same time finds the
      // section decided and loads this one.
      option.expanded = this.isDecided = this.loaded = true;
      return this.showPage(option, page, waiting);
    }
  }

  private async fetchData(refreshUnreadCounts = true): Promise<void> {
    try {
      // All three are allowed to finish, as the list can be loaded without the numbers. Of several
      // failures only the first is kept.
      const [failure] = (
        await Promise.allSettled([
          this.fetchConversationCounts(),
          AddonMessages.getContactRequestsCount(this.siteId),
          refreshUnreadCounts && AddonMessages.refreshUnreadConversationCounts(this.siteId),
        ])
      ).filter((result) => result.status === 'rejected');
      // The selected conversation only matters while nothing is decided. If it is found in the
      // groups, these open; if it is in no section, openSelected returns false and the usual
      // choice follows.
      if (this.isDecided || !(this.selectedConversationId || this.selectedUserId) || !(await this.openSelected()))
        await this.fetchDataForExpandedOption();
      // thrown only now, as the conversations may have been loaded in spite of the failure
      if (failure) throw failure.reason;
    } catch (error) {
      this.showError(error);
    }
    // Also after an error, so that the page does not stay in its loading state.
    this.loaded = true;
  }

  /** Opens the section of the conversation that the page was opened with, if it is in one of them. */
  private async openSelected(): Promise<boolean> {
    // Loads the beginning of every section, so a conversation further down is not found and the
    // usual choice is made.
    await Promise.all(this.options.map((option) => this.fetchDataForOption(option)));
    const selected = this.options.find((option) => option.find(this.selectedConversationId, this.selectedUserId));
    // Fetches the section a second time, as opening always loads it.
    if (selected) await this.expandOption(selected);
    return !!selected;
  }

  private async fetchDataForExpandedOption(): Promise<void> {
    // Happens once. Later fetches take the section that is open, and do nothing if the user has
    // closed it.
    if (!this.isDecided) this.getFirstOption().expanded = this.isDecided = true;
    const option = this.getExpandedOption();
    if (!option) return;
    try {
      await this.fetchDataForOption(option);
    } catch (error) {
      // Rows from an earlier load stay usable, so the section is only marked as failed if it has
      // none. The error goes on to fetchData, which shows it.
      option.loadMoreError ||= !option.conversations.length;
      throw error;
    }
  }

  /** The section that opens first, as far as the numbers are known. */
  private getFirstOption(): AddonMessagesConversationOption {
    const { favourites, group, individual } = this;
    // Favourites win only if nobody else waits for an answer. With 2 favourites and nothing unread
    // they open; with 1 unread group the groups do; with anything unread among the individual
    // ones, or neither favourites nor groups, those open.
    if (favourites.count && !group.unread && !individual.unread) return favourites;
    return group.count && !individual.unread ? group : individual;
  }

  private async fetchDataForOption(
    option: AddonMessagesConversationOption,
    loadingMore = false,
    getCounts = false,
  ): Promise<void> {
    const { siteId } = this;
    const { type, favourites } = option;
    const offset = loadingMore ? option.offset : 0;
    const getConversations = async () => {
      // Has to come before the requests, or they could be answered with the old list.
      await AddonMessages.invalidateConversations(siteId);
      const page = await AddonMessages.getConversations(type, favourites, offset, siteId);
      // a list that is loaded again stays as long as it was, or who reads further down would lose his place
      while (!loadingMore && page.canLoadMore && page.conversations.length < option.offset) {
        // If 60 rows were loaded and each answer held 25, this would ask from 25 and from 50, and
        // stop at 75. It also stops when the site has no more.
        const next = await AddonMessages.getConversations(type, favourites, page.conversations.length, siteId);
        page.conversations.push(...next.conversations);
        page.canLoadMore = next.canLoadMore;
      }
      return page;
    };
    // Offline messages are merged when a list is loaded from its start, so they are left out when
    // it is continued.
    const [page, waiting] = await Promise.all([
      getConversations(),
      loadingMore ? [] : AddonMessagesOffline.getAllMessages(siteId),
      getCounts && this.fetchConversationCounts(),
      getCounts && AddonMessages.refreshUnreadConversationCounts(siteId),
    ]);
    await this.showPage(option, page, waiting, loadingMore);
  }

  private async showPage(
    option: AddonMessagesConversationOption,
    { conversations, canLoadMore }: { conversations: AddonMessagesConversation[]; canLoadMore: boolean },
    waiting: AddonMessagesOfflineMessage[],
    isNext = false,
  ): Promise<void> {
    // The page has to be set first, as the offline messages are then merged into its rows.
    option.setPage(conversations, canLoadMore, isNext);
    if (!waiting.length) return;
    await option.loadOfflineMessages(waiting);
    // A message that waits to be sent can make an old conversation the latest. Without any, the
    // order of the site is kept.
    AddonMessages.sortConversations(option.conversations);
  }

  private async fetchConversationCounts(): Promise<void> {
    // Invalidated first, so that the site is asked again.
    await AddonMessages.invalidateConversationCounts(this.siteId);
    this.setCounts(await AddonMessages.getConversationCounts(this.siteId));
  }

  private setCounts({ favourites, group, individual, self }: AddonMessagesConversationCounts): void {
    this.favourites.count = favourites;
    this.group.count = group;
    this.individual.count = individual + self;
  }

  private async expandOption(option: AddonMessagesConversationOption, getCounts = false): Promise<void> {
    for (const other of this.options) other.expanded = other === option;
    // Set before the wait, so that showStored, if it is still running, does not open another
    // section.
    this.isDecided = option.loading = true;
    try {
      await this.fetchDataForOption(option, false, getCounts);
    } catch (error) {
      // Closed again, so the next tap tries once more instead of closing an empty section.
      option.expanded = false;
      throw error;
    } finally {
      option.loading = false;
    }
  }

  /** Updates the row of a conversation when the page of the conversation tells of a new last message. */
  private newMessage({
    conversationId,
    userId,
    message,
    timecreated,
    userFrom,
    isfavourite,
    type,
  }: CoreEventData<typeof ADDON_MESSAGES_NEW_MESSAGE>): void {
    const option = this.getExpandedOption();
    // Only the open section is kept up to date here. With none open there is no name to match, and
    // the event is ignored.
    if (option?.name !== getConversationOption({ isfavourite, type })) return;

    const conversation = option.find(conversationId, userId);
    const { lastmessage, lastmessagedate = 0 } = conversation ?? {};
    // The event has milliseconds and the rows have seconds: 1500000 becomes 1500.
    const date = timecreated / 1000;
    // The conversation is new or not among the loaded rows, so there is nothing to update in
    // place.
    if (!conversation) return void this.reload();
    if (message === undefined) {
      // No message is left in the conversation. Its row stays, in the same place, but without
      // text, date and sender.
      Object.assign(conversation, {
        lastmessage: undefined,
        lastmessagedate: undefined,
        sentfromcurrentuser: undefined,
      });
      return;
    }
    // The same message may be announced again, and must neither sort nor scroll the list.
    if (message === lastmessage && date === lastmessagedate) return;

    conversation.lastmessage = message;
    conversation.lastmessagedate = date;
    if (userFrom) {
      conversation.sentfromcurrentuser = userFrom.id === this.currentUserId;
      // getSender reads the name from the first member, so the new sender goes there.
      if (type === this.groupType) conversation.members[0] = { ...conversation.members[0], ...userFrom };
    }
    AddonMessages.sortConversations(option.conversations);
    // Scrolls up only for a newer message. If the last one was deleted and the one before it takes
    // its place, say 1500 after 1600, the user keeps his place.
    if (date > lastmessagedate)
      void CoreDom.closest<HTMLIonContentElement>(this.sections?.nativeElement, 'ion-content')?.scrollToTop();
  }

  private conversationRead(conversationId?: number): void {
    // Looks in all sections, as one that is closed now may still hold rows from before. Without an
    // id nothing is looked up.
    const conversation =
      conversationId && this.options.map((option) => option.find(conversationId)).find((found) => found);
    if (!conversation) return;
    conversation.unreadcount = 0;
    // The stored lists still have the old number, and would bring the badge back.
    void CoreUtils.ignoreErrors(AddonMessages.invalidateConversations(this.siteId));
  }

  private showError(error: unknown): void {
    void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingdiscussions', true);
  }
}
