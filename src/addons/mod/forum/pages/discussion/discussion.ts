/*
 * Loads a discussion, shows it as a thread and keeps it up to date while the page is in view. The
 * route gives the ids, then fetchPosts goes through sync, posts, forum and thread in this order.
 * `posts` is the source from which showThread derives `startingPost` and `rows`, so a new list or
 * order shows only after another call of it. Later loads go through refreshPosts, which
 * invalidates stored data before it fetches. Ids that the route leaves out are filled in by the
 * first load, and several methods return early until they are known.
 */
import {
  type AfterViewInit,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import { ActivatedRoute, type ActivatedRouteSnapshot } from '@angular/router';
import { distinctUntilChanged, map, skip, type Subscription } from 'rxjs';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreRatingOffline } from '@/core/features/rating/services/rating-offline';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { IonContent } from '@/core/ionic';
import type { CanLeave } from '@/core/guards/can-leave';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { type AddonModForumDiscussionSwitch, changeDiscussion } from '../../classes/discussion-changes';
import {
  addWaitingPosts,
  applyForumRules,
  canPinDiscussions,
  findForum,
  loadPosts,
} from '../../classes/discussion-loader';
import { AddonModForumDiscussionsSource, AddonModForumDiscussionsSwipeManager } from '../../classes/discussions-source';
import { AddonModForumPostFormState } from '../../classes/post-form-data';
import { getPostOrder, setPostOrder } from '../../classes/post-order';
import { type AddonModForumPostOrder, type AddonModForumThreadRow, buildThread } from '../../classes/thread';
import {
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_MANUAL_SYNCED,
  ADDON_MOD_FORUM_MARK_READ_EVENT,
  ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT,
  type AddonModForumChangeDiscussionData,
} from '../../constants';
import { AddonModForum } from '../../services/forum';
import { AddonModForumHelper } from '../../services/forum-helper';
import { AddonModForumSync } from '../../services/forum-sync';
import type {
  AddonModForumAccessRecord,
  AddonModForumDiscussionItem,
  AddonModForumPostItem,
  AddonModForumRecord,
} from '../../types';
import { listenToDiscussion } from './discussion-events';

/** A discussion: the first post, and all answers in the order that the user likes. */
@Component({
  selector: 'page-addon-mod-forum-discussion',
  templateUrl: './discussion.html',
  styleUrl: './discussion.scss',
  standalone: false,
})
export class AddonModForumDiscussionPage implements OnInit, AfterViewInit, OnDestroy, CanLeave {
  @ViewChild(IonContent) private content?: IonContent;

  readonly component = ADDON_MOD_FORUM_COMPONENT;
  readonly form = new AddonModForumPostFormState();
  /**
   * Stays 0 if the route can't be read, which keeps the view hooks below from loading anything.
   */
  discussionId = 0;
  forumId?: number;
  cmId?: number;
  courseId?: number;
  discussion?: AddonModForumDiscussionItem;
  forum: Partial<AddonModForumRecord> = {};
  accessInfo: AddonModForumAccessRecord = {};
  startingPost?: AddonModForumPostItem;
  rows: AddonModForumThreadRow[] = [];
  /** The row to open at. */
  openAt = -1;
  sort: AddonModForumPostOrder = 'nested';
  trackPosts = false;
  ratingInfo?: CoreRatingInfo;
  discussionLoaded = false;
  postHasOffline = false;
  hasOfflineRatings = false;
  canPin = false;
  showQAMessage = false;
  availabilityMessage: string | null = null;
  leavingPage = false;
  isOnline = CoreNetwork.isOnline();
  readonly isMobile = CoreScreen.isMobile;
  externalUrl?: string;
  discussionStr = Translate.instant('addon.mod_forum.discussion');
  discussions?: AddonModForumDiscussionDiscussionsSwipeManager;

