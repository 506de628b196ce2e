import { Directive, EventEmitter, inject, type OnDestroy, type OnInit, Output } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreTime } from '@/core/singletons/time';
import {
  CoreCourseModuleSummaryComponent,
  type CoreCourseModuleSummaryResult,
} from '../components/module-summary/module-summary';
import { COMPLETION_UPDATE_DELAY } from '../constants';
import { CoreCourse } from '../services/course';
import { CoreCourseHelper } from '../services/course-helper';
import { CoreCourseModuleDelegate } from '../services/course-module-delegate';
import { CORE_COURSE_CONTENTS_HOST } from './contents-host';
import { CoreCourseDownloadableModuleComponent } from './downloadable-module-component';
import { isModuleNotFound } from './module-not-found';

export interface CoreCourseAnalyticsOptions {
  /** The name of the viewed item; that of the activity by default. */
  name?: string;
  /** Further data about the view. They are also added to the address, unless `url` is set. */
  data?: CoreAnalyticsData;
  /** Path of the same page on the site; the activity's main page by default. */
  url?: string;
  /** False when the site doesn't have such a page. */
  sendUrl?: boolean;
}

/**
 * Base of the components that show a resource, on a page of its own or as the only content of a course.
 * Those of activities, which have something to send, extend `CoreCourseModuleMainActivityComponent`.
 *
 * A component sets `component`, `pluginName` and `fetchContentDefaultError`, fills `fetchContent`, `invalidateContent`
 * and `logActivity`, calls `loadContent` in its `ngOnInit` after that of this class, and puts its template into
 * `<core-course-activity-frame [activity]="this">`, which shows what all activities have in common.
 */
