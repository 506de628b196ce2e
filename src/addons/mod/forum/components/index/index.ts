/*
 * Shows a forum with its discussions and keeps the list up to date while it is open. The source
 * holds the forum, the group, the sort order and the loaded pages; the manager selects discussions
 * in the split view. A load runs from `fetchContent` through `fetchForum`, which syncs first if
 * asked, to the reload of the list, and the source then passes its items to `showItems`. Events
 * from elsewhere come in through the public methods that `listenToForum` calls. `ngOnInit` must
 * run before the rest, since it creates the source and the manager.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreRatingOffline } from '@/core/features/rating/services/rating-offline';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { AddonModForumDiscussionsManager } from '../../classes/discussions-manager';
import {
  AddonModForumDiscussionsSource,
  type AddonModForumListedDiscussion,
  type AddonModForumListItem,
} from '../../classes/discussions-source';
import { addWaitingReplies } from '../../classes/reply-counts';
import {
  ADDON_MOD_FORUM_AUTO_SYNCED,
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_MANUAL_SYNCED,
  ADDON_MOD_FORUM_PAGE_NAME,
  ADDON_MOD_FORUM_PREFERENCE_SORTORDER,
  ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
  type AddonModForumNewDiscussionData,
  type AddonModForumSyncedData,
} from '../../constants';
import { AddonModForum } from '../../services/forum';
import { AddonModForumHelper } from '../../services/forum-helper';
import { AddonModForumOffline } from '../../services/forum-offline';
import { AddonModForumSync } from '../../services/forum-sync';
import { AddonModForumPrefetchHandler } from '../../services/handlers/prefetch';
import type { AddonModForumDiscussionItem, AddonModForumSortOption } from '../../types';
import {
  AddonModForumDiscussionOptionsMenuComponent,
  type AddonModForumDiscussionOptionsResult,
} from '../discussion-options-menu/discussion-options-menu';
import { AddonModForumSortOrderSelectorComponent } from '../sort-order-selector/sort-order-selector';
import { listenToForum } from './forum-events';

/**
 * Forum types without an entry, such as `single`, get the general text for adding a discussion.
 */
const ADD_TEXTS: Record<string, string | undefined> = {
  news: 'addon.mod_forum.addanewtopic',
  blog: 'addon.mod_forum.addanewtopic',
  qanda: 'addon.mod_forum.addanewquestion',
};