  private postId?: number;
  private parent?: number;
  /**
   * The source of `rows`. Its length also tells fetchPosts whether anything has been loaded yet.
   */
  private posts: AddonModForumPostItem[] = [];
  private observers: CoreEventObserver[] = [];
  private isDestroyed = false;
  private postSubscription?: Subscription;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Zone.run makes Angular notice the change even if the network reports it from outside its zone.
   */
  private readonly networkSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );

  /**
   * Reads the route and starts swiping. Nothing is fetched here: the posts follow in
   * ngAfterViewInit, once there is a view to scroll in.
   */
  ngOnInit(): void {
    const { route } = this;
    const numberOf = (name: string): number | undefined => CoreNavigator.getRouteNumberParam(name, { route });
    try {
      this.courseId = numberOf('courseId');
      this.cmId = numberOf('cmId');
      this.forumId = numberOf('forumId');
      this.discussion = CoreNavigator.getRouteParam<AddonModForumDiscussionItem>('discussion', { route });
      // The id in a passed record wins. Without a record the parameter is required, and its
      // absence ends in the catch below.
      this.discussionId =
        this.discussion?.discussion ?? CoreNavigator.getRequiredRouteNumberParam('discussionId', { route });
      this.trackPosts = !!CoreNavigator.getRouteBooleanParam('trackPosts', { route });
      this.postId = numberOf('postId');
      this.parent = numberOf('parent');
      // the router keeps this page when a notification leads to another answer, and only changes its parameters
      this.postSubscription = route.queryParams
        .pipe(
          map(({ postId }) => Number(postId) || undefined),
          distinctUntilChanged(),
          skip(1),
        )
        .subscribe((postId) => void this.showPost(postId));

      // This runs after the subscription above, whose skip(1) drops the value that queryParams
      // emits at once. Only a later change, such as from post 5 to post 9, reaches showPost.
      const { swipeEnabled, discussionsPathPrefix } = route.snapshot.data as {
        swipeEnabled?: boolean;
        discussionsPathPrefix?: string;
      };
      // The source of the list is looked up by course and module, so there is no swiping without
      // both ids.
      if (this.courseId && this.cmId && swipeEnabled !== false) {
        this.discussions = new AddonModForumDiscussionDiscussionsSwipeManager(
          CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModForumDiscussionsSource, [
            this.courseId,
            this.cmId,
            discussionsPathPrefix ?? '',
          ]),
        );
        void this.discussions.start();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void this.goBack();
      return;
    }
    this.externalUrl = CoreSites.getCurrentSite()?.createSiteUrl('/mod/forum/discuss.php', { d: this.discussionId });
  }

  /**
   * The first load: it syncs without showing sync errors and is the only one that logs for
   * analytics.
   */
  async ngAfterViewInit(): Promise<void> {
    if (!this.discussionId) return;
    // A page opened for a `parent` keeps the nested order, whatever order the user has stored.
    if (!this.parent) this.sort = await getPostOrder();
    await this.fetchPosts(true, false, true);
    // Has to wait for the load, as the row is looked up in `rows`. A `postId` goes before a
    // `parent`.
    this.scrollToPost(this.postId ?? this.parent);
  }

  /**
   * Starts to listen each time the page comes into view. Observers that are still there mean that
   * it already listens, and a second set would run each reaction twice.
   */
  async ionViewDidEnter(): Promise<void> {
    if (this.observers.length || !this.discussionId) return;
    const { discussionId } = this;
    // Inside the getters below, `this` would be the literal itself, so the page is reached through
    // a function.
    const page = (): AddonModForumDiscussionPage => this;
    const shown = {
      discussionId,
      // Read anew at each event. A plain copy would stay undefined if the route had no forumId and
      // the load found it later.
      get forumId() {
        return page().forumId;
      },
      get cmId() {
        return page().cmId;
      },
    };
    this.observers = listenToDiscussion(shown, {
      refresh: () => void this.reload(),
      ratingsWait: (doThey) => (this.hasOfflineRatings = doThey),
      discussionChanged: (data) => void this.discussionChanged(data),
    });
    // Does nothing while the forum or module id is missing; loadForum calls it again when both are
    // known.
    await CoreUtils.ignoreErrors(this.loadDiscussion());
  }

  /**
   * Emptying the list matters as much as turning the observers off: ionViewDidEnter listens again
   * only if it is empty.
   */
  ionViewWillLeave(): void {
    this.observers.forEach((observer) => observer.off());
    this.observers = [];
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    // Covers a page that is destroyed while it still listens. After a normal leave the list is
    // empty and this does nothing.
    this.ionViewWillLeave();
    this.networkSubscription.unsubscribe();
    this.postSubscription?.unsubscribe();
    this.discussions?.destroy();
    this.form.unblock();
  }

  /**
   * Lets the user leave, after a question if the form has changes. It never returns false: a
   * refused dialog rejects, and the rejection keeps the page and skips the steps below.
   */
  async canLeave(): Promise<boolean> {
    if (this.form.hasChanged) await CoreDomUtils.showConfirm(Translate.instant('core.confirmcanceledit'));
    // the user may come back to the form, as another tab of the app only hides it
    this.destroyRef.onDestroy(() => CoreFileUploader.clearTmpFiles(this.form.data.files));
    this.leavingPage = true;
    // Once the page is left, nothing in it is updated any more, and its form would keep the draft of what is given up.
    this.changeDetector.detectChanges();
    return true;
  }

  /**
   * Refresh by the user, with a sync first. `showErrors` concerns only that sync; errors of
   * loading the posts are shown in any case.
   */
  async doRefresh(refresher?: CoreRefresher | null, done?: () => void, showErrors = false): Promise<void> {
    // A load is still running, and its result will be shown anyway.
    if (!this.discussionLoaded) return;
    await this.refreshPosts(true, showErrors);
    await refresher?.complete();
    done?.();
  }

  /**
   * Sorts the posts that are already here again, with no request for new ones.
   */
  async changeSort(order: AddonModForumPostOrder): Promise<void> {
    this.sort = order;
    // if the order can't be stored, it still applies to this page
    void CoreUtils.ignoreErrors(setPostOrder(order));
    void this.content?.scrollToTop();
    // The row number belonged to the old order and would point to another post in the new one.
    this.openAt = -1;
    this.showThread();
  }

  async setLockState(locked: boolean): Promise<void> {
    await this.change('locked', locked);
  }

  async setPinState(pinned: boolean): Promise<void> {
    await this.change('pinned', pinned);
  }

  async toggleFavouriteState(starred: boolean): Promise<void> {
    await this.change('starred', starred);
  }

  /** Updates the page and the list of discussions after the user has written or deleted something here. */
  async postListChanged(): Promise<void> {
    const { forumId, discussionId, cmId } = this;
    // Both ids go into the event, so nothing can be announced before they are known.
    if (!forumId || !cmId) return;
    CoreEvents.trigger(
      ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT,
      { forumId, discussionId, cmId },
      CoreSites.getCurrentSiteId(),
    );
    this.posts = await addWaitingPosts(discussionId, this.posts); // shown at once, as the site may take long to answer
    this.showThread();
    // the list of discussions may not be there to do it
    await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionsList(forumId));
    // No sync and no scrolling up: the user stays at the place where they have just written.
    await this.refreshPosts(false, false, false);
  }

  /**
   * With a split view the list is beside the page, so going back means closing the inner route.
   * Otherwise the page is left through the history.
   */
  async goBack(): Promise<void> {
    await (this.splitView?.outletActivated ? CoreNavigator.navigate('../') : CoreNavigator.back());
  }

  /**
   * Every load of the posts ends here. Its own errors are shown and not thrown, so callers can go
   * on after it, for example to scroll, without knowing whether it worked.
   */
  private async fetchPosts(sync = false, showErrors = false, logAnalytics = false): Promise<void> {
    // A failed sync must not keep the posts from being shown, so its error stops here.
    if (sync) await CoreUtils.ignoreErrors(this.syncDiscussion(showErrors));
    let hasUnread = false;
    try {
      // only at the first load: after that, the posts here are newer than the list of discussions
      const listed = this.posts.length ? undefined : this.discussion;
      const loaded = await loadPosts(this.discussionId, this.cmId, listed);
      // An id that the posts don't tell keeps its former value instead of becoming undefined.
      this.forumId = loaded.forumId ?? this.forumId;
      this.courseId = loaded.courseId ?? this.courseId;
      ({ hasUnread } = loaded);
      this.posts = loaded.posts;
      // before the rest has come: who has just written something would miss it
      if (this.discussionLoaded) this.showThread();
      // Without the rules of the forum the posts can still be read, so a failure here doesn't stop
      // the load.
      await CoreUtils.ignoreErrors(this.loadForum(loaded.posts));
      // A thread needs a post without a parent, where a `parentid` of 0 counts as none. The check
      // comes after loadForum, which may have found the discussion's record and so makes the
      // missing first post acceptable.
      if (!this.discussion && !loaded.posts.some(({ parentid }) => !parentid))
        throw new CoreError('Invalid forum discussion.');

      // Both need ids that may have been filled in only by the steps above.
      const [canPin, hasRatings] = await Promise.all([
        canPinDiscussions(this.forumId, this.cmId),
        CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', this.cmId, this.discussionId),
      ]);
      Object.assign(this, {
        canPin,
        hasOfflineRatings: hasRatings,
        ratingInfo: loaded.ratingInfo,
        postHasOffline: loaded.hasOffline,
      });
      // Again, because the type of the forum is known only now, and showThread hides the author's
      // name by it.
      this.showThread();
    } catch (error) {
      // An answer that comes after the page is gone must not open a dialog over another one.
      if (!this.isDestroyed) void CoreDomUtils.showErrorModal(error);
    }
    // Set after a failure, too; otherwise doRefresh would refuse and the user could not try again.
    this.discussionLoaded = true;
    // The first load is logged in any case. Later ones are logged only if they bring unread posts
    // in a forum that is tracked, so a refresh without news sends nothing.
    if (logAnalytics || (hasUnread && this.trackPosts)) void this.logDiscussionView(logAnalytics);
  }

  /** Applies the rules of the forum to the discussion. */
  private async loadForum(posts: AddonModForumPostItem[]): Promise<void> {
    const forum = await findForum(this.courseId, this.cmId, this.forumId);
    // The forum's record has the last word on the ids, even over those of the route. If it says
    // nothing about tracking, the value from the route stays.
    Object.assign(this, {
      forum,
      forumId: forum.id,
      cmId: forum.cmid,
      courseId: forum.course,
      trackPosts: forum.istracked ?? this.trackPosts,
    });
    this.availabilityMessage = AddonModForumHelper.getAvailabilityMessage(forum);
    // The record of the discussion and the access information don't depend on each other. Only a
    // failure of the second one makes loadForum fail.
    await CoreUtils.allPromises([
      CoreUtils.ignoreErrors(this.loadDiscussion()),
      (async () => {
        this.accessInfo = await AddonModForum.getAccessInformation(forum.id, { cmId: forum.cmid });
        // Needs the access information just stored, so it can't run beside that request.
        this.showQAMessage = applyForumRules(forum, this.accessInfo, posts);
      })(),
    ]);
  }

  private async loadDiscussion(): Promise<void> {
    const { forumId, cmId, discussionId } = this;
    // The record is fetched only if there is none. This also keeps the object that came with the
    // route, which the list shows as well.
    if (this.discussion || !forumId || !cmId) return;
    this.discussion = await AddonModForumHelper.getDiscussionById(forumId, cmId, discussionId);
  }

  /**
   * Rebuilds the thread from `posts` and `sort`. It sends no request, so it may be called whenever
   * one of them has changed.
   */
  private showThread(): void {
    const { startingPost, rows } = buildThread(this.posts, this.sort);
    // In a forum of the type 'single' the first post shows no name and no groups. The author is
    // copied first, because changing it in place would also blank the name wherever that same
    // object is used.
    if (startingPost && this.forum.type === 'single')
      startingPost.author = { ...startingPost.author, fullname: undefined, groups: undefined };
    this.startingPost = startingPost;
    this.rows = rows;
  }

  /**
   * Sends waiting replies and ratings. It throws after any failure, and fetchPosts decides to go
   * on regardless; the reason itself is shown only on request.
   */
  private async syncDiscussion(showErrors: boolean): Promise<void> {
    const { discussionId, cmId, forumId } = this;
    const userId = CoreSites.getCurrentSiteUserId();
    try {
      await CoreUtils.allPromises([
        AddonModForumSync.syncDiscussionReplies(discussionId).then(({ warnings, updated }) => {
          void CoreRefusedWork.showWarnings(warnings);
          // Others hear of the sync only if it changed something. At the first load the forum id
          // is known only if the route had it.
          if (!updated || !forumId) return;
          CoreEvents.trigger(
            ADDON_MOD_FORUM_MANUAL_SYNCED,
            { forumId, userId, source: 'discussion' },
            CoreSites.getCurrentSiteId(),
          );
        }),
        AddonModForumSync.syncRatings(cmId, discussionId).then(({ warnings }) =>
          CoreRefusedWork.showWarnings(warnings),
        ),
      ]);
    } catch (error) {
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      throw new CoreError('Failed syncing discussion');
    } finally {
      // Runs after a failure as well, so warnings of the forum's sync are not lost.
      if (forumId) void AddonModForumSync.showSyncWarnings(AddonModForumSync.getForumSyncId(forumId, userId));
    }
  }

  /**
   * Called when only the post in the address changes. The posts are fetched again first, as the
   * wanted one may be newer than those shown.
   */
  private async showPost(postId?: number): Promise<void> {
    this.postId = postId;
    await this.refreshPosts(false, false, false);
    this.scrollToPost(postId);
  }

  private async reload(): Promise<void> {
    // Makes fetchPosts wait with the thread until everything has come, and doRefresh ignores the
    // user until then.
    this.discussionLoaded = false;
    await this.refreshPosts();
  }

  /**
   * Invalidates first and fetches afterwards; the other way round, the fetch could be answered
   * with the stored copies.
   */
  private async refreshPosts(sync = false, showErrors = false, scrollsUp = true): Promise<void> {
    const { courseId, discussionId, forumId } = this;
    if (scrollsUp) void this.content?.scrollToTop();
    // Errors are ignored, so the fetch follows even if a copy could not be invalidated. Entries
    // whose id is unknown are left out.
    await CoreUtils.allPromisesIgnoringErrors([
      courseId && AddonModForum.invalidateForumData(courseId),
      AddonModForum.invalidateDiscussionPosts(discussionId, forumId),
      ...(forumId
        ? [AddonModForum.invalidateAccessInformation(forumId), AddonModForum.invalidateCanAddDiscussion(forumId)]
        : []),
    ]);
    await this.fetchPosts(sync, showErrors);
  }

  /**
   * The shared way of the three switches. They do nothing until the record and both ids are there.
   */
  private async change(name: AddonModForumDiscussionSwitch, isOn: boolean): Promise<void> {
    const { discussion, discussionId, forumId, cmId } = this;
    if (!discussion || !forumId || !cmId) return;
    const state = await changeDiscussion(name, isOn, { discussionId, forumId, cmId });
    // Written to the record taken at the start, and only if there is a new state; undefined leaves
    // the switch as it was.
    if (state !== undefined) discussion[name] = state;
  }

  /**
   * Takes over what an event says about this discussion.
   */
  private async discussionChanged({
    locked,
    pinned,
    starred,
    deleted,
    post,
  }: AddonModForumChangeDiscussionData): Promise<void> {
    const { discussion, forumId } = this;
    if (forumId) await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionsList(forumId));
    if (discussion) {
      // A switch that the event doesn't mention keeps its value, while false is taken over: `false
      // ?? true` gives false, `undefined ?? true` gives true.
      discussion.locked = locked ?? discussion.locked;
      discussion.pinned = pinned ?? discussion.pinned;
      discussion.starred = starred ?? discussion.starred;
    }
    // A deleted post with a parent is just an answer, so the rest is loaded again. Without a
    // parent the whole discussion is gone, and the page has to close.
    if (deleted && post?.parentid) await this.reload();
    else if (deleted) await CoreNavigator.backFrom(this.route, this.destroyRef, () => this.goBack());
  }

  private async logDiscussionView(logAnalytics: boolean): Promise<void> {
    const { discussionId, forumId, courseId, cmId, startingPost, forum, postId } = this;
    // The discussion counts as read only if the view could be logged. An unknown forum is passed
    // as -1.
    if (await CoreUtils.promiseWorks(AddonModForum.logDiscussionView(discussionId, forumId ?? -1)))
      await this.markRead();
    if (logAnalytics) {
      await CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'mod_forum_view_forum_discussion',
        name: startingPost?.subject ?? forum.name ?? '',
        data: { id: discussionId, forumid: forumId, category: 'forum' },
        url: `/mod/forum/discuss.php?d=${discussionId}${postId ? `#p${postId}` : ''}`,
      });
    }
    // Triggered even if logging failed, but not without both ids, which the event needs.
    if (courseId && cmId)
      CoreEvents.trigger(ADDON_MOD_FORUM_MARK_READ_EVENT, { courseId, moduleId: cmId }, CoreSites.getCurrentSiteId());
  }

  /**
   * Marks the discussion as read in the list, too. The list shows the same record, and its stored copy has to be read
   * again.
   */
  private async markRead(): Promise<void> {
    const { discussion, forumId } = this;
    // Without a record, or with 0 unread posts, the list is already right and its stored copy can
    // stay.
    if (!discussion?.numunread) return;
    discussion.numunread = 0;
    if (forumId) await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionsList(forumId));
  }

  /** Brings a post, which may be far down, and scrolls there. */
  private scrollToPost(postId?: number): void {
    // Gives -1 for a post that is not in the thread, for example one that has been deleted, and
    // the page then stays where it is.
    const row = this.rows.findIndex(({ post }) => post.id === postId);
    const list = this.element.querySelector<HTMLElement>('core-loading');
    if (row < 0 || !list || this.isDestroyed) return;
    this.openAt = row;
    // With no duration the page jumps. An animation would aim at a place that may still move while
    // the rows settle.
    scrollWhileSettling(list, () =>
      CoreDom.scrollToElement(this.element, `#addon-mod_forum-post-${postId}`, { duration: 0 }),
    );
  }
}

/** Knows which discussion of the list the page shows. */
class AddonModForumDiscussionDiscussionsSwipeManager extends AddonModForumDiscussionsSwipeManager {
  /**
   * Has to give the same path as the list has for the item, or the current one isn't found. With
   * an empty prefix, discussion 12 gives "12".
   */
  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string | null {
    return this.getSource().DISCUSSIONS_PATH_PREFIX + route.params['discussionId'];
  }
}
