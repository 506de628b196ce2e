/*
 * Lists the people with whom messages were exchanged, opens a discussion with one of them, and
 * searches in the messages. The first load, a pull to refresh, a resumed app and a push all end in
 * one fetch, which replaces the whole list. Between fetches, events change single rows in place,
 * and a row is found by the user id in its message. The site id is taken once when the page is
 * created and goes along with the service calls and event observers, so they stay with that site.
 */
import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { openDiscussion } from '../../classes/open-discussion';
import { ADDON_MESSAGES_NEW_MESSAGE, ADDON_MESSAGES_PAGE_NAME, ADDON_MESSAGES_READ_CHANGED } from '../../constants';
import { AddonMessages } from '../../services/messages';
import type { AddonMessagesDiscussion, AddonMessagesFoundMessage } from '../../types';

/** The people with whom the user has exchanged messages, on a site without conversations. */
@Component({
  selector: 'page-addon-messages-discussions',
  templateUrl: './discussions-35.html',
  styleUrl: './discussions-35.scss',
  standalone: false,
})
export class AddonMessagesDiscussions35Page implements OnInit, OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;

  /** The newest first. */
  discussions: AddonMessagesDiscussion[] = [];
  /** Whether there are none because they could not be loaded. */
  hasFailed = false;
  /**
   * False until the first fetch ends, and again during a reload or a search. A resume in that time
   * starts no second reload.
   */
  loaded = false;
  loadingMessage = '';
  search: { showResults: boolean; results: AddonMessagesFoundMessage[] } = { showResults: false, results: [] };
  /** Whose messages are open. */
  discussionUserId = CoreNavigator.getRouteNumberParam('userId');

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly subscriptions = [
    inject(ActivatedRoute).queryParams.subscribe(
      (params) =>
        (this.discussionUserId = CoreNavigator.getRouteNumberParam('userId', { params }) ?? this.discussionUserId),
    ),
    CorePlatform.resume.subscribe(() => this.loaded && void this.reload()),
    CorePushNotificationsDelegate.on('receive').subscribe(({ notif, site }) => {
      // The rows stay visible meanwhile, as this skips reload, and the unread counts are not
      // invalidated.
      if (CoreUtils.isFalseOrZero(notif) && site === this.siteId) void this.refreshData(undefined, false);
    }),
  ];
  private readonly observers = [
    CoreEvents.on(
      ADDON_MESSAGES_NEW_MESSAGE,
      ({ userId, message = '', timecreated }) => {
        if (!userId) return;
        const discussion = this.find(userId);
        // A known row is changed where it stands and moves only when the next fetch sorts the
        // list. For somebody who is not in the list yet, there is no row to change, so all is
        // loaded again.
        if (discussion?.message) Object.assign(discussion.message, { message, timecreated });
        else void this.reload();
      },
      this.siteId,
    ),
    CoreEvents.on(
      ADDON_MESSAGES_READ_CHANGED,
      ({ userId }) => {
        const discussion = userId && this.find(userId);
        if (discussion) discussion.unread = false;
      },
      this.siteId,
    ),
  ];

  async ngOnInit(): Promise<void> {
    const deepLinkManager = new CoreMainMenuDeepLinkManager();
    await this.fetchData();
    const [first] = this.discussions;
    // fetchData handles its own errors, so this is reached after a failure too. The list may then
    // be empty, hence the check of the first entry.
    if (CoreScreen.isTablet && !this.discussionUserId && first?.message) void this.gotoDiscussion(first.message.user);
    deepLinkManager.treatLink();
  }

  ngOnDestroy(): void {
    // Observers and subscriptions start as soon as the object is created, before ngOnInit. Without
    // this, a page that is gone would go on loading at each resume or push.
    this.observers.forEach((observer) => observer.off());
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
  }

  async refreshData(refresher?: CoreRefresher | null, refreshUnreadCounts = true): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      AddonMessages.invalidateDiscussionsCache(this.siteId),
      refreshUnreadCounts && AddonMessages.invalidateUnreadConversationCounts(this.siteId),
    ]);
    // This does not throw when loading fails, so the refresher is completed in that case too.
    await this.fetchData();
    await refresher?.complete();
  }

  async searchMessage(query: string): Promise<void> {
    CoreApp.closeKeyboard();
    this.loaded = false;
    this.loadingMessage = Translate.instant('core.searching');
    try {
      const { messages } = await AddonMessages.searchMessages(query, undefined, undefined, undefined, this.siteId);
      // Replaced only on success. After an error, the results of the search before it are still
      // there.
      this.search = { showResults: true, results: messages };
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingmessages', true);
    }
    this.loaded = true;
  }

  async clearSearch(): Promise<void> {
    this.loaded = false;
    this.search.showResults = false;
    await this.fetchData();
  }

  async gotoDiscussion(userId: number): Promise<void> {
    this.discussionUserId = userId;
    await openDiscussion('/messages/index', { userId }, this.splitView);
  }

  gotoContacts(): void {
    const { discussionUserId } = this;
    // The id is only passed on where a discussion can be open beside the list.
    const params = CoreScreen.isTablet && discussionUserId ? { discussionUserId } : undefined;
    void CoreNavigator.navigateToSitePath(`${ADDON_MESSAGES_PAGE_NAME}/contacts-35`, { params });
  }

  private find(userId: number): AddonMessagesDiscussion | undefined {
    // An entry without a message has no user id to compare, so it is never found here.
    return this.discussions.find(({ message }) => message?.user === userId);
  }

  private async reload(): Promise<void> {
    this.loaded = false;
    await this.refreshData();
  }

  private async fetchData(): Promise<void> {
    this.loadingMessage = Translate.instant('core.loading');
    try {
      const [discussions] = await Promise.all([
        // only asks for the counts, which arrive with an event
        AddonMessages.getDiscussions(this.siteId),
        AddonMessages.getUnreadConversationCounts(this.siteId),
      ]);
      // The answer is an object, so its values are taken first. Entries without a message count as
      // time 0 and go last: 100, none and 300 become 300, 100, none.
      this.discussions = Object.values(discussions).sort(
        (a, b) => (b.message?.timecreated ?? 0) - (a.message?.timecreated ?? 0),
      );
      this.hasFailed = false;
    } catch (error) {
      // With three rows from an earlier load, an error is shown but the flag stays false and the
      // rows remain. Only an empty list counts as failed.
      this.hasFailed = !this.discussions.length;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingdiscussions', true);
    }
    this.loaded = true;
  }
}
