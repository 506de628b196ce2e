import { Directive, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { IonContent } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleSyncResult } from '../services/course-module-prefetch-delegate';
import { CoreCourseModuleMainResourceComponent } from './main-resource-component';

/** Time for a page that was left to let go of its activity, in milliseconds. */
const EDITOR_TIMEOUT = 2000;

/**
 * Base of the components that show an activity. Beside what `CoreCourseModuleMainResourceComponent` asks for, they fill `sync`,
 * and with `syncEventName` also `isRefreshSyncNeeded`.
 */
@Directive()
export class CoreCourseModuleMainActivityComponent extends CoreCourseModuleMainResourceComponent implements OnInit, OnDestroy {
  /** Id of the group that the user looks at. */
  @Input() group?: number;

  /** Name of the type in the user's language. */
  moduleName = '';

  /** Event that tells that data of the type were sent to the site in the background. */
  protected syncEventName?: string;
  /** What scrolls. */
  protected readonly content = inject(IonContent, { optional: true });
  private syncObserver?: CoreEventObserver;
  protected isSyncing = false;

  /** Whether data that were sent in the background concern what is shown. */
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
    if (isNeeded && !this.isSyncing) void this.showLoadingAndRefresh(false); // a load that syncs first reads all after that
  }

  /** Sends what waits on the device. To be filled by each type. */
  protected async sync(): Promise<CoreCourseModuleSyncResult> {
    return { updated: false, warnings: [] };
  }

  protected hasSyncSucceed(result: CoreCourseModuleSyncResult): boolean {
    return result.updated;
  }

  /** Sends what waits on the device, and shows what the site says of it. Answers whether something was sent; never fails. */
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
   * Waits until no page works on the activity any more, which would keep it from being synced. A page that the user has left goes a
   * moment after this one has come back.
   *
   * @param id By which pages block the activity.
   */
  protected async whenEditorIsGone(id: number | string): Promise<void> {
    const gone = CoreUtils.waitFor(() => !CoreSync.isBlocked(this.component ?? '', id, this.siteId));
    await CoreUtils.timeoutPromise(gone, EDITOR_TIMEOUT).catch(() => gone.cancel()); // another one may be open in another tab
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
