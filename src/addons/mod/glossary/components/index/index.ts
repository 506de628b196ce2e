import { type AfterViewInit, Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreCourseModuleMainActivityComponent } from '@/core/features/course/classes/main-activity-component';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreRatingOffline } from '@/core/features/rating/services/rating-offline';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreEventObserver } from '@/core/singletons/events';
import { getOfferedLists } from '../../classes/browse-modes';
import { AddonModGlossaryEntriesSource, type AddonModGlossaryEntryItem } from '../../classes/entries-source';
import {
  ADDON_MOD_GLOSSARY_AUTO_SYNCED,
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_PAGE_NAME,
  type AddonModGlossaryEntryEventData,
  type AddonModGlossarySyncedData,
} from '../../constants';
import { AddonModGlossary } from '../../services/glossary';
import { AddonModGlossaryOffline } from '../../services/glossary-offline';
import { AddonModGlossarySync } from '../../services/glossary-sync';
import { AddonModGlossaryPrefetchHandler } from '../../services/handlers/prefetch';
import type { AddonModGlossaryEntry } from '../../types';
import { AddonModGlossaryModePickerPopoverComponent } from '../mode-picker/mode-picker';
import { listenToGlossary } from './glossary-events';

/** Time to wait for further changes before the list is read again, in milliseconds: a sync may send several entries. */
const REFRESH_DELAY = 200;

