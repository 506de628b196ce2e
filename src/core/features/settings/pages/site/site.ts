/*
 * Shows the preference entries of the current site, the work that was refused, and a way to sync
 * the site. Once the view exists, the page loads the entries and opens the one that the route
 * names, or else leaves the start to the list manager. An update of the site's data, or a pull by
 * the user, reads the entries and the refused work again. The site's id is taken once, when the
 * page is created, and the later calls use that id.
 */
import { type AfterViewInit, Component, type OnDestroy, ViewChild } from '@angular/core';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRefusedWork, type CoreRefusedWorkItem } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSettingsConnection } from '../../classes/connection';
import { CoreSettingsHandlersSource } from '../../classes/settings-handlers-source';
import type { CoreSettingsHandlerToDisplay } from '../../services/settings-delegate';
import { CoreSettingsHelper } from '../../services/settings-helper';

/** The preferences of the current site. */
@Component({
  selector: 'page-core-site-preferences',
  templateUrl: './site.html',
  styleUrl: './site.scss',
  standalone: false,
})
export class CoreSitePreferencesPage implements AfterViewInit, OnDestroy {
  readonly siteId = CoreSites.getCurrentSiteId();
  readonly handlers = new CoreListItemsManager<CoreSettingsHandlerToDisplay, CoreSettingsHandlersSource>(
    CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreSettingsHandlersSource, []),
    CoreSitePreferencesPage,
  );

  readonly connection = new CoreSettingsConnection();
  refusedWork: CoreRefusedWorkItem[] = [];

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;
  /**
   * Must stay below siteId, since fields are initialised in order and this one reads it.
   * ngOnDestroy has to switch the observer off, or it would go on refreshing a page that is gone.
   */
  private readonly siteObserver = CoreEvents.on(CoreEvents.SITE_UPDATED, () => void this.refreshData(), this.siteId);
  private isDestroyed = false;

  /**
   * Asks the helper each time instead of keeping a flag, so a sync of this site that was started
   * on another page counts too.
   */
  get isSynchronizing(): boolean {
    return !!CoreSettingsHelper.getSiteSyncPromise(this.siteId);
  }

  async ngAfterViewInit(): Promise<void> {
    void this.loadRefusedWork();
    await this.connection.loadDataSaver();

    const page = CoreNavigator.getRouteParam('page');
    // if this fails, missing entries appear after the next update of the site's data
    await CoreUtils.ignoreErrors(this.handlers.load());
    // Stays empty without a route parameter, and also when no loaded entry has that page. Both
    // cases end in the normal start below.
    const handler = page && this.handlers.items.find((candidate) => candidate.page === page);
    if (!handler) return this.handlers.start(this.splitView);

    // This path skips start, so the split view is handed over here, before the entry is selected.
    this.handlers.watchSplitViewOutlet(this.splitView);
    await this.handlers.select(handler);
  }

  ngOnDestroy(): void {
    // A sync goes on after the user has left the page. This flag keeps its error from popping up
    // somewhere else.
    this.isDestroyed = true;
    this.siteObserver.off();
    this.connection.destroy();
    this.handlers.destroy();
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    void this.loadRefusedWork();
    await CoreUtils.ignoreErrors(this.handlers.reload()); // if this fails, the old list stays
    void refresher?.complete();
  }

  openHandler(handler: CoreSettingsHandlerToDisplay): void {
    // An entry with a switch doesn't open a page. Its changes go through toggleChanged.
    if (!handler.toggle) void this.handlers.select(handler);
  }

  toggleChanged(handler: CoreSettingsHandlerToDisplay, checked: boolean): void {
    handler.toggleChecked = checked;
    handler.toggle?.(checked);
  }

  async synchronize(): Promise<void> {
    try {
      // the button is disabled when the connection may not be used, so this doesn't check it
      await CoreSettingsHelper.synchronizeSite(false, this.siteId);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.settings.sitesyncfailed', true);
    } finally {
      // Runs after a failed sync as well, so that the list matches what is stored in either case.
      await this.loadRefusedWork();
    }
  }

  copy({ text }: CoreRefusedWorkItem): void {
    void CoreUtils.copyToClipboard(text);
  }

  async forget(work: CoreRefusedWorkItem): Promise<void> {
    try {
      // Rejects when the user cancels, which skips the deletion.
      await CoreDomUtils.showDeleteConfirm();
      await CoreRefusedWork.delete(work, this.siteId);
      await this.loadRefusedWork();
    } catch (error) {
      // this shows nothing if the user has cancelled
      void CoreDomUtils.showErrorModal(error);
    }
  }

  private async loadRefusedWork(): Promise<void> {
    // The present list is the fallback, so a failed read doesn't empty what is shown.
    this.refusedWork = await CoreUtils.ignoreErrors(CoreRefusedWork.getAll(this.siteId), this.refusedWork);
  }
}
