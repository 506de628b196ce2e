/*
 * Loads the people the user knows in groups, searches among people, and opens a conversation with
 * the one who is chosen. The groups and the search results share one record, and contactTypes says
 * which of its entries are shown. Loading ends in clearSearch, which switches to the groups, while
 * performSearch switches to the results. A filled searchString means that results are shown, and a
 * refresh uses it to decide whether to search again or to reload the groups.
 */
import { Component, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { openDiscussion } from '../../classes/open-discussion';
import { ADDON_MESSAGES_MEMBER_INFO_CHANGED } from '../../constants';
import { AddonMessages } from '../../services/messages';
import type { AddonMessagesContact } from '../../types';

const SEARCH = 'search';

/** The people whom the user knows, by kind, on a site without conversations. */
@Component({
  selector: 'addon-messages-contacts',
  templateUrl: './contacts-35.html',
  styleUrl: './contacts-35.scss',
  standalone: false,
})
export class AddonMessagesContacts35Page implements OnInit, OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;

  readonly searchType = SEARCH;
  readonly noSearchTypes = ['online', 'offline', 'blocked', 'strangers'];
  /** Those that are shown. */
  contactTypes = this.noSearchTypes;
  /**
   * There is no entry for blocked at first: one comes only if getAllContacts answers with it, and
   * getListed gives an empty list until then. Search results have a key of their own, so they
   * don't overwrite the loaded groups.
   */
  contacts: Record<string, AddonMessagesContact[] | undefined> = {
    online: [],
    offline: [],
    strangers: [],
    [SEARCH]: [],
  };
  hasContacts = false;
  /** Whether there is nobody to show because the contacts could not be loaded. */
  hasFailed = false;
  loaded = false;
  loadingMessage = '';
  searchString = '';
  discussionUserId?: number;

  /**
   * Registered while the page is constructed, so ngOnDestroy has to take it off. Changes other
   * than a confirmed request don't reload the list.
   */
  private readonly memberObserver = CoreEvents.on(
    ADDON_MESSAGES_MEMBER_INFO_CHANGED,
    ({ contactRequestConfirmed }) => {
      if (contactRequestConfirmed) void this.refreshData();
    },
    CoreSites.getCurrentSiteId(),
  );

  async ngOnInit(): Promise<void> {
    // A discussionUserId that is missing or zero falls through to userId.
    const userId = CoreNavigator.getRouteNumberParam('discussionUserId') || CoreNavigator.getRouteNumberParam('userId');
    if (userId) void this.gotoDiscussion(userId);
    await this.fetchData();

    // Takes the first person of the first group that isn't empty: with nobody online, and Ann and
    // Bob offline, that is Ann. It has to wait for fetchData, which fills and sorts the groups.
    const first = Object.values(this.contacts).find((contacts) => contacts?.length)?.[0];
    if (!userId && first && CoreScreen.isTablet) void this.gotoDiscussion(first.id);
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.memberObserver.off();
  }

  /** Only people with a picture are listed: the site sends one for everybody who can be written to. */
  getListed(type: string): AddonMessagesContact[] {
    return (
      this.contacts[type]?.filter(
        ({ profileimageurl, profileimageurlsmall }) => profileimageurl || profileimageurlsmall,
      ) ?? []
    );
  }

  async refreshData(refresher?: CoreRefresher | null): Promise<void> {
    if (this.searchString) {
      await this.performSearch(this.searchString);
    } else {
      // The cache has to be invalidated before the contacts are read again. If that fails, they
      // are read all the same.
      await CoreUtils.ignoreErrors(AddonMessages.invalidateAllContactsCache());
      await this.fetchData();
    }
    await refresher?.complete();
  }

  clearSearch(): void {
    this.searchString = '';
    this.contactTypes = this.noSearchTypes;
    this.hasContacts = Object.values(this.contacts).some((contacts) => contacts?.length);
  }

  async search(query: string): Promise<void> {
    CoreApp.closeKeyboard();
    this.loaded = false;
    this.loadingMessage = Translate.instant('core.searching');
    await this.performSearch(query);
    this.loaded = true;
  }

  async gotoDiscussion(userId: number): Promise<void> {
    this.discussionUserId = userId;
    await openDiscussion('/messages/contacts-35', { userId }, this.splitView);
  }

  private async fetchData(): Promise<void> {
    this.loadingMessage = Translate.instant('core.loading');
    try {
      const contacts = await AddonMessages.getAllContacts();
      for (const [type, people] of Object.entries(contacts)) this.contacts[type] = sortUsers(people);
      // Has to follow the loop, as it works out hasContacts from the groups that were just filled.
      this.clearSearch();
      this.hasFailed = false;
    } catch (error) {
      // People from an earlier load stay on the screen when a reload fails, so only an empty page
      // counts as failed.
      this.hasFailed = !this.hasContacts;
      this.showError(error);
    }
  }

  private async performSearch(query: string): Promise<void> {
    try {
      // Nothing changes before the answer is there. If the search fails, the earlier people and
      // the earlier searchString stay, so that a refresh still repeats what is shown.
      const found = await AddonMessages.searchContacts(query);
      this.hasContacts = found.length > 0;
      this.searchString = query;
      this.contactTypes = [SEARCH];
      this.contacts[SEARCH] = sortUsers(found);
    } catch (error) {
      this.showError(error);
    }
  }

  private showError(error: unknown): void {
    void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingcontacts', true);
  }
}

/**
 * Sorts the given array itself and returns it. Without one, the result is an empty array.
 */
const sortUsers = (users: AddonMessagesContact[] = []): AddonMessagesContact[] =>
  users.sort((a, b) => a.fullname.toLowerCase().localeCompare(b.fullname.toLowerCase()));
