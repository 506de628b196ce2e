import { Directive, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleSyncResult } from '../services/course-module-prefetch-delegate';
import { CoreCourseModuleMainResourceComponent } from './main-resource-component';

/** How long to wait until a page that was left has stopped blocking the activity, in milliseconds. */
const EDITOR_TIMEOUT = 2000;

/**
 * Base of the components that show an activity. Besides the members that `CoreCourseModuleMainResourceComponent` needs,
 * they override `sync`. If they set `syncEventName`, they also have `isRefreshSyncNeeded`.
 */
@Directive()
export class CoreCourseModuleMainActivityComponent
  extends CoreCourseModuleMainResourceComponent
  implements OnInit, OnDestroy
{
  /** Id of the selected group. */
  @Input() group?: number;

  /** Name of the activity's type in the user's language. */
  moduleName = '';

  /** Name of the event that tells that changes of this type were sent in the background. */
  protected syncEventName?: string;
  /** The element that scrolls. */
  protected readonly content = inject(IonContent, { optional: true });
  private readonly path = CoreNavigator.getRouteFullPath(inject(ActivatedRoute, { optional: true })?.snapshot ?? null);
  private syncObserver?: CoreEventObserver;
  protected isSyncing = false;

  /**
   * Whether the user is on the page of this activity, and not on the way to another one. Asked before anything opens by
   * itself: he may have gone on while it was loading.
   */
  protected get isInSight(): boolean {
    return !this.isDestroyed && CoreNavigator.getDestination() === this.path;
  }

  /** Whether an event about sent changes is about the activity that is shown. */
  protected isRefreshSyncNeeded?(syncEventData: unknown): boolean;

  override ngOnInit(): void {
    super.ngOnInit();
    this.hasOffline = false;
    this.moduleName = CoreCourse.translateModuleName(this.pluginName || this.moduleName);
    if (!this.syncEventName) return;
    this.syncObserver = CoreEvents.on(this.syncEventName, (data) => this.autoSyncEventReceived(data), this.siteId);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.syncObserver?.off();
  }

  protected autoSyncEventReceived(syncEventData: unknown): void {
    const isNeeded = this.isRefreshSyncNeeded?.(syncEventData);
    // during its own sync, the component reads everything again after it
    if (isNeeded && !this.isSyncing) void this.showLoadingAndRefresh(false);
  }

  /** Sends the changes that wait on the device. Each type of activity overrides this. */
  protected async sync(): Promise<CoreCourseModuleSyncResult> {
    return { updated: false, warnings: [] };
  }

  protected hasSyncSucceed(result: CoreCourseModuleSyncResult): boolean {
    return result.updated;
  }

  /**
   * Sends the changes that wait on the device, and shows the site's warnings. Answers whether something was sent. Never
   * fails.
   */
  protected async syncActivity(showErrors = false): Promise<boolean> {
    this.isSyncing = true;
    try {
      const result = await this.sync();
      void CoreRefusedWork.showWarnings(result.warnings ?? [], this.siteId);
      return this.hasSyncSucceed(result);
    } catch (error) {
      if (showErrors) void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      return false;
    } finally {
      this.isSyncing = false;
    }
  }

  /**
   * Waits until no page edits the activity, as it can't be synced before. A page that the user has left is removed a
   * moment after this page has appeared again.
   *
   * @param id The id with which pages block the activity.
   */
  protected async whenEditorIsGone(id: number | string): Promise<void> {
    const gone = CoreUtils.waitFor(() => !CoreSync.isBlocked(this.component ?? '', id, this.siteId));
    // the activity may also be edited in another tab, which doesn't end by itself
    await CoreUtils.timeoutPromise(gone, EDITOR_TIMEOUT).catch(() => gone.cancel());
  }

  protected async showLoadingAndFetch(sync = false, showErrors = false): Promise<void> {
    this.startLoading();
    await this.loadContent(false, sync, showErrors);
  }

  protected async showLoadingAndRefresh(sync = false, showErrors = false): Promise<void> {
    this.startLoading();
    await this.refreshContent(sync, showErrors);
  }

  protected override async refreshContent(sync = false, showErrors = false): Promise<void> {
    if (!this.module) return;
    await this.invalidateAll();
    await this.loadContent(true, sync, showErrors);
  }

  protected override async loadContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    if (refresh && this.module && this.showCompletion) await CoreUtils.ignoreErrors(this.fetchModule());
    await super.loadContent(refresh, sync, showErrors);
  }

  private startLoading(): void {
    this.showLoading = true;
    void this.content?.scrollToTop();
  }
}
