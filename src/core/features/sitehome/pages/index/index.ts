/*
 * Shows the front page of the current site: the entries chosen in its settings, one course
 * section, the news forum and a mark for blocks. Each load goes through `loadContent`, which is
 * run at the start, by `doRefresh` and whenever the loads manager asks for it. It takes the
 * entries from the stored config and shares a single sections request between the section and the
 * news forum. A failed section is reported but leaves the entries in place. Params of the route
 * can also open an activity or a block on top of the page.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreLoadsManager } from '@/core/classes/loads-manager';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteConfig } from '@/core/classes/site/types';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreBlockSideBlocksComponent } from '@/core/features/block/components/side-blocks/side-blocks';
import { CoreBlockHelper } from '@/core/features/block/services/block-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type {
  CoreCourseModuleData,
  CoreCourseSection,
  CoreCourseSectionWithStatus,
} from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationOptions, type CoreNavigationParams, CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreTime } from '@/core/singletons/time';
import { CoreSiteHome, type CoreSiteHomeItem } from '../../services/sitehome';

/** Used when the settings of the site can't be read. */
const DEFAULT_CONFIG: CoreSiteConfig = { numsections: '1' };

/** The front page of the site. */
@Component({
  selector: 'page-core-sitehome-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class CoreSiteHomeIndexPage implements OnInit, OnDestroy {
  /**
   * Initializers run from top to bottom, and later fields use this one, as `updates` uses `loads`.
   * Keep that order.
   */
  readonly currentSite: CoreSite = CoreSites.getRequiredCurrentSite();
  readonly siteHomeId = this.currentSite.getSiteHomeId();
  items: CoreSiteHomeItem[] = [];
  section?: CoreCourseSectionWithStatus;
  newsForumModule?: CoreCourseModuleData;
  hasContent = false;
  hasBlocks = false;
  /**
   * Tells about the latest load of the section. After a failed refresh it is true while `section`
   * still holds what was loaded before.
   */
  hasFailed = false;
  dataLoaded = false;
  searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();

  private readonly route = inject(ActivatedRoute);
  private readonly siteUpdatedObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    () => {
      // Settings can change while the page is open, so this is worked out again for each update of
      // this site.
      this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
    },
    this.currentSite.getId(),
  );
  private paramsSubscription?: Subscription;
  private readonly loads = new CoreLoadsManager();
  private readonly updates = this.loads.onRefreshPage.subscribe(() => void this.loadContent());

  /**
   * Runs at most once per page, so refreshes don't count as new views. An error while telling the
   * site is ignored, so the analytics event is still sent.
   */
  private readonly logView = CoreTime.once(async () => {
    await CoreUtils.ignoreErrors(CoreCourse.logView(this.siteHomeId));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_course_view_course',
      name: this.currentSite.getInfo()?.sitename ?? '',
      data: { id: this.siteHomeId, category: 'course' },
      url: '/?redirect=0',
    });
  });

  ngOnInit(): void {
    this.openModule();
    // The `finally` ends the loading state after a failure too.
    void this.loadContent(true).finally(() => (this.dataLoaded = true));
    // Reports the params the page was opened with as well as later ones. A link to another block
    // thus works while this page is already there.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => {
      void this.openFocusedInstance(params);
    });
  }

  /**
   * These subscriptions aren't tied to the component, so without this they would go on calling a
   * destroyed page.
   */
  ngOnDestroy(): void {
    this.siteUpdatedObserver.off();
    this.updates.unsubscribe();
    this.paramsSubscription?.unsubscribe();
  }

  async doRefresh(refresher?: CoreRefresher): Promise<void> {
    const { currentSite, siteHomeId, section } = this;
    // What is stored has to be invalidated before the content is loaded again. Errors are ignored,
    // so one failed step doesn't stop the reload. The config is also fetched and set here because
    // `loadContent` reads just the stored one and would otherwise show the old entries.
    await CoreUtils.allPromisesIgnoringErrors([
      CoreCourse.invalidateSections(siteHomeId),
      currentSite.invalidateConfig().then(async () => currentSite.setConfig(await currentSite.getConfig())),
      CoreCourse.invalidateCourseBlocks(siteHomeId),
      section?.modules.length && CoreCourseModulePrefetchDelegate.invalidateModules(section.modules, siteHomeId),
    ]);
    await this.loadContent();
    // Comes last, so the refresher stays until the new content is in place.
    await refresher?.complete();
  }

  async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'search' } });
  }

  async openAvailableCourses(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'all' } });
  }

  async openMyCourses(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'my' } });
  }

  async openCourseCategories(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/categories');
  }

  /** If the page was opened for an activity, opens the activity. This page goes on loading behind it. */
  private openModule(): void {
    const module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module', { route: this.route });
    if (!module) return;
    const modParams = CoreNavigator.getRouteParam<CoreNavigationParams>('modParams', { route: this.route });
    // Complete navigation options win. Otherwise plain params are wrapped, so { a: 1 } becomes {
    // params: { a: 1 } }. With neither, the module opens without options.
    const modNavOptions =
      CoreNavigator.getRouteParam<CoreNavigationOptions>('modNavOptions', { route: this.route }) ??
      (modParams && { params: modParams });
    void CoreCourseHelper.openModule(module, this.siteHomeId, { modNavOptions });
  }

  private async openFocusedInstance(params: Params): Promise<void> {
    const initialBlockInstanceId = CoreNavigator.getRouteNumberParam('blockInstanceId', { params });
    // A missing ID and 0 both mean that no block was asked for.
    if (!initialBlockInstanceId) return;
    await CoreDomUtils.openSideModal({
      component: CoreBlockSideBlocksComponent,
      componentProps: { contextLevel: 'course', instanceId: this.siteHomeId, initialBlockInstanceId },
    });
  }

  private async loadContent(firstLoad = false): Promise<void> {
    // The watcher has to exist before the request, as it gives the reading strategy and follows
    // the request for updates.
    const watcher = this.loads.startPageLoad(this, firstLoad);
    const options = { excludeContents: true, readingStrategy: watcher.getReadingStrategy() };
    const sections = watcher.watchRequest(CoreCourse.getSectionsObservable(this.siteHomeId, options));
    // Not awaited, so looking for blocks doesn't hold up the content. `hasBlocks` may change after
    // the load has ended.
    void CoreBlockHelper.hasCourseBlocks(this.siteHomeId).then((hasBlocks) => {
      this.hasBlocks = hasBlocks;
    });
    // Without a stored config, the default leaves `items` empty but still lets the section show.
    const config = this.currentSite.getStoredConfig() ?? DEFAULT_CONFIG;
    this.items = CoreSiteHome.getFrontPageItems(config['frontpageloggedin']);
    // Both run at the same time on the same sections promise. `loadSection` handles its own
    // errors, and those of the news forum are ignored, so neither stops the other. The forum's
    // result reaches the page through `newsForumModule`, so just the first answer is kept.
    const [hasSectionContent] = await Promise.all([
      this.loadSection(sections, !!config['numsections']),
      this.items.includes('NEWS_ITEMS') && CoreUtils.ignoreErrors(this.loadNewsForum(sections)),
    ]);
    // One entry is enough, even if the section is empty or failed.
    this.hasContent = this.items.length > 0 || hasSectionContent;
  }

  private async loadNewsForum(sections: Promise<CoreCourseSection[]>): Promise<void> {
    const { cmid, course } = await CoreSiteHome.getNewsForum(this.siteHomeId);
    // Looks for the forum among the modules already requested. A separate request is needed only
    // if it isn't there.
    const known = CoreCourse.getSectionsModules(await sections).find(({ id }) => id === cmid);
    // A copy, because `handlerData` is set below and the original belongs to the sections that
    // `loadSection` works on.
    const module = known ? { ...known } : await CoreCourse.getModule(cmid, course);
    module.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(
      module.modname,
      module,
      this.siteHomeId,
      undefined,
      true,
    );
    // Set last, so the template doesn't get the module before its handler data.
    this.newsForumModule = module;
  }

  /** Loads the section of the front page. Answers whether it has content. */
  private async loadSection(sections: Promise<CoreCourseSection[]>, isShown: boolean): Promise<boolean> {
    try {
      // Compares the section's number, not its ID or its place in the list.
      const section = (await sections).find((candidate) => candidate.section === 1);
      if (isShown && section) {
        const treated = await CoreCourseHelper.addHandlerDataForModules(
          [section],
          this.siteHomeId,
          undefined,
          undefined,
          true,
        );
        this.section = treated.sections[0];
      } else {
        // Clears a section from an earlier load, for example after the setting was switched off.
        this.section = undefined;
      }
      this.hasFailed = false;
      // Reached when the sections could be read, even if none is shown. Not awaited, so logging
      // doesn't delay the page.
      this.logView();
    } catch (error) {
      this.hasFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.couldnotloadsectioncontent', true);
    }
    // Reads the field, not the result of this load. After a failure, a section loaded earlier
    // still counts; on a first load that fails, the answer is false.
    return !!this.section?.hasContent;
  }
}
