/*
 * Shows two lists of people in tabs, confirmed contacts and requests, and opens a conversation
 * with the one who is selected. Each tab has a list object that knows how to invalidate and read
 * its people, and selected decides which of them a refresh or a request for more goes to. Events
 * keep the lists and the badge up to date while the page exists. Both a tap and the automatic
 * choice on a tablet end in selectUser, which decides whether to open anything.
 */
import { Component, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { openDiscussion } from '../../classes/open-discussion';
import { AddonMessagesPeopleList } from '../../classes/people-list';
import {
  ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
  ADDON_MESSAGES_CONTACTS_PATH,
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
  ADDON_MESSAGES_SEARCH_PATH,
} from '../../constants';
import { AddonMessages } from '../../services/messages';

/**
 * These are also the names of the two list fields, as the page finds the list of a tab with
 * this[tab].
 */
type Tab = 'confirmed' | 'requests';

/** The user's contacts, and those who want to become one. */
@Component({ selector: 'page-addon-messages-contacts', templateUrl: './contacts.html', standalone: false })
export class AddonMessagesContactsPage implements OnInit, OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;
  @ViewChild(CoreTabsComponent) private tabs?: CoreTabsComponent;

  /**
   * The list needs its people under the same name for both tabs, so each reader renames what its
   * call returns.
   */
  readonly confirmed = new AddonMessagesPeopleList(
    () => AddonMessages.invalidateUserContacts(),
    async (from, onlyCache) => {
      const { contacts: people, canLoadMore } = await AddonMessages.getUserContacts(
        from,
        undefined,
        undefined,
        onlyCache,
      );
      return { people, canLoadMore };
    },
  );
  readonly requests = new AddonMessagesPeopleList(
    () => AddonMessages.invalidateContactRequestsCache(),
    async (from, onlyCache) => {
      const { requests: people, canLoadMore } = await AddonMessages.getContactRequests(
        from,
        undefined,
        undefined,
        onlyCache,
      );
      return { people, canLoadMore };
    },
  );
  selected: Tab = 'confirmed';
  requestsBadge = '';
  /** Whose conversation is open. */
  selectedUserId = CoreNavigator.getRouteNumberParam('userId');

  private readonly siteId = CoreSites.getCurrentSiteId();
  /**
   * The badge is empty for a count of 0, and '3' for 3.
   */
  private readonly observers = [
    CoreEvents.on(
      ADDON_MESSAGES_CONTACT_REQUESTS_COUNT,
      ({ count }) => (this.requestsBadge = count > 0 ? String(count) : ''),
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_MEMBER_INFO_CHANGED,
      (event) => {
        const { userId, userBlocked, userUnblocked, contactRemoved, contactRequestConfirmed, contactRequestDeclined } =
          event;
        const contact = this.confirmed.find(userId);
        // Changes the contact in the list itself, so nothing has to be loaded. After an unblock,
        // userBlocked is not set and the result is false.
        if (contact && (userBlocked || userUnblocked)) contact.isblocked = !!userBlocked;
        if (contactRemoved) this.confirmed.remove(userId);
        // The new contact has to be read from the site, while the request that was answered can
        // simply be taken out of its list.
        if (contactRequestConfirmed) void this.confirmed.fetchData(true);
        if (contactRequestConfirmed || contactRequestDeclined) this.requests.remove(userId);
      },
      this.siteId,
    ),
  ];

  async ngOnInit(): Promise<void> {
    // only asks for the number, which arrives with an event
    void CoreUtils.ignoreErrors(AddonMessages.getContactRequestsCount(this.siteId));
    await this.selectTab(this.selected);
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  /**
   * Ionic tells only the page that it is entered or left, so the page passes this on to the tabs
   * inside it.
   */
  ionViewDidEnter(): void {
    this.tabs?.ionViewDidEnter();
  }

  ionViewDidLeave(): void {
    this.tabs?.ionViewDidLeave();
  }

  async selectTab(tab: Tab): Promise<void> {
    this.selected = tab;
    const list = this[tab];
    const isFirst = tab === 'confirmed';
    // An open conversation keeps the first tab from selecting somebody. The requests tab doesn't
    // look at it: on a tablet with user 5 open and requests from 7 and 9, changing to that tab
    // opens 7.
    const isOpen = isFirst && !!this.selectedUserId;
    if ((await list.initialise()) && list.people.length && CoreScreen.isTablet && !isOpen)
      void this.selectUser(list.people[0].id, true);
  }

  async refreshData(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    // Not waited for, so a slow or failing count doesn't hold up the list.
    if (this.selected === 'requests') void CoreUtils.ignoreErrors(AddonMessages.refreshContactRequestsCount());
    await this[this.selected].fetchData(true);
    await refresher?.complete();
  }

  async loadMore(done?: () => void): Promise<void> {
    // Without the argument that refreshData passes, the list isn't asked to start afresh. The
    // caller hears through done that the loading is over.
    await this[this.selected].fetchData();
    done?.();
  }

  gotoSearch(): void {
    void CoreNavigator.navigateToSitePath(ADDON_MESSAGES_SEARCH_PATH);
  }

  /**
   * @param onInit Whether the page selects the user by itself, without a tap. Phones don't open the conversation then.
   */
  async selectUser(userId: number, onInit = false): Promise<void> {
    // On a tablet, a user who is selected already is not opened again. On a phone, a second tap on
    // the same person does open the conversation again, and only the automatic choice is left out.
    if (CoreScreen.isTablet ? userId === this.selectedUserId : onInit) return;
    this.selectedUserId = userId;
    await openDiscussion(ADDON_MESSAGES_CONTACTS_PATH, { userId }, this.splitView);
  }
}
