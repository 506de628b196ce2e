/*
 * Lists the past sessions of a chat next to the one that is open. The source holds the filters,
 * group and whether to show all, and the manager loads the list from it. First load, refresh and
 * change of filter all run through one method, which reports failures and tells the caller whether
 * it worked. The manager is made in the constructor, but loading waits for the view, since the
 * split view is needed afterwards.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type AddonModChatListedSession, AddonModChatSessionsSource } from '../../classes/sessions-source';
import { AddonModChat } from '../../services/chat';

/** The past sessions of a chat. */
@Component({
  selector: 'page-addon-mod-chat-sessions',
  templateUrl: './sessions.html',
  styleUrl: './sessions.scss',
  standalone: false,
})
export class AddonModChatSessionsPage implements AfterViewInit, OnDestroy {
  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;

  /**
   * Stays undefined if a route parameter is missing; the optional calls on it then do nothing
   * while the page goes back.
   */
  sessions?: AddonModChatSessionsManager;
  /** Whether there is no list, because it could not be loaded. */
  hasFailed = false;

  private isDestroyed = false;

  get source(): AddonModChatSessionsSource | undefined {
    return this.sessions?.getSource();
  }

  constructor() {
    const route = inject(ActivatedRoute);
    const id = (name: string): number => CoreNavigator.getRequiredRouteNumberParam(name, { route });
    try {
      const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModChatSessionsSource, [
        id('courseId'),
        id('chatId'),
        id('cmId'),
      ]);
      this.sessions = new AddonModChatSessionsManager(source, AddonModChatSessionsPage);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async ngAfterViewInit(): Promise<void> {
    // The split view is found only by now, and a load that works hands it to the manager.
    await this.load(() => this.sessions?.load());
  }

  ngOnDestroy(): void {
    // Keeps a load that fails late from showing its error after the user has left.
    this.isDestroyed = true;
    this.sessions?.destroy();
  }

  async refreshSessions(refresher?: CoreRefresher | null): Promise<void> {
    // Comes before the reload, which could otherwise be answered with stored sessions.
    await this.source?.invalidateCache();
    await this.load(() => this.sessions?.reload());
    await refresher?.complete();
  }

  async changeGroup(groupId: number): Promise<void> {
    await this.choose({ groupId });
  }

  async changeShowAll(showAll: boolean): Promise<void> {
    // Choosing the value that is already set doesn't load the list again.
    if (this.source?.showAll !== showAll) await this.choose({ showAll });
  }

  showMoreUsers(session: AddonModChatListedSession): void {
    // Changes only this entry of the list, by putting the full set of users in place of the shown
    // ones.
    session.sessionusers = session.allsessionusers;
  }

  /** Lists other sessions. The choice is taken back when they can't be loaded, so that it fits what is shown. */
  private async choose(choice: Partial<Pick<AddonModChatSessionsSource, 'groupId' | 'showAll'>>): Promise<void> {
    const { source } = this;
    if (!source) return;
    // Read before the choice is applied, as the source is changed in place. If group 3 is shown
    // and 5 is chosen, the source has 5 during the reload and gets 3 back if that fails.
    const { groupId, showAll } = source;
    const modal = await CoreDomUtils.showModalLoading();
    Object.assign(source, choice);
    if (!(await this.load(() => this.sessions?.reload()))) Object.assign(source, { groupId, showAll });
    void modal.dismiss();
  }

  /** Answers whether it worked. */
  private async load(load: () => Promise<void> | undefined): Promise<boolean> {
    try {
      // Without a manager the callback gives undefined, which counts as success and shows no
      // second error.
      await load();
    } catch (error) {
      // A list that was loaded earlier stays on the screen when a reload fails; only the error is
      // shown.
      this.hasFailed = !this.sessions?.loaded;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.errorloadingcontent', true);
      return false;
    }
    this.hasFailed = false;
    // the session beside the list may not be in it any more
    await this.sessions?.start(this.splitView);
    return true;
  }
}

/**
 * Leaves the handling of the list to its base class and adds what is logged for it. It may stand
 * below the page that uses it, because the page's constructor runs only after the whole module has
 * been evaluated.
 */
class AddonModChatSessionsManager extends CoreListItemsManager<AddonModChatListedSession, AddonModChatSessionsSource> {
  protected override async logActivity(): Promise<void> {
    // The two ids are not interchangeable: the site's log and the report address take the course
    // module, the analytics data the chat.
    const { CM_ID, CHAT_ID } = this.getSource();
    // the analytics event is sent even if the site can't log the view
    await CoreUtils.ignoreErrors(AddonModChat.logViewSessions(CM_ID));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_chat_view_sessions',
      name: Translate.instant('addon.mod_chat.chatreport'),
      data: { chatid: CHAT_ID, category: 'chat' },
      url: `/mod/chat/report.php?id=${CM_ID}`,
    });
  }
}
