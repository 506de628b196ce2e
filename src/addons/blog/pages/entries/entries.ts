import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CORE_COMMENTS_REFRESH_COMMENTS } from '@/core/features/comments/constants';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_BLOG_COMPONENT, ADDON_BLOG_ENTRIES_PER_PAGE } from '../../constants';
import { AddonBlog } from '../../services/blog';
import type { AddonBlogEntry, AddonBlogFilter } from '../../types';

/** An entry with its author, and the key of who may read it. */
export type AddonBlogEntryToShow = AddonBlogEntry & { user?: CoreUserProfile; publishTranslated: string };

const FILTERS = {
  userId: 'userid',
  courseId: 'courseid',
  cmId: 'cmid',
  entryId: 'entryid',
  groupId: 'groupid',
  tagId: 'tagid',
} as const;
const PUBLISH_KEYS: Partial<Record<string, string>> = {
  draft: 'publishtonoone',
  site: 'publishtosite',
  public: 'publishtoworld',
};

/**
 * What people have written, newest first: on the whole site, in a course, about an activity … With a switch, users see
 * their own entries alone. The site lists these separately, so there are two lists here.
 */
@Component({
  selector: 'page-addon-blog-entries',
  templateUrl: './entries.html',
  styleUrl: './entries.scss',
  standalone: false,
})
export class AddonBlogEntriesPage implements OnInit, OnDestroy {
  readonly component = ADDON_BLOG_COMPONENT;
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  readonly siteHomeId = CoreSites.getCurrentSiteHomeId();
  /** Key of a text. */
  title = '';
  filter: AddonBlogFilter = {};
  contextLevel = 'system';
  contextInstanceId = 0;
  entries: AddonBlogEntryToShow[] = [];
  /** The entries on the screen: all of them, or only those of the user. */
  shownEntries: AddonBlogEntryToShow[] = [];
  loaded = false;
  showMyEntriesToggle = false;
  onlyMyEntries = false;
  commentsEnabled = false;
  tagsEnabled = false;
  /** How many pages of each list were loaded. */
  pageLoaded = 0;
  userPageLoaded = 0;
  canLoadMoreEntries = false;
  canLoadMoreUserEntries = true;
  loadMoreError = false;

  private refreshes = 0;
  private isDestroyed = false;
  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private readonly logView = CoreTime.once((filter: AddonBlogFilter) => this.performLogView(filter));

  /** Whether there is more of what is shown. */
  get canLoadMore(): boolean {
    return this.onlyMyEntries ? this.canLoadMoreUserEntries : this.canLoadMoreEntries;
  }

  ngOnInit(): void {
    new CoreMainMenuDeepLinkManager().treatLink();
    // the router keeps this page when the blog of an author is opened, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => void this.open(params));
  }

  private async open(params: Params): Promise<void> {
    Object.assign(this, {
      filter: {},
      entries: [],
      shownEntries: [],
      loaded: false,
      onlyMyEntries: false,
      contextLevel: 'system',
      contextInstanceId: 0,
      pageLoaded: 0,
      userPageLoaded: 0,
      canLoadMoreEntries: false,
      canLoadMoreUserEntries: true,
      loadMoreError: false,
    });
    // answers that are still on their way belong to the old list, and are dropped
    this.refreshes++;
    // as a tab of a course, the page has the id of the course in its path
    const ownAndInPath = Object.assign(
      {},
      ...this.route.snapshot.pathFromRoot.map((page) => page.params),
      params,
    ) as Params;
    for (const [param, name] of Object.entries(FILTERS)) {
      const value = CoreNavigator.getRouteNumberParam(param, { params: ownAndInPath });
      if (value) this.filter[name] = value;
    }
    const { userid, courseid, cmid, entryid } = this.filter;
    this.title = Object.keys(this.filter).length ? 'addon.blog.blogentries' : 'addon.blog.siteblogheading';
    this.showMyEntriesToggle = !userid && !entryid;
    if (userid && !courseid && !cmid) Object.assign(this, { contextLevel: 'user', contextInstanceId: userid });
    else if (courseid && courseid !== this.siteHomeId)
      Object.assign(this, { contextLevel: 'course', contextInstanceId: courseid });
    this.commentsEnabled = !CoreComments.areCommentsDisabledInSite();
    this.tagsEnabled = CoreTag.areTagsAvailableInSite();
    await this.fetchEntries();
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.isDestroyed = true;
  }

