import { Directive, EventEmitter, inject, type OnDestroy, type OnInit, Output } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreTime } from '@/core/singletons/time';
import { CoreCourseModuleSummaryComponent, type CoreCourseModuleSummaryResult } from '../components/module-summary/module-summary';
import { COMPLETION_UPDATE_DELAY } from '../constants';
import { CoreCourse } from '../services/course';
import { CoreCourseHelper } from '../services/course-helper';
import { CoreCourseModuleDelegate } from '../services/course-module-delegate';
import { CORE_COURSE_CONTENTS_HOST } from './contents-host';
import { CoreCourseDownloadableModuleComponent } from './downloadable-module-component';
import { isModuleNotFound } from './module-not-found';

export interface CoreCourseAnalyticsOptions {
  /** Default: the name of the activity. */
  name?: string;
  /** What there is to say beside the activity. Also goes into the address, unless that is given. */
  data?: CoreAnalyticsData;
  /** Path of the same page on the site. Default: the activity's own. */
  url?: string;
  /** False when the site has no such page. */
  sendUrl?: boolean;
}

/**
 * Base of the components that show a resource, on a page of its own or as the only content of a course.
 * Those of activities, which have something to send, extend `CoreCourseModuleMainActivityComponent`.
 *
 * A component sets `component`, `pluginName` and `fetchContentDefaultError`, fills `fetchContent`, `invalidateContent` and
 * `logActivity`, calls `loadContent` in its `ngOnInit` after that of this class, and puts its template into
 * `<core-course-activity-frame [activity]="this">`, which shows what all activities have in common.
 */
@Directive()
export class CoreCourseModuleMainResourceComponent extends CoreCourseDownloadableModuleComponent implements OnInit, OnDestroy {
  /** To be emitted with what the site says of the activity. The page takes its title from there. */
  @Output() readonly dataRetrieved = new EventEmitter<{ name?: string }>();

  /** Id of the course module, which files belong to. */
  componentId?: number;
  description?: string;
  /** Whether the description is shown here. Otherwise it is in the summary. */
  displayDescription = true;
  showLoading = true;
  /** Whether there is nothing to show, because the first load has failed. */
  hasFailed = false;
  /** Whether something waits to be sent to the site. */
  hasOffline = false;

  /** The type, such as "page". */
  protected pluginName?: string;
  /** Key of what to say when an error says nothing. */
  protected fetchContentDefaultError = 'core.course.errorgetmodule';
  /** Whether looking at the activity may complete it. */
  protected checkCompletionAfterLog = true;
  /** Whether the site tells what has to be done to complete an activity. */
  protected showCompletion = false;
  protected isCurrentView = false;
  /** The page around, in a course that consists of this activity. */
  protected readonly courseContentsPage = inject(CORE_COURSE_CONTENTS_HOST, { optional: true });
  protected readonly logger = CoreLogger.getInstance(this.constructor.name);
  /** Only the first load that succeeds counts as a view. */
  protected readonly finishSuccessfulFetch = CoreTime.once(() => this.performFinishSuccessfulFetch());
  protected readonly debouncedUpdateModule = CoreUtils.debounce(() => {
    if (this.showCompletion && !this.isDestroyed) void CoreUtils.ignoreErrors(this.fetchModule());
  }, COMPLETION_UPDATE_DELAY);

  private completionObserver?: CoreEventObserver;
  private hasContent = false;

  // What each type fills in.

  /** Reads what the component shows. Only activities get `sync` and `showErrors`. */
  protected fetchContent?(refresh?: boolean, sync?: boolean, showErrors?: boolean): Promise<void>;
  /** Has `fetchContent` ask the site the next time. */
  protected invalidateContent?(): Promise<void>;
  /** Tells the site, and the statistics, that the user looks at the activity. */
  protected logActivity?(): Promise<void>;
  ionViewWillEnter?(): void;
  ionViewWillLeave?(): void;

  ngOnInit(): void {
    const { module } = this;
    this.description = module.description;
    this.componentId = module.id;
    this.courseId ||= module.course;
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

  /** Reads everything again, for a user who has pulled the page down, or has seen nothing yet. */
  async doRefresh(refresher?: CoreRefresher | null, showErrors = false): Promise<void> {
    if (this.courseContentsPage && !CoreCourseModuleDelegate.displayRefresherInSingleActivity(this.module.modname)) {
      await CoreUtils.ignoreErrors(this.courseContentsPage.doRefresh());
    }
    await CoreUtils.ignoreErrors(this.refreshContent(true, showErrors));
    await refresher?.complete();
  }

  /** Reads the activity again some time after the user has marked it as done, or not done. */
  onCompletionChange(): void {
    this.debouncedUpdateModule();
  }

  /** Shows all about the activity, and does what the user chooses there. */
  async openModuleSummary(): Promise<void> {
    const { module, description, component, courseId, hasOffline, displayDescription } = this;
    const result = await CoreDomUtils.openSideModal<CoreCourseModuleSummaryResult>({
      component: CoreCourseModuleSummaryComponent,
      componentProps: {
        moduleId: module.id, module, description, component, courseId, hasOffline, displayOptions: { displayDescription: !displayDescription },
      },
    });
    if (!result || this.showLoading) return;

    this.showLoading = true;
    await this.doRefresh(null, result.action === 'sync');
    this.showLoading = false;
  }

  /** Calls `fetchContent`, and shows what goes wrong. */
  protected async loadContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    if (!this.module) return;
    try {
      await this.fetchContent?.(refresh, sync, showErrors);
      this.hasContent = true;
      this.hasFailed = false;
      this.finishSuccessfulFetch();
    } catch (error) {
      // what is stored may be older than the activity
      if (!refresh && this.isNotFoundError(error) && !CoreSites.getCurrentSite()?.isOfflineDisabled()) return await this.refreshContent(sync);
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
    await CoreUtils.allPromisesIgnoringErrors([this.invalidateContent?.(), this.showCompletion && CoreCourse.invalidateModule(this.module.id)]);
  }

  protected isNotFoundError(error: unknown): boolean {
    return isModuleNotFound(error);
  }

  /** Reads the record of the activity again, and tells the course when the activity was completed meanwhile. */
  protected async fetchModule(): Promise<void> {
    const { courseId, module: { id, completiondata: before } } = this;
    const module = await CoreCourse.getModule(id, courseId);
    await CoreCourseHelper.loadModuleOfflineCompletion(courseId, module);
    this.module = module;

    const { completiondata: now } = module;
    if (!before || !now || before.state === now.state) return;
    await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(courseId));
    CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId, cmId: now.cmid });
  }

  protected async performFinishSuccessfulFetch(): Promise<void> {
    void CoreUtils.ignoreErrors(this.storeModuleViewed()); // a mark on the course page, no more
    await CoreUtils.ignoreErrors(this.logActivity?.());
    if (this.checkCompletionAfterLog) this.checkCompletion();
  }

  protected async storeModuleViewed(): Promise<void> {
    await CoreCourse.storeModuleViewed(this.courseId, this.module.id, { sectionId: this.module.section });
  }

  /** To be called when the user has done something that may complete the activity. */
  protected checkCompletion(): void {
    CoreCourse.checkModuleCompletion(this.courseId, this.module.completiondata);
  }

  /** @param ws The web-service function that tells the site of the same view. */
  protected async analyticsLogEvent(ws: string, { name, data, url, sendUrl = true }: CoreCourseAnalyticsOptions = {}): Promise<void> {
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
