/*
 * Searches people and messages for one text and keeps the answers in three lists of the same
 * class: contacts, other people and messages. `search` is the way in. Without a kind it runs
 * `searchAll`, which replaces the lists and may open the first result; with a kind it runs
 * `loadMore`, which appends to that list alone. Both read the text from `query`, so it has to be
 * set before they are called. Meanwhile an event of the site keeps the blocked state of the people
 * in the lists up to date.
 */
import { Component, type OnDestroy, ViewChild } from '@angular/core';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { openDiscussion } from '../../classes/open-discussion';
import {
  ADDON_MESSAGES_LIMIT_INITIAL_USER_SEARCH,
  ADDON_MESSAGES_LIMIT_SEARCH,
  ADDON_MESSAGES_MEMBER_INFO_CHANGED,
  ADDON_MESSAGES_SEARCH_PATH,
} from '../../constants';
import { AddonMessages } from '../../services/messages';
import type { AddonMessagesFoundMessage, AddonMessagesFoundUser } from '../../types';

type Kind = 'contacts' | 'noncontacts' | 'messages';
/** People have an `id`, messages a `userid`. */
type Result = (Partial<AddonMessagesFoundUser> & Partial<AddonMessagesFoundMessage>) & { fullname: string };

/** What was found of one kind. */
export class AddonMessagesSearchResults {
  results: Result[] = [];
  canLoadMore = false;
  loadingMore = false;
  loadMoreError = false;

  /** @param titleString Key of the heading. */
  constructor(
    readonly type: Kind,
    readonly titleString: string,
  ) {}

  /**
   * Appends and never replaces, so a new search has to empty `results` first. The length
   * afterwards is the offset of the next call: 20 held and 10 added make it go on from 30.
   */
  add(results: Result[], canLoadMore: boolean): void {
    this.results = [...this.results, ...results];
    this.canLoadMore = canLoadMore;
    this.loadMoreError = false;
  }
}

/** Finds people and messages. */
@Component({
  selector: 'page-addon-messages-search',
  templateUrl: './search.html',
  styleUrl: './search.scss',
  standalone: false,
})
export class AddonMessagesSearchPage implements OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;

  readonly contacts = new AddonMessagesSearchResults('contacts', 'addon.messages.contacts');
  readonly nonContacts = new AddonMessagesSearchResults('noncontacts', 'addon.messages.noncontacts');
  readonly messages = new AddonMessagesSearchResults('messages', 'addon.messages.messages');
  /**
   * The order counts: `searchAll` opens the first result of the first list here that isn't empty.
   */
  readonly kinds = [this.contacts, this.nonContacts, this.messages];
  readonly you = Translate.instant('addon.messages.you');
  query = '';
  disableSearch = false;
  displaySearching = false;
  displayResults = false;
  selectedResult?: Result;

  /**
   * Listens from the creation of the page, for the site that is current then, until `ngOnDestroy`
   * turns it off.
   */
  private readonly memberObserver = CoreEvents.on(
    ADDON_MESSAGES_MEMBER_INFO_CHANGED,
    ({ userId, userBlocked, userUnblocked }) => {
      // Without this, an event about something else would give `!!userBlocked` as false and show a
      // blocked person as not blocked.
      if (!userBlocked && !userUnblocked) return;
      for (const result of this.kinds.flatMap(({ results }) => results)) {
        // `userid` goes first because the person behind a message is there. The loop goes on after
        // a match, as one person can have several results.
        if ((result.userid ?? result.id) === userId) result.isblocked = !!userBlocked;
      }
    },
    CoreSites.getCurrentSiteId(),
  );

  get hasResults(): boolean {
    return this.kinds.some(({ results }) => results.length > 0);
  }

  ngOnDestroy(): void {
    this.memberObserver.off();
  }

  /**
   * Searches for everything.
   *
   * @param kind Asks for more of this kind only.
   */
  async search(query: string, kind?: AddonMessagesSearchResults, done?: () => void): Promise<void> {
    CoreApp.closeKeyboard();
    this.query = query;
    this.disableSearch = true;
    this.displaySearching = !kind;
    if (kind) kind.loadingMore = true;
    try {
      await (kind ? this.loadMore(kind) : this.searchAll());
    } catch (error) {
      // A first search has no kind, so a failure of it doesn't set this. The next successful `add`
      // clears it.
      if (kind === this.messages) kind.loadMoreError = true;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingusers', true);
    }
    // The error was caught above, so this and `done` are reached after a failure too.
    if (kind) kind.loadingMore = false;
    this.disableSearch = this.displaySearching = false;
    done?.();
  }

  clearSearch(): void {
    this.query = '';
    // The lists keep what they hold until the next `searchAll` replaces it.
    this.displayResults = false;
    const pathToList = CoreNavigator.getRelativePathToParent(ADDON_MESSAGES_SEARCH_PATH);
    if (pathToList) void CoreNavigator.navigate(pathToList); // closes the conversation that was opened from the results
  }

  /** @param onInit Whether the page selects the result by itself, without a tap. */
  async openConversation(result: Result, onInit = false): Promise<void> {
    if (onInit && CoreScreen.isMobile) return;
    this.selectedResult = result;
    await openDiscussion(
      ADDON_MESSAGES_SEARCH_PATH,
      { conversationId: result.conversationid, userId: result.userid ?? result.id },
      this.splitView,
    );
  }

  private async searchAll(): Promise<void> {
    const { query } = this;
    // Both calls run at once and both must succeed. If one fails, the lines below aren't reached
    // and the earlier results stay.
    const [users, found] = await Promise.all([
      AddonMessages.searchUsers(query, 0, ADDON_MESSAGES_LIMIT_INITIAL_USER_SEARCH),
      AddonMessages.searchMessages(query, undefined, 0),
    ]);
    for (const kind of this.kinds) kind.results = [];
    this.contacts.add(users.contacts, users.canLoadMoreContacts);
    this.nonContacts.add(users.nonContacts, users.canLoadMoreNonContacts);
    this.messages.add(found.messages, found.canLoadMore);
    this.displayResults = true;

    // With no contacts and two other people found, this is the first of those two.
    const first = this.kinds.find(({ results }) => results.length)?.results[0];
    if (first) void this.openConversation(first, true);
  }

  private async loadMore(kind: AddonMessagesSearchResults): Promise<void> {
    const { query } = this;
    // What is held already is the offset: with 25 results, the next call starts at 25.
    const from = kind.results.length;
    if (kind === this.messages) {
      const { messages, canLoadMore } = await AddonMessages.searchMessages(query, undefined, from);
      return kind.add(messages, canLoadMore);
    }
    const users = await AddonMessages.searchUsers(query, from, ADDON_MESSAGES_LIMIT_SEARCH);
    // The answer has both kinds of people, but the offset fits only the list that asked, so the
    // other half is left out.
    if (kind === this.contacts) kind.add(users.contacts, users.canLoadMoreContacts);
    else kind.add(users.nonContacts, users.canLoadMoreNonContacts);
  }
}
