/*
 * Shows the dashboard as a list of blocks: those that the site sends, or a fixed pair if they
 * can't be had. A load reads the blocks through a watched request; when the loads manager reports
 * an update, they are read again and reconciled with those on show. Site blocks and fallback
 * blocks both pass through one method that sets the list and what is derived from it, so these
 * stay in step. The subscriptions are made with the page and last until it is destroyed.
 */
import { Component, type OnDestroy, type OnInit, QueryList, ViewChildren } from '@angular/core';
import { CoreLoadsManager } from '@/core/classes/loads-manager';
import { keepBlocks } from '@/core/features/block/classes/keep-blocks';
import { showBlockLoadError } from '@/core/features/block/classes/show-load-error';
import { CoreBlockComponent } from '@/core/features/block/components/block/block';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import type { CoreBlockRecord } from '@/core/features/block/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreTime } from '@/core/singletons/time';
import { CoreCourses } from '../../services/courses';
import { CoreCoursesDashboard } from '../../services/dashboard';

/** The blocks that are shown if the site doesn't send its own. */
const FALLBACK_BLOCKS = ['myoverview', 'timeline'];

/** The page with the blocks that users arrange on the site. */
@Component({
  selector: 'page-core-courses-dashboard',
  templateUrl: './dashboard.html',
  styleUrl: './dashboard.scss',
  standalone: false,
})
export class CoreCoursesDashboardPage implements OnInit, OnDestroy {
  blocks: CoreBlockRecord[] = [];
  /** The first block that can be shown. It is shown at once, and the others when the browser is idle. */
  firstBlock?: CoreBlockRecord;
  hasMainBlocks = false;
  hasSideBlocks = false;
  searchEnabled = false;
  loaded = false;
  userId?: number;

  @ViewChildren(CoreBlockComponent) private blocksComponents?: QueryList<CoreBlockComponent>;

  private isDestroyed = false;
  private readonly siteUpdatedObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => this.loadSearchEnabled(),
    CoreSites.getCurrentSiteId(),
  );
  /**
   * Called after each load, but only the first call sends anything.
   */
  private readonly logView = CoreTime.once(() => void this.sendView());
  private readonly loads = new CoreLoadsManager();
  /** If the update fails, the blocks that are shown stay. */
  private readonly updates = this.loads.onRefreshPage.subscribe(() => void CoreUtils.ignoreErrors(this.updateBlocks()));

  ngOnInit(): void {
    this.loadSearchEnabled();
    void this.loadContent(true);
  }

  ngOnDestroy(): void {
    // A read can outlast the page; the flag keeps its error from being shown on whatever page
    // comes next.
    this.isDestroyed = true;
    this.siteUpdatedObserver.off();
    this.updates.unsubscribe();
  }

  async refreshDashboard(refresher?: HTMLIonRefresherElement): Promise<void> {
    const blocks = this.blocksComponents?.toArray() ?? [];
    // Each block's failure is ignored on its own, so one of them doesn't cut short the wait for
    // the others. The outer wrapper covers the dashboard's own data, and the reload follows in
    // either case.
    await CoreUtils.ignoreErrors(
      Promise.all([
        CoreCoursesDashboard.invalidateDashboardBlocks(),
        ...blocks.map((block) => CoreUtils.ignoreErrors(block.invalidate())),
      ]),
    );
    await this.loadContent();
    await refresher?.complete();
  }

  async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('/courses/list', { params: { mode: 'search' } });
  }

  private loadSearchEnabled(): void {
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
  }

  private async loadContent(firstLoad = false): Promise<void> {
    const [isAvailable, isDisabled] = await Promise.all([
      CoreCoursesDashboard.isAvailable(),
      CoreCoursesDashboard.isDisabled(),
    ]);
    // A dashboard that is available but disabled shows no blocks, and one that isn't available
    // shows the fallback blocks. Otherwise the site's blocks are read, and the fallback blocks
    // step in if that fails.
    if (isAvailable && isDisabled) this.blocks = [];
    else if (!isAvailable || !(await this.loadBlocks(firstLoad))) await this.loadFallbackBlocks();
    this.loaded = true;
    this.logView();
  }

  /** Reads the blocks. Answers whether the site has sent them. */
  private async loadBlocks(firstLoad: boolean): Promise<boolean> {
    this.userId = CoreSites.getCurrentSiteUserId();
    // The watcher ties the request to the page's loads manager and supplies the reading strategy,
    // so the request is made with that strategy and passed through watchRequest.
    const watcher = this.loads.startPageLoad(this, firstLoad);
    const readingStrategy = watcher.getReadingStrategy();
    try {
      const { mainBlocks, sideBlocks } = await watcher.watchRequest(
        CoreCoursesDashboard.getDashboardBlocksObservable({ readingStrategy }),
      );
      await this.showBlocks(mainBlocks, sideBlocks);
      return true;
    } catch (error) {
      if (!this.isDestroyed) showBlockLoadError(error);
      return false;
    }
  }

  /** Replaces the stored blocks by those that the site has now. */
  private async updateBlocks(): Promise<void> {
    const { mainBlocks, sideBlocks } = await CoreCoursesDashboard.getDashboardBlocks();
    // The blocks on show go in with the new ones here, while a normal load replaces the list
    // outright.
    await this.showBlocks(keepBlocks(this.blocks, mainBlocks), sideBlocks);
  }

  private async showBlocks(mainBlocks: CoreBlockRecord[], sideBlocks: CoreBlockRecord[]): Promise<void> {
    // Before the handlers are ready, a supported block could count as unsupported, which would
    // leave firstBlock empty and the flags false.
    await CoreBlockDelegate.whenHandlersUpdated();
    this.showMainBlocks(mainBlocks);
    this.hasSideBlocks = CoreBlockDelegate.hasSupportedBlock(sideBlocks);
  }

  private showMainBlocks(blocks: CoreBlockRecord[]): void {
    this.blocks = blocks;
    // Hidden and unsupported blocks are passed over: with a hidden timeline, an unsupported block
    // and a visible myoverview, in that order, myoverview becomes the first block. Undefined if
    // none qualifies.
    this.firstBlock = blocks.find(({ name, visible }) => visible && CoreBlockDelegate.isBlockSupported(name));
    this.hasMainBlocks = CoreBlockDelegate.hasSupportedBlock(blocks);
  }

  private async loadFallbackBlocks(): Promise<void> {
    await CoreBlockDelegate.whenHandlersUpdated();
    this.showMainBlocks(FALLBACK_BLOCKS.map((name) => ({ name, visible: true })));
  }

  private async sendView(): Promise<void> {
    // Logging starts only after the first content. The site's own log may then fail without
    // stopping the analytics event.
    await afterFirstContent();
    await CoreUtils.ignoreErrors(CoreCourses.logView('dashboard'));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_my_view_page',
      name: Translate.instant('core.courses.mykestro'),
      data: { category: 'course', page: 'dashboard' },
      url: '/my/',
    });
  }
}
