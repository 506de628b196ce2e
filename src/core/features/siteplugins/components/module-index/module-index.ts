/*
 * Finds the handler for the type of an activity and prepares what the content component needs to
 * show it. The schema of the handler also decides which entries the summary offers and how the
 * page behaves. Once content has loaded, the activity is stored as viewed. The summary, the
 * download and the removal of stored data work on the module itself, while a refresh or a call
 * into the template goes through the content component, which is there only after the template has
 * rendered it.
 */
import { Component, Input, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import {
  CoreCourseModuleSummaryComponent,
  type CoreCourseModuleSummaryDisplayOptions,
  type CoreCourseModuleSummaryResult,
} from '@/core/features/course/components/module-summary/module-summary';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsContent, CoreSitePluginsHandlerData } from '../../types';
import {
  type CoreSitePluginsContentLoadedData,
  CoreSitePluginsPluginContentComponent,
} from '../plugin-content/plugin-content';

/** Shows an activity that a plugin brings, on a page of its own or as the only content of a course. */
@Component({ selector: 'core-site-plugins-module-index', templateUrl: './module-index.html', standalone: false })
export class CoreSitePluginsModuleIndexComponent implements OnInit, OnDestroy {
  @Input() module?: CoreCourseModuleData;
  @Input() courseId?: number;
  @Input() pageTitle?: string;

  @ViewChild(CoreSitePluginsPluginContentComponent) content?: CoreSitePluginsPluginContentComponent;

  component?: string;
  method?: string;
  args?: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsContent | null;
  jsData?: Record<string, unknown>;
  preSets?: CoreSiteWSPreSets;
  description?: string;

  // What the summary shows.
  displayOpenInBrowser = true;
  displayDescription = true;
  displayRefresh = true;
  displayPrefetch = true;
  displaySize = true;
  displayGrades = false;
  /**
   * No setting of the handler changes this, so it stays off unless other code sets it.
   */
  displayBlog = false;

  /** Whether the page can be pulled down. */
  ptrEnabled = true;
  /** Whether the way to the next activity comes up at the end of the page. */
  collapsibleFooterAppearOnBottom = true;
  /**
   * Lets work that is still running find out that the user has left the page.
   */
  isDestroyed = false;

  ngOnInit(): void {
    const { module, courseId } = this;
    if (!module) return;

    // Set before the handler is looked up, so the summary has the description even when there is
    // no handler.
    this.description = module.description;
    const handler = CoreSitePlugins.getSitePluginHandler(CoreCourseModuleDelegate.getHandlerName(module.modname));
    if (!handler) return;
    this.component = handler.plugin.component;
    this.method = handler.handlerSchema.method;
    this.args = { courseid: courseId, cmid: module.id };
    this.initResult = handler.initResult;
    this.preSets = { componentId: module.id };
    this.jsData = { module, courseId };
    // Without a handler this is not reached, and the options keep the values they start with.
    this.readDisplayOptions(handler.handlerSchema);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  async doRefresh(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    // The content stays on the screen while it is read again, since the refresher already shows
    // that something is going on.
    try {
      await this.content?.refreshContent(false);
    } finally {
      // Closes the refresher after a failure too, as it would otherwise keep spinning. The error
      // still reaches the caller.
      await refresher?.complete();
    }
  }

  contentLoaded({ success }: CoreSitePluginsContentLoadedData): void {
    const { module, courseId } = this;
    // Content that failed to load does not count as a view. A refresh that succeeds does, as only
    // the success is looked at.
    if (!success || !module) return;
    const viewed = CoreCourse.storeModuleViewed(courseId ?? module.course, module.id, { sectionId: module.section });
    // this only marks the activity on the course page
    void CoreUtils.ignoreErrors(viewed);
  }

  contentLoading(): void {
    // the content shows itself that it is loading
  }

  expandDescription(): void {
    void this.openModuleSummary();
  }

  /** Shows all about the activity, and does what the user chooses there. */
  async openModuleSummary(): Promise<void> {
    const { module, description, component, courseId } = this;
    if (!module) return;

    const result = await CoreDomUtils.openSideModal<CoreCourseModuleSummaryResult>({
      component: CoreCourseModuleSummaryComponent,
      componentProps: {
        moduleId: module.id,
        module,
        description,
        component,
        courseId,
        displayOptions: this.getDisplayOptions(),
      },
    });
    // The side modal may close without a result, and then nothing happens. While the first load is
    // still running there is nothing to refresh. A load that failed also counts as loaded, so the
    // user can try again from here. Passing true shows the spinner, as no refresher is on the
    // screen in this case.
    if (result?.action === 'refresh' && this.content?.dataLoaded) await this.content.refreshContent(true);
  }

  /** Makes the activity available offline. */
  async prefetch(): Promise<void> {
    const { module } = this;
    if (!module) return;
    const courseId = this.courseId ?? module.course;
    try {
      // The size has to be known before the user can be asked about it. If either step rejects,
      // the download does not start and the error goes to the catch below.
      await CoreDomUtils.confirmDownloadSize(
        await CoreCourseModulePrefetchDelegate.getModuleDownloadSize(module, courseId, true),
      );
      await CoreCourseModulePrefetchDelegate.prefetchModule(module, courseId, true);
    } catch (error) {
      // An error would only disturb a user who is already on another page. Leaving the page does
      // not stop the download itself, it only silences this message.
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  /** Frees the room that the activity takes on the device. */
  async removeFiles(): Promise<void> {
    const { module } = this;
    if (!module) return;
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', { name: module.name });
    } catch {
      // the user has thought better of it
      return;
    }

    // Reached only after the user has confirmed. The course of the module itself stands in when
    // the host gave no course id.
    await CoreDomUtils.showOperationModals('core.loading', true, () =>
      CoreCourseHelper.removeModuleStoredData(module, this.courseId ?? module.course),
    );
  }

  /** Calls a function of the template's component, if it has it. */
  callComponentFunction<T = unknown>(name: string, params?: readonly unknown[]): T | undefined {
    // The result is undefined as long as the content component is not there, so callers must be
    // ready for that.
    return this.content?.callComponentFunction<T>(name, params);
  }

  private readDisplayOptions(schema: CoreSitePluginsHandlerData): void {
    // Options read with this are on unless the handler turns them off with a false or zero value.
    // The grades work the other way round and have to be turned on.
    const isNotOff = (value: unknown): boolean => !CoreUtils.isFalseOrZero(value);
    this.displayOpenInBrowser = isNotOff(schema.displayopeninbrowser);
    this.displayDescription = isNotOff(schema.displaydescription);
    this.displayRefresh = isNotOff(schema.displayrefresh);
    this.displayPrefetch = isNotOff(schema.displayprefetch);
    this.displaySize = isNotOff(schema.displaysize);
    this.displayGrades = CoreUtils.isTrueOrOne(schema.displaygrades);
    this.ptrEnabled = isNotOff(schema.ptrenabled);
    // A handler that sets "isresource" to zero turns this off, and one that leaves it out keeps it
    // on.
    this.collapsibleFooterAppearOnBottom = isNotOff(schema.isresource);
  }

  private getDisplayOptions(): CoreCourseModuleSummaryDisplayOptions {
    const {
      displayOpenInBrowser,
      displayDescription,
      displayRefresh,
      displayPrefetch,
      displaySize,
      displayBlog,
      displayGrades,
    } = this;
    return {
      displayOpenInBrowser,
      displayDescription,
      displayRefresh,
      displayPrefetch,
      displaySize,
      displayBlog,
      displayGrades,
    };
  }
}