/** A glossary with its entries. */
@Component({
  selector: 'addon-mod-glossary-index',
  templateUrl: './index.html',
  styleUrl: './index.scss',
  standalone: false,
})
export class AddonModGlossaryIndexComponent
  extends CoreCourseModuleMainActivityComponent
  implements OnInit, AfterViewInit, OnDestroy
{
  override component = ADDON_MOD_GLOSSARY_COMPONENT;
  protected override pluginName = 'glossary';
  protected override fetchContentDefaultError = 'addon.mod_glossary.errorloadingentries';
  protected override syncEventName = ADDON_MOD_GLOSSARY_AUTO_SYNCED;

  source!: AddonModGlossaryEntriesSource;
  entries!: CoreListItemsManager<AddonModGlossaryEntryItem, AddonModGlossaryEntriesSource>;
  /** Whether another list is on its way, for another order or a search. */
  isListLoading = false;
  fetchFailed = false;
  /** Whether the list is still the one from before, because the other one could not be loaded. */
  isListOutdated = false;

  @ViewChild(CoreSplitViewComponent) private splitView?: CoreSplitViewComponent;
  private readonly route = inject(ActivatedRoute);
  private hasOfflineRatings = false;
  /** Number of the last load. An answer to an earlier one belongs to another choice of the user, and is dropped. */
  private listLoads = 0;
  /** What to go back to after a search; nothing when that is out of date. */
  private listBeforeSearch?: { entries: AddonModGlossaryEntry[]; hasMore: boolean };
  private observers: CoreEventObserver[] = [];
  private stopFollowingSource?: () => void;
  private readonly refreshSoon = CoreUtils.debounce(() => {
    if (!this.isDestroyed) void this.showLoadingAndRefresh();
  }, REFRESH_DELAY);

  override ngOnInit(): void {
    super.ngOnInit();
    const prefix = this.courseContentsPage ? `${ADDON_MOD_GLOSSARY_PAGE_NAME}/` : '';
    this.source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModGlossaryEntriesSource, [
      this.courseId,
      this.module.id,
      prefix,
    ]);
    this.stopFollowingSource = this.source.addListener({ onItemsUpdated: () => this.updateHasOffline() });
    const pageComponent = this.route.component;
    if (typeof pageComponent !== 'function') throw new Error('A glossary needs a page around it.');
    this.entries = new CoreListItemsManager(this.source, pageComponent);

    this.observers = listenToGlossary({
      siteId: this.siteId,
      cmId: this.module.id,
      glossaryId: () => this.source.glossary?.id,
      entryUpdated: (data) => void this.updateListedEntry(data),
      listChanged: (isNew) => {
        // the sync ends with a refresh of the list
        if (this.isSyncing) return;
        if (isNew) this.checkCompletion();
        this.refreshSoon();
      },
      ratingsChanged: () => void this.checkOfflineRatings(),
    });
  }

  async ngAfterViewInit(): Promise<void> {
    // Angular is still checking the view at this point, so nothing that it shows may change before the next tick
    await CoreUtils.nextTick();
    await this.loadContent(false, true);
    await this.entries.start(this.splitView);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observers.forEach((observer) => observer.off());
    this.stopFollowingSource?.();
    this.entries.destroy();
  }

  async openModePicker(event: Event): Promise<void> {
    const { glossary, fetchMode } = this.source;
    if (!glossary) return;
    const mode = await CoreDomUtils.openPopover<string>({
      component: AddonModGlossaryModePickerPopoverComponent,
      componentProps: { browseModes: glossary.browsemodes, selectedMode: fetchMode },
      event,
    });
    if (!mode || (mode === fetchMode && !this.source.isSearch)) return;
    this.source.switchMode(mode);
    await this.loadList();
  }

  toggleSearch(): void {
    const { source } = this;
    if (source.isSearch) return void this.closeSearch();
    const isUsable = source.isLoaded() && !this.isListOutdated;
    this.listBeforeSearch = isUsable ? { entries: source.onlineEntries, hasMore: !source.isCompleted() } : undefined;
    source.startSearch();
  }

  async search(query: string): Promise<void> {
    this.source.search(query);
    await this.loadList();
  }

  async closeSearch(): Promise<void> {
    const { source, listBeforeSearch: before } = this;
    if (before) {
      source.stopSearch(before.entries, before.hasMore);
      // the list from before the search is complete, and can go on with its next page
      source.setDirty(false);
      // an answer to the search that is still on its way is dropped
      this.listLoads++;
      this.isListLoading = this.fetchFailed = this.isListOutdated = false;
    } else if (source.fetchMode) {
      source.switchMode(source.fetchMode);
      await this.loadList();
    }
  }

  async loadMoreEntries(done: () => void): Promise<void> {
    // without a list, the glossary itself may be missing
    await (this.entries.loaded ? this.tryToLoad() : this.doRefresh());
    done();
  }

  async openNewEntry(): Promise<void> {
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_GLOSSARY_PAGE_NAME}/${this.courseId}/${this.module.id}/entry/new`,
    );
  }

  protected override async fetchContent(refresh = false, sync = false, showErrors = false): Promise<void> {
    const { source } = this;
    this.fetchFailed = false;
    try {
      await source.loadGlossary();
      const { glossary } = source;
      if (!glossary) return;
      this.description = glossary.intro || this.module.description;
      this.dataRetrieved.emit(glossary);
      if (!source.fetchMode) source.switchMode(getOfferedLists(glossary.browsemodes).at(0)?.key ?? '');

      const isSynced = sync && (await this.syncActivity(showErrors));
      await AddonModGlossarySync.showSyncWarnings(AddonModGlossarySync.getGlossarySyncId(glossary.id));
      this.listBeforeSearch = undefined;
      await Promise.all([
        refresh || isSynced ? this.entries.reload() : this.entries.load(),
        this.checkOfflineRatings(),
      ]);
      this.isListOutdated = false;
    } catch (error) {
      this.fetchFailed = true;
      throw error;
    }
  }

  protected override async invalidateContent(): Promise<void> {
    await this.source.invalidateCache();
  }

  protected override async sync(): Promise<CoreCourseModuleSyncResult> {
    return AddonModGlossaryPrefetchHandler.sync(this.module, this.courseId);
  }

  protected override isRefreshSyncNeeded({ glossaryId, userId }: AddonModGlossarySyncedData): boolean {
    return glossaryId === this.source.glossary?.id && userId === CoreSites.getCurrentSiteUserId();
  }

  protected override async logActivity(): Promise<void> {
    const { glossary, viewMode } = this.source;
    if (!glossary) return;
    await CoreUtils.ignoreErrors(AddonModGlossary.logView(glossary.id, viewMode ?? ''));
    await this.analyticsLogEvent('mod_glossary_view_glossary');
  }

  /** Loads what was chosen in place of the list that is shown. */
  private async loadList(): Promise<void> {
    const load = ++this.listLoads;
    this.isListLoading = this.isListOutdated = true;
    // the old position has no meaning in the new list
    await this.splitView?.nativeElement.querySelector('ion-content')?.scrollToTop(0);
    if (load === this.listLoads) await this.tryToLoad();
    if (load === this.listLoads) this.isListLoading = false; // else the user has chosen another one by now
  }

  private async tryToLoad(): Promise<void> {
    const load = this.listLoads;
    this.fetchFailed = false;
    try {
      await this.entries.load();
      if (load === this.listLoads) this.isListOutdated = false;
    } catch (error) {
      if (load !== this.listLoads) return;
      this.fetchFailed = true;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError, true);
    }
  }

  /** Shows a changed entry where it stands, so that the user keeps the place in the list. */
  private async updateListedEntry({ glossaryId, entryId, timecreated }: AddonModGlossaryEntryEventData): Promise<void> {
    const { source } = this;
    const { glossary } = source;
    try {
      if (entryId) await AddonModGlossary.invalidateEntry(entryId);
      const entry = entryId
        ? (await AddonModGlossary.getEntry(entryId, { cmId: this.module.id })).entry
        : await AddonModGlossaryOffline.getOfflineEntry(glossaryId, timecreated ?? 0);
      source
        .getItems()
        ?.filter((item) => source.getItemPath(item) === source.getItemPath(entry))
        .forEach((item) => Object.assign(item, entry));
      // in the stored lists, the changed entry may belong to another place
      if (glossary) await AddonModGlossary.invalidateGlossaryEntries(glossary, true);
    } catch {
      this.refreshSoon();
    }
  }

  private async checkOfflineRatings(): Promise<void> {
    this.hasOfflineRatings = await CoreRatingOffline.hasRatings('mod_glossary', 'entry', 'module', this.module.id);
    this.updateHasOffline();
  }

  private updateHasOffline(): void {
    this.hasOffline = this.hasOfflineRatings || this.source.offlineEntries.length > 0;
  }
}