@Directive()
export class CoreCourseModuleMainResourceComponent
  extends CoreCourseDownloadableModuleComponent
  implements OnInit, OnDestroy
{
  /** Emits the data that the site has sent about the activity. The page shows their name as its title. */
  @Output() readonly dataRetrieved = new EventEmitter<{ name?: string }>();

  /** Id of the course module, to which files belong. */
  componentId?: number;
  description?: string;
  /** Whether the description is shown above the activity. Otherwise, it is in the summary. */
  displayDescription = true;
  showLoading = true;
  /** Whether the first load has failed, so that there is nothing to show. */
  hasFailed = false;
  /** Whether changes wait on the device to be sent. */
  hasOffline = false;

  /** The type of the activity, such as "page". */
  protected pluginName?: string;
  /** Key of the message for errors that don't have one. */
  protected fetchContentDefaultError = 'core.course.errorgetmodule';
  /** Whether the activity may count as completed after it was viewed. */
  protected checkCompletionAfterLog = true;
  /** Whether the site tells what has to be done to complete the activity. */
  protected showCompletion = false;
  protected isCurrentView = false;
  /** The course page around this component, in a course that consists of this activity only. */
  protected readonly courseContentsPage = inject(CORE_COURSE_CONTENTS_HOST, { optional: true });
  protected readonly logger = CoreLogger.getInstance(this.constructor.name);
  /** A view is only logged after the first successful load. */
  protected readonly finishSuccessfulFetch = CoreTime.once(() => this.performFinishSuccessfulFetch());
  protected readonly debouncedUpdateModule = CoreUtils.debounce(() => {
    if (this.showCompletion && !this.isDestroyed) void CoreUtils.ignoreErrors(this.fetchModule());
  }, COMPLETION_UPDATE_DELAY);

  private completionObserver?: CoreEventObserver;
  private hasContent = false;

  // Each type overrides these.

  /** Reads the data that the component shows. `sync` and `showErrors` are only passed to activities. */
  protected fetchContent?(refresh?: boolean, sync?: boolean, showErrors?: boolean): Promise<void>;
  /** Makes the stored data old, so that `fetchContent` asks the site again. */
  protected invalidateContent?(): Promise<void>;
  /** Logs on the site, and in the statistics, that the user has viewed the activity. */
  protected logActivity?(): Promise<void>;
  ionViewWillEnter?(): void;
  ionViewWillLeave?(): void;

  ngOnInit(): void {
    const { module } = this;
    this.description = module.description;
    this.componentId = module.id;
    this.courseId ||= module.course;
    // the calendar reminds of activities, too, and only knows their addresses
    if (module.url) CoreReminders.clearDue({ url: module.url });
    this.showCompletion = CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('3.11');
    if (!this.showCompletion) return;

    void CoreUtils.ignoreErrors(CoreCourseHelper.loadModuleOfflineCompletion(this.courseId, module));
    this.completionObserver = CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, async ({ cmId }) => {
      if (cmId !== this.module.id) return;
      await CoreUtils.ignoreErrors(CoreCourse.invalidateModule(cmId));
      await CoreUtils.ignoreErrors(this.fetchModule());
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.completionObserver?.off();
  }

  ionViewDidEnter(): void {
    this.isCurrentView = true;
  }

  ionViewDidLeave(): void {
    this.isCurrentView = false;
  }

  /** Reads everything again. Called when the user pulls the page down, or taps "Try again". */
  async doRefresh(refresher?: CoreRefresher | null, showErrors = false): Promise<void> {
    if (this.courseContentsPage && !CoreCourseModuleDelegate.displayRefresherInSingleActivity(this.module.modname)) {
      await CoreUtils.ignoreErrors(this.courseContentsPage.doRefresh());
    }
    await CoreUtils.ignoreErrors(this.refreshContent(true, showErrors));
    await refresher?.complete();
  }

  /** Called when the user has marked the activity as done or not done. The activity is read again a moment later. */
  onCompletionChange(): void {
    this.debouncedUpdateModule();
  }

  /** Opens the summary of the activity. If the user has refreshed or synced there, the activity is read again. */
  async openModuleSummary(): Promise<void> {
    const { module, description, component, courseId, hasOffline, displayDescription } = this;
    const result = await CoreDomUtils.openSideModal<CoreCourseModuleSummaryResult>({
      component: CoreCourseModuleSummaryComponent,
      componentProps: {
        moduleId: module.id,
        module,
        description,
        component,
        courseId,
        hasOffline,
        displayOptions: { displayDescription: !displayDescription },
      },
    });
    if (!result || this.showLoading) return;

    this.showLoading = true;
    await this.doRefresh(null, result.action === 'sync');
    this.showLoading = false;
  }

  /** Calls `fetchContent`, and shows its errors. */
  protected async loadContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    if (!this.module) return;
    try {
      await this.fetchContent?.(refresh, sync, showErrors);
      this.hasContent = true;
      this.hasFailed = false;
      this.finishSuccessfulFetch();
    } catch (error) {
      // the stored list of activities may be older than this activity, so it is read again from the site
      if (!refresh && this.isNotFoundError(error) && !CoreSites.getCurrentSite()?.isOfflineDisabled())
        return await this.refreshContent(sync);
      this.hasFailed = !this.hasContent;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    } finally {
      this.showLoading = false;
    }
  }

  protected async refreshContent(sync = false, showErrors = false): Promise<void> {
    if (!this.module) return;
    await this.invalidateAll();
    if (this.showCompletion) void CoreUtils.ignoreErrors(this.fetchModule());
    await this.loadContent(true, sync, showErrors);
  }

  protected async invalidateAll(): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      this.invalidateContent?.(),
      this.showCompletion && CoreCourse.invalidateModule(this.module.id),
    ]);
  }

  protected isNotFoundError(error: unknown): boolean {
    return isModuleNotFound(error);
  }

  /** Reads the activity's record again. If the activity was completed meanwhile, the course page is told. */
  protected async fetchModule(): Promise<void> {
    const {
      courseId,
      module: { id, completiondata: before },
    } = this;
    const module = await CoreCourse.getModule(id, courseId);
    await CoreCourseHelper.loadModuleOfflineCompletion(courseId, module);
    this.module = module;

    const { completiondata: now } = module;
    if (!before || !now || before.state === now.state) return;
    await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(courseId));
    CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId, cmId: now.cmid });
  }

  protected async performFinishSuccessfulFetch(): Promise<void> {
    // this is only used for a mark on the course page, so errors don't matter
    void CoreUtils.ignoreErrors(this.storeModuleViewed());
    await CoreUtils.ignoreErrors(this.logActivity?.());
    if (this.checkCompletionAfterLog) this.checkCompletion();
  }

  protected async storeModuleViewed(): Promise<void> {
    await CoreCourse.storeModuleViewed(this.courseId, this.module.id, { sectionId: this.module.section });
  }

  /** To be called after an action that may complete the activity. */
  protected checkCompletion(): void {
    CoreCourse.checkModuleCompletion(this.courseId, this.module.completiondata);
  }

  /** @param ws Name of the web-service function that logs the same view on the site. */
  protected async analyticsLogEvent(
    ws: string,
    { name, data, url, sendUrl = true }: CoreCourseAnalyticsOptions = {},
  ): Promise<void> {
    const { module, pluginName } = this;
    if (pluginName) url ??= CoreUrlUtils.addParamsToUrl(`/mod/${pluginName}/view.php?id=${module.id}`, data);
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: name || module.name,
      data: { id: module.instance, category: pluginName, ...data },
      url: sendUrl ? url : undefined,
    });
  }
}