/** A forum with its discussions. */
@Component({
  selector: 'addon-mod-forum-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModForumIndexComponent
  extends CoreCourseModuleMainActivityComponent
  implements OnInit, AfterViewInit, OnDestroy
{
  override component = ADDON_MOD_FORUM_COMPONENT;
  protected override pluginName = 'forum';
  protected override fetchContentDefaultError = 'addon.mod_forum.errorgetforum';
  protected override syncEventName = ADDON_MOD_FORUM_AUTO_SYNCED;
  /**
   * `logView` checks the completion itself once the view has been logged.
   */
  protected override checkCompletionAfterLog = false;

  discussions!: AddonModForumDiscussionsManager;
  source!: AddonModForumDiscussionsSource;
  discussionsItems: AddonModForumListedDiscussion[] = [];
  fetchFailed = false;
  canAddDiscussion = false;
  availabilityMessage: string | null = null;
  sortingAvailable = false;
  /**
   * Kept apart from `hasOffline`, which `showItems` works out anew from the items each time and
   * which would otherwise forget the ratings.
   */
  hasOfflineRatings = false;
  showQAMessage = false;
  addDiscussionText = '';
  descriptionNote?: string;
  /**
   * The same object serves throughout: `ngOnInit` fills in the orders, and `selected` must be
   * updated wherever the order of the source is set.
   */
  sortOrderSelectorModalOptions = {
    component: AddonModForumSortOrderSelectorComponent,
    componentProps: { sortOrders: [] as AddonModForumSortOption[], selected: 0 },
  };

  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;
  private readonly route = inject(ActivatedRoute);
  private isSetPinAvailable = false;
  private observers: CoreEventObserver[] = [];
  private stopFollowingSource?: () => void;

  /**
   * Worked out on each read, because the permissions come with the group data, long after the
   * site's support for pinning is known.
   */
  get canPin(): boolean {
    return this.isSetPinAvailable && !!this.source.allPartsPermissions?.canpindiscussions;
  }

  /**
   * Both levels must agree: the forum accepts new discussions, and so does the group that is
   * selected.
   */
  get canAddToGroup(): boolean {
    return !!this.source.forum && this.canAddDiscussion && this.source.canAddDiscussionToGroup;
  }

  override ngOnInit(): void {
    this.addDiscussionText = Translate.instant('addon.mod_forum.addanewdiscussion');
    this.sortingAvailable = AddonModForum.isDiscussionListSortingAvailable();
    this.isSetPinAvailable = AddonModForum.isSetPinStateAvailableForSite();
    this.sortOrderSelectorModalOptions.componentProps.sortOrders = AddonModForum.getAvailableSortOrders();
    super.ngOnInit();

    const prefix = this.courseContentsPage ? `${ADDON_MOD_FORUM_PAGE_NAME}/` : '';
    // The source is found by course, module and prefix, so a list opened with the same three
    // values gets the same source, while one inside the course contents has its own.
    this.source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModForumDiscussionsSource, [
      this.courseId,
      this.module.id,
      prefix,
    ]);
    // The function that is returned must be called on destroy: the source can outlive this
    // component and would go on calling it.
    this.stopFollowingSource = this.source.addListener({
      onItemsUpdated: (items) => void this.showItems(items),
      onReset: () => {
        this.discussionsItems = [];
      },
    });
    // Angular also allows a route's component to be null or a string, but the manager needs the
    // class of the page.
    const pageComponent = this.route.component;
    if (typeof pageComponent !== 'function') throw new Error('A forum needs a page around it.');
    this.discussions = new AddonModForumDiscussionsManager(this.source, pageComponent, () => this.logView());
    this.observers = listenToForum({
      siteId: this.siteId,
      component: this,
      forum: () => this.source.forum,
      cmId: this.module.id,
    });
  }

  async ngAfterViewInit(): Promise<void> {
    // Angular is still checking the view at this point, so nothing that it shows may change before the next tick
    await CoreUtils.nextTick();
    // The manager starts once the first load has ended, when the source already holds the items
    // that could be fetched.
    await this.loadContent(false, true);
    await this.discussions.start(this.splitView);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observers.forEach((observer) => observer.off());
    this.stopFollowingSource?.();
    this.discussions.destroy();
  }

  /**
   * `done` is called after a failure too, so that whoever asked for more items is not left
   * waiting.
   */
  async fetchMoreDiscussions(done: () => void): Promise<void> {
    try {
      await this.discussions.load();
      this.fetchFailed = false;
    } catch (error) {
      this.fetchFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    } finally {
      done();
    }
  }

  /**
   * Choosing the current order again does nothing. Otherwise the preference must be stored before
   * the list is fetched, because `fetchContent` asks for the selected order again and puts the
   * answer into the source.
   */
  async setSortOrder(sortOrder: AddonModForumSortOption): Promise<void> {
    if (sortOrder.value === this.source.selectedSortOrder?.value) return;
    this.source.selectedSortOrder = sortOrder;
    this.source.setDirty(true);
    this.sortOrderSelectorModalOptions.componentProps.selected = sortOrder.value;
    try {
      await CoreUser.setUserPreference(ADDON_MOD_FORUM_PREFERENCE_SORTORDER, sortOrder.value.toFixed(0));
      await this.showLoadingAndFetch();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error updating preference.');
    }
  }

  async groupChanged(groupId: number): Promise<void> {
    // Set before the two loads begin, since they run side by side and are both meant for the new
    // group.
    this.source.groupId = groupId;
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      () => Promise.all([this.source.loadSelectedGroupData(), this.discussions.reload()]),
      'core.errorloadingcontent',
    );
  }

  /**
   * Stops the event here, so that opening the menu does not also trigger the elements around its
   * button.
   */
  async showOptionsMenu(event: Event, discussion: AddonModForumDiscussionItem): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (!this.source.forum) return;
    const result = await CoreDomUtils.openPopover<AddonModForumDiscussionOptionsResult>({
      component: AddonModForumDiscussionOptionsMenuComponent,
      componentProps: { discussion, forumId: this.source.forum.id, cmId: this.module.id },
      event,
    });
    // The menu has already made the change, so only the item shown is adjusted and the list need
    // not be fetched again. Without a result nothing is touched.
    if (result?.action === 'lock') discussion.locked = result.value;
    else if (result?.action === 'pin') discussion.pinned = result.value;
    else if (result?.action === 'star') discussion.starred = result.value;
  }

  /**
   * The form for a new discussion is an item of the source like the others and is opened by
   * selecting it; `showItems` leaves it out of the list.
   */
  async openNewDiscussion(): Promise<void> {
    await this.discussions.select(AddonModForumDiscussionsSource.NEW_DISCUSSION);
  }

  async openSearch(): Promise<void> {
    if (!this.source.forum) return;
    await CoreNavigator.navigateToSitePath(ADDON_MOD_FORUM_SEARCH_PAGE_NAME, {
      params: { courseId: this.courseId, forumId: this.source.forum.id },
    });
  }

  // Called by `listenToForum` when something happens elsewhere in the app.

  /** Shows the list again. */
  async refreshList(): Promise<void> {
    await this.showLoadingAndRefresh();
  }

  /**
   * `discussionIds` tells three cases apart: a list of ids means that the site has the discussion,
   * another empty value that it waits on the device, and `undefined` that it was discarded.
   */
  async discussionAdded({ groupId, discussionIds, discTimecreated }: AddonModForumNewDiscussionData): Promise<void> {
    this.checkCompletion();
    // `undefined` means that the discussion was discarded, of which the user need not be told
    if (discussionIds !== undefined)
      void CoreDomUtils.showToast(discussionIds ? 'addon.mod_forum.postaddedsuccess' : 'core.datastoredoffline', true);
    // With group 7 selected, a discussion for group 5 is not shown, so the list is only
    // invalidated. One without a group or with a negative group is shown everywhere, and with no
    // group selected every discussion is.
    const isShown = !groupId || groupId < 0 || !this.source.groupId || groupId === this.source.groupId;
    await CoreUtils.ignoreErrors(isShown ? this.showLoadingAndRefresh() : this.source.invalidateList());
    if (!CoreScreen.isTablet) return;

    const { source, discussions } = this;
    // Searched after the refresh, when the new item can be there. A discussion that is still
    // offline is recognised by its time of creation instead of an id.
    const item = discussions.items.find((candidate) =>
      source.isOnlineDiscussion(candidate)
        ? discussionIds?.includes(candidate.discussion)
        : source.isOfflineDiscussion(candidate) && candidate.timecreated === discTimecreated,
    );
    if (item) await discussions.select(item);
  }

  async discussionAnswered(): Promise<void> {
    this.checkCompletion();
    await this.showLoadingAndRefresh();
  }

  async discussionDeleted(discussionId: number): Promise<void> {
    // The replacement must be chosen before the refresh, while the deleted discussion still has
    // its place in the list.
    const other = CoreScreen.isTablet ? this.discussions.getItemInsteadOf(discussionId) : null;
    // gives the page of the deleted discussion the time to close
    await this.showLoadingAndRefresh();
    // Nothing is selected if the split view is showing a page by then.
    if (other && !this.splitView?.outletActivated) await this.discussions.select(other);
  }

  /** @param isNew Whether a rating has just been stored; else some were sent. */
  async ratingsChanged(isNew: boolean): Promise<void> {
    // A rating that was just stored settles the question. After a sending, others may still wait,
    // so the storage is asked.
    this.hasOfflineRatings = isNew || (await this.hasRatings());
    await this.showItems(this.discussions.items);
  }

  protected override async fetchContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    this.fetchFailed = false;
    try {
      // The order and the forum do not depend on each other and load together. The list has to
      // wait for both: it needs the order, and a sync inside `fetchForum` may add discussions.
      const [sortOrder] = await Promise.all([AddonModForum.getSelectedSortOrder(), this.fetchForum(sync, showErrors)]);
      this.source.selectedSortOrder = sortOrder;
      this.sortOrderSelectorModalOptions.componentProps.selected = sortOrder.value;
      if (!this.source.forum) return;

      // known before the list is loaded, which also tells whether something waits to be sent
      this.hasOfflineRatings = await this.hasRatings();
      // the forum may be open in another tab of the main menu, too, which goes on showing all that it has
      this.source.pagesToReload = refresh ? 1 : this.source.getPagesLoaded();
      await this.discussions.reload();
    } catch (error) {
      this.fetchFailed = true;
      throw error;
    }
  }

  /**
   * This can run before the forum is loaded. The conditions then yield plain values, which
   * `Promise.all` accepts alongside promises.
   */
  protected override async invalidateContent(): Promise<void> {
    await Promise.all([
      this.source.invalidateCache(),
      this.source.forum && AddonModForum.invalidateAccessInformation(this.source.forum.id),
      this.sortingAvailable && CoreUser.invalidateUserPreference(ADDON_MOD_FORUM_PREFERENCE_SORTORDER),
    ]);
  }

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    return AddonModForumPrefetchHandler.sync(this.module, this.courseId);
  }

  /**
   * Syncs marked `index` are announced by `fetchForum`, which is followed by a reload of the list
   * anyway. Those of another forum or another user do not matter here.
   */
  protected override isRefreshSyncNeeded({ forumId, userId, source }: AddonModForumSyncedData): boolean {
    return (
      !!this.source.forum &&
      source !== 'index' &&
      forumId === this.source.forum.id &&
      userId === CoreSites.getCurrentSiteUserId()
    );
  }

  /** Shows the result of a sync that another page has asked for. */
  syncedElsewhere(data: AddonModForumSyncedData): void {
    this.autoSyncEventReceived(data);
  }

  private async fetchForum(sync: boolean, showErrors: boolean): Promise<void> {
    // Comes first because the sync, its warnings, the access information and the groups all need
    // the forum's id.
    await this.source.loadForum();
    const { forum } = this.source;
    if (!forum) return;

    // An empty intro falls back to the description of the module, except in a forum of type
    // `single`, which gets none.
    this.description = forum.type === 'single' ? undefined : forum.intro || this.module.description;
    this.availabilityMessage = AddonModForumHelper.getAvailabilityMessage(
      forum,
      !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.11'),
    );
    const { numdiscussions } = forum;
    // The type is checked rather than the truth of the value, so that a forum with 0 discussions
    // still gets its note.
    this.descriptionNote =
      typeof numdiscussions === 'number'
        ? Translate.instant('addon.mod_forum.numdiscussions', { numdiscussions })
        : undefined;
    this.addDiscussionText = Translate.instant(ADD_TEXTS[forum.type] ?? 'addon.mod_forum.addanewdiscussion');
    this.dataRetrieved.emit(forum);

    // Other pages are told only if the sync reports success.
    if (sync && (await this.syncActivity(showErrors))) {
      const data = { forumId: forum.id, userId: CoreSites.getCurrentSiteUserId(), source: 'index' };
      CoreEvents.trigger(ADDON_MOD_FORUM_MANUAL_SYNCED, data, this.siteId);
    }
    await AddonModForumSync.showSyncWarnings(AddonModForumSync.getForumSyncId(forum.id));
    const [access] = await Promise.all([
      AddonModForum.getAccessInformation(forum.id, { cmId: this.module.id }),
      this.source.loadGroupInfo(forum.id),
    ]);
    // Past the cut-off date the forum is closed, except for users who may override it. With a date
    // that has passed and no such right, `canAddDiscussion` is false even if the forum allows new
    // discussions.
    const isClosed = AddonModForumHelper.isCutoffDateReached(forum) && !access.cancanoverridecutoff;
    this.canAddDiscussion = !!forum.cancreatediscussions && !isClosed;
    this.showQAMessage = forum.type === 'qanda' && !access.canviewqandawithoutposting;
  }

  /**
   * Runs when the source has new items and when ratings change. The items are set before the first
   * wait, so they need not wait for the replies stored on the device.
   */
  private async showItems(items: AddonModForumListItem[]): Promise<void> {
    const { source } = this;
    const shown = items.filter((item): item is AddonModForumListedDiscussion => !source.isNewDiscussionForm(item));
    this.discussionsItems = shown;
    this.hasOffline = shown.some((item) => source.isOfflineDiscussion(item)) || this.hasOfflineRatings;
    if (!source.forum) return;

    const replies = await CoreUtils.ignoreErrors(AddonModForumOffline.getForumReplies(source.forum.id), []);
    // Raises the number of replies by those that wait: 4 counted by the site and 2 on the device
    // give 6, and still 6 when the same items are shown again.
    addWaitingReplies(
      shown.filter((item) => source.isOnlineDiscussion(item)),
      replies.filter(({ message }) => message), // the others are deleted
    );
    // Replies without a message count here, though they were left out of the sums above: they too
    // are stored on the device.
    this.hasOffline ||= replies.length > 0;
  }

  private hasRatings(): Promise<boolean> {
    return CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', this.module.id);
  }

  private async logView(): Promise<void> {
    const { forum } = this.source;
    if (!forum) return;
    // A failed log is ignored, so the completion check and the analytics still follow.
    await CoreUtils.ignoreErrors(AddonModForum.logView(forum.id));
    this.checkCompletion();
    await this.analyticsLogEvent('mod_forum_view_forum');
  }
}
