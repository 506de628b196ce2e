import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { showBlockLoadError } from '@/core/features/block/classes/show-load-error';
import { CoreBlockComponent } from '@/core/features/block/components/block/block';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import type { CoreBlockRecord } from '@/core/features/block/types';
import type { CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper';
import { CoreMainMenuDeepLinkManager } from '@/core/features/mainmenu/classes/deep-link-manager';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { CoreCourses } from '../../services/courses';
import { CoreCoursesDashboard, CoreCoursesDashboardProvider } from '../../services/dashboard';

const OVERVIEW = 'myoverview';

/** The members of the block with the overview that the page uses. */
interface OverviewComponent {
  filteredCourses: unknown[];
  prefetchCoursesData: CoreCourseDownloadStatusInfo;
  prefetchCourses(): Promise<void>;
}

/**
 * The user's courses, as a tab of the main menu. It shows the overview block of the site, with the app's own header.
 */
@Component({
  selector: 'page-core-courses-my',
  templateUrl: './my.html',
  styleUrl: './my.scss',
  providers: [CoreLoadsManager],
  standalone: false,
})
export class CoreCoursesMyPage implements OnInit, OnDestroy {
  siteName = '';
  downloadCoursesEnabled = false;
  loaded = false;
  readonly myPageCourses = CoreCoursesDashboardProvider.MY_PAGE_COURSES;
  hasSideBlocks = false;
  readonly userId = CoreSites.getCurrentSiteUserId();
  loadedBlock?: CoreBlockRecord;

  @ViewChild(CoreBlockComponent) private block?: CoreBlockComponent;

  /** Whether the site has sent the settings of that block. */
  private hasOverview = false;
  private readonly loadsManager = inject(CoreLoadsManager);
  private readonly firstLoad = new CorePromisedValue<void>();
  private readonly logView = CoreTime.once(() => void this.sendView());
  private readonly siteUpdatedObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => this.loadSite(),
    CoreSites.getCurrentSiteId(),
  );
  /** While the new data are loaded, the old ones stay. */
  private readonly refreshes = this.loadsManager.onRefreshPage.subscribe(() => void this.loadContent());

  /** The component that shows the overview. Undefined until it is created. */
  get myOverviewBlock(): OverviewComponent | undefined {
    return this.hasOverview ? (this.block?.dynamicComponent?.instance as OverviewComponent | undefined) : undefined;
  }

  ngOnInit(): void {
    this.loadSite();
    new CoreMainMenuDeepLinkManager().treatLink();
    void this.loadContent(true);
  }

  ngOnDestroy(): void {
    this.siteUpdatedObserver.off();
    this.refreshes.unsubscribe();
  }

  /** Ends after the first load. */
  ready(): Promise<void> {
    return this.firstLoad;
  }

  async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(
      Promise.all([
        CoreCoursesDashboard.invalidateDashboardBlocks(getPageName()),
        CoreUtils.ignoreErrors(this.block?.invalidate()),
      ]),
    );
    await this.loadContent();
    await refresher?.complete();
  }

  private loadSite(): void {
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
    void CoreSites.getRequiredCurrentSite()
      .getSiteName()
      .then((name) => (this.siteName = name ?? ''));
  }

  private async loadContent(firstLoad = false): Promise<void> {
    const watcher = this.loadsManager.startPageLoad(this, firstLoad);
    const [isAvailable, isDisabled] = await Promise.all([
      CoreCoursesDashboard.isAvailable(),
      CoreCourses.isMyCoursesDisabled(),
    ]);
    if (isAvailable && isDisabled) this.loadedBlock = undefined;
    else if (!isAvailable || !(await this.loadBlocks(watcher))) this.loadedBlock = createOverviewBlock();
    this.loaded = true;
    this.firstLoad.resolve();
    this.logView();
  }

  /** Reads the block. Answers whether the site has sent it. */
  private async loadBlocks(watcher: CoreLoadWatcher): Promise<boolean> {
    const myPage = getPageName();
    try {
      const { mainBlocks, sideBlocks } = await watcher.watchRequest(
        CoreCoursesDashboard.getDashboardBlocksObservable({ myPage, readingStrategy: watcher.getReadingStrategy() }),
      );
      await CoreBlockDelegate.whenHandlersUpdated();
      const found = [...mainBlocks, ...sideBlocks].find(({ name }) => name === OVERVIEW);
      this.loadedBlock = found ?? (myPage ? undefined : createOverviewBlock());
      this.hasSideBlocks = !!myPage && CoreBlockDelegate.hasSupportedBlock(sideBlocks);

      this.hasOverview = !!found;
      return true;
    } catch (error) {
      showBlockLoadError(error);
      return false;
    }
  }

  private async sendView(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreCourses.logView('my'));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_my_view_page',
      name: Translate.instant('core.courses.mycourses'),
      data: { category: 'course', page: 'my' },
      url: '/my/courses.php',
    });
  }
}

/** An overview without settings of the site. Each call creates a new object, which makes the block load again. */
function createOverviewBlock(): CoreBlockRecord {
  return { name: OVERVIEW, visible: true };
}

/** The page of the site that has the overview. On older sites, that is the dashboard, for which no name is sent. */
function getPageName(): string | undefined {
  return CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.0')
    ? CoreCoursesDashboardProvider.MY_PAGE_COURSES
    : undefined;
}