  async onlyMyEntriesToggleChanged(isOn: boolean): Promise<void> {
    this.onlyMyEntries = isOn;
    if (isOn) {
      const count = this.countOwn();
      this.userPageLoaded = Math.floor(count / ADDON_BLOG_ENTRIES_PER_PAGE);
      this.filter = { ...this.filter, userid: this.currentUserId };
      this.updateShown();
      if (!count && this.canLoadMoreUserEntries) await this.loadMore();
    } else {
      this.filter = withoutUser(this.filter);
      this.updateShown();
    }
  }

  async loadMore(done?: () => void): Promise<void> {
    await this.fetchEntries();
    done?.();
  }

  async refresh(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    const all = withoutUser(this.filter);
    await CoreUtils.allPromisesIgnoringErrors([
      ...this.entries.map(({ id, userid }) =>
        CoreComments.invalidateCommentsData('user', userid, ADDON_BLOG_COMPONENT, id, 'format_blog'),
      ),
      AddonBlog.invalidateEntries(this.filter),
      ...(this.showMyEntriesToggle
        ? [AddonBlog.invalidateEntries(all), AddonBlog.invalidateEntries({ ...all, userid: this.currentUserId })]
        : []),
    ]);
    await this.fetchEntries(true);
    // the comments that are on the screen
    CoreEvents.trigger(
      CORE_COMMENTS_REFRESH_COMMENTS,
      { component: ADDON_BLOG_COMPONENT },
      CoreSites.getCurrentSiteId(),
    );
    await refresher?.complete();
  }

  private async fetchEntries(refresh = false): Promise<void> {
    // read now, as the user may flip the switch while the entries are being loaded
    const { filter, onlyMyEntries: isOwn } = this;
    if (refresh) {
      this.pageLoaded = this.userPageLoaded = 0;
      this.refreshes++;
    }
    const page = isOwn ? this.userPageLoaded : this.pageLoaded;
    const { refreshes } = this;
    try {
      const { entries, totalentries } = await AddonBlog.getEntries(filter, page);
      const received = await Promise.all(entries.map((entry) => this.prepare(entry)));
      // the list was refreshed, or another one opened, while this page was being loaded
      if (refreshes !== this.refreshes) return;
      this.loadMoreError = false;
      if (refresh) this.entries = received;
      else
        this.entries = CoreUtils.uniqueArray([...this.entries, ...received], 'id').sort(
          (a, b) => b.created - a.created,
        );

      // The total alone can't tell whether there is more: it may include entries that the site doesn't show, or that
      // are newer than the stored pages. So an empty page ends the list, too.
      if (isOwn) {
        this.userPageLoaded = page + 1;
        this.canLoadMoreUserEntries = entries.length > 0 && totalentries > this.countOwn();
        // the refresh has emptied both lists, so the other one starts at its first page
        if (refresh) Object.assign(this, { canLoadMoreEntries: true, pageLoaded: 0 });
      } else {
        this.pageLoaded = page + 1;
        this.canLoadMoreEntries = entries.length > 0 && totalentries > this.entries.length;
        if (refresh) Object.assign(this, { canLoadMoreUserEntries: true, userPageLoaded: 0 });
      }
      this.updateShown();
      void this.logView(filter);
    } catch (error) {
      if (refreshes !== this.refreshes) return;
      this.loadMoreError = true;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'addon.blog.errorloadentries', true);
    } finally {
      if (refreshes === this.refreshes) this.loaded = true;
    }
  }

  private async prepare(entry: AddonBlogEntry): Promise<AddonBlogEntryToShow> {
    return {
      ...entry,
      publishTranslated: PUBLISH_KEYS[entry.publishstate] ?? 'privacy:unknown',
      summary: CoreTextUtils.replacePluginfileUrls(entry.summary, entry.summaryfiles ?? []),
      user: await CoreUtils.ignoreErrors(CoreUser.getProfile(entry.userid, entry.courseid, true)),
    };
  }

  private countOwn(): number {
    return this.entries.filter(({ userid }) => userid === this.currentUserId).length;
  }

  private updateShown(): void {
    this.shownEntries = this.onlyMyEntries
      ? this.entries.filter(({ userid }) => userid === this.currentUserId)
      : this.entries;
  }

  private async performLogView(filter: AddonBlogFilter): Promise<void> {
    await CoreUtils.ignoreErrors(AddonBlog.logView(filter));
    const { cmid, ...others } = filter;
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_blog_view_entries',
      name: this.title,
      data: { ...filter, category: 'blog' },
      url: CoreUrlUtils.addParamsToUrl('/blog/index.php', { ...others, modid: cmid }),
    });
  }
}

function withoutUser(filter: AddonBlogFilter): AddonBlogFilter {
  const others = { ...filter };
  delete others.userid;
  return others;
}
