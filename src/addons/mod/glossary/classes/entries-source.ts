import { CoreError } from '@/core/classes/errors/error';
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { ADDON_MOD_GLOSSARY_LIMIT_ENTRIES } from '../constants';
import { AddonModGlossary } from '../services/glossary';
import { AddonModGlossaryOffline, type AddonModGlossaryOfflineEntry } from '../services/glossary-offline';
import type {
  AddonModGlossaryEntries,
  AddonModGlossaryEntry,
  AddonModGlossaryListOptions,
  AddonModGlossaryRecord,
} from '../types';
import { findList } from './browse-modes';
import { isWaiting } from './has-arrived';

export type AddonModGlossaryEntryItem = AddonModGlossaryEntry | AddonModGlossaryOfflineEntry;

/**
 * The entries of a glossary: first those that wait on the device, then those of the site, page by page in the chosen
 * order.
 */
export class AddonModGlossaryEntriesSource extends CoreRoutedItemsManagerSource<AddonModGlossaryEntryItem> {
  glossary?: AddonModGlossaryRecord;
  /** Key of the chosen list; nothing until there is one. */
  fetchMode?: string;
  /** What the site calls its order. */
  viewMode?: string;
  /** Whether the user is about to search. */
  isSearch = false;
  /** Whether the list shows what was found. */
  hasSearched = false;
  onlineEntries: AddonModGlossaryEntry[] = [];
  offlineEntries: AddonModGlossaryOfflineEntry[] = [];

  private readPage?: (options: AddonModGlossaryListOptions) => Promise<AddonModGlossaryEntries>;
  private invalidateList?: () => Promise<void>;

  /**
   * @param GLOSSARY_PATH_PREFIX What comes before the paths of the items, where the list stands among the contents of a
   * course.
   */
  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
    readonly GLOSSARY_PATH_PREFIX: string,
  ) {
    super();
  }

  isOnlineEntry(item: AddonModGlossaryEntryItem): item is AddonModGlossaryEntry {
    return 'id' in item;
  }

  isOfflineEntry(item: AddonModGlossaryEntryItem): item is AddonModGlossaryOfflineEntry {
    return !this.isOnlineEntry(item);
  }

  override getItemPath(item: AddonModGlossaryEntryItem): string {
    return `${this.GLOSSARY_PATH_PREFIX}entry/${this.isOnlineEntry(item) ? item.id : `new-${item.timecreated}`}`;
  }

  override getItemQueryParams(): CoreNavigationParams {
    return { cmId: this.CM_ID, courseId: this.COURSE_ID };
  }

  async loadGlossary(): Promise<void> {
    this.glossary = await AddonModGlossary.getGlossary(this.COURSE_ID, this.CM_ID);
  }

  /** Lists the entries in another order. */
  switchMode(key: string): void {
    if (!this.glossary) throw new CoreError("Can't switch entries mode without a glossary!");
    this.isSearch = this.hasSearched = false;
    this.useList(key, this.glossary.id);
    this.setDirty(true);
  }

  startSearch(): void {
    this.isSearch = true;
    this.setDirty(true);
  }

  /** Lists the entries in which a text is found. */
  search(query: string): void {
    const id = this.glossary?.id;
    if (!id) return;
    this.readPage = (options) => AddonModGlossary.getEntriesBySearch(id, query, true, options);
    this.invalidateList = () => AddonModGlossary.invalidateEntriesBySearch(id, query, true);
    this.hasSearched = true;
    this.setDirty(true);
  }

  /** Goes back to the list from before the search. */
  stopSearch(onlineEntries: AddonModGlossaryEntry[], hasMoreItems: boolean): void {
    if (!this.fetchMode || !this.glossary) return;
    this.isSearch = this.hasSearched = false;
    this.useList(this.fetchMode, this.glossary.id);
    this.setItems([...this.offlineEntries, ...onlineEntries], hasMoreItems);
    this.setDirty(true);
  }

  /** @param includeGlossary Whether to ask also for the glossary itself and its categories. */
  async invalidateCache(includeGlossary = true): Promise<void> {
    await Promise.all([
      this.invalidateList?.(),
      ...(includeGlossary
        ? [
            AddonModGlossary.invalidateCourseGlossaries(this.COURSE_ID),
            this.glossary && AddonModGlossary.invalidateCategories(this.glossary.id),
          ]
        : []),
    ]);
  }

  override reset(): void {
    this.onlineEntries = [];
    this.offlineEntries = [];
    super.reset();
  }

  protected override getPageLength(): number {
    return ADDON_MOD_GLOSSARY_LIMIT_ENTRIES;
  }

  /** Only those of the site come in pages. */
  protected override getPagesLoaded(): number {
    return this.items ? Math.ceil(this.onlineEntries.length / this.getPageLength()) : 0;
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<AddonModGlossaryEntryItem>> {
    const { glossary, readPage } = this;
    if (!glossary || !readPage) throw new CoreError("Can't load entries without glossary or fetch function");

    const from = page * this.getPageLength();
    const [offline, { entries, count }] = await Promise.all([
      AddonModGlossaryOffline.getGlossaryOfflineEntries(glossary.id),
      readPage({ from, cmId: this.CM_ID }),
    ]);
    offline.sort((a, b) => a.concept.localeCompare(b.concept));
    // sites send concepts as HTML, so this one has to be HTML as well
    const waiting = offline
      .filter(({ definition }) => definition) // the others are deleted
      .map((entry) => ({ ...entry, concept: CoreTextUtils.escapeHTML(entry.concept) }));
    // the site may have got one of them already
    const others = entries.filter((entry) => !offline.some((other) => isWaiting(entry, other)));
    return {
      items: [...(page ? [] : waiting), ...others],
      hasMoreItems: entries.length > 0 && from + entries.length < count,
    };
  }

  protected override setItems(items: AddonModGlossaryEntryItem[], hasMoreItems = false): void {
    this.onlineEntries = items.filter((item) => this.isOnlineEntry(item));
    this.offlineEntries = items.filter((item) => this.isOfflineEntry(item));
    super.setItems(items, hasMoreItems);
  }

  private useList(key: string, glossaryId: number): void {
    const list = findList(key);
    this.fetchMode = list.key;
    this.viewMode = list.viewMode;
    this.readPage = (options) => list.read(glossaryId, options);
    this.invalidateList = () => list.invalidate(glossaryId);
  }
}
