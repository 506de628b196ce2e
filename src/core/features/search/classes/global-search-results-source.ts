import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import {
  CoreSearchGlobalSearch,
  type CoreSearchGlobalSearchFilters,
  type CoreSearchGlobalSearchResult,
} from '../services/global-search';

/** The results of a search, page by page. */
export class CoreSearchGlobalSearchResultsSource extends CoreRoutedItemsManagerSource<CoreSearchGlobalSearchResult> {
  /** Counted here, as the site may leave results out of a page, so that the number of results doesn't tell it. */
  private pagesLoaded = 0;

  constructor(
    private query: string,
    private filters: CoreSearchGlobalSearchFilters,
  ) {
    super();
  }

  isEmpty(): boolean {
    return !this.getItems()?.length;
  }

  /** Whether the filters have changed since the results were loaded. */
  isDirty(): boolean {
    return this.dirty;
  }

  hasEmptyQuery(): boolean {
    return !this.query.trim();
  }

  getQuery(): string {
    return this.query;
  }

  setQuery(query: string): void {
    this.query = query;
  }

  getFilters(): CoreSearchGlobalSearchFilters {
    return this.filters;
  }

  setFilters(filters: CoreSearchGlobalSearchFilters): void {
    this.filters = filters;
    this.setDirty(true);
  }

  override async reload(): Promise<void> {
    this.reset();
    await this.load();
  }

  /** The path of a result is its address on the site. */
  override getItemPath({ url }: CoreSearchGlobalSearchResult): string {
    return url;
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<CoreSearchGlobalSearchResult>> {
    const { results, canLoadMore } = await CoreSearchGlobalSearch.getResults(this.query, this.filters, page);
    this.pagesLoaded = page + 1;
    return { items: results, hasMoreItems: canLoadMore };
  }

  protected override getPagesLoaded(): number {
    return this.pagesLoaded;
  }
}
