import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreItemsManagerSource } from './items-manager-source';

/** One page of a list. */
export interface CoreItemsPage<Item> {
  items: Item[];
  /** Whether another page follows. */
  hasMoreItems?: boolean;
}

/** The items of a list that is loaded page by page. Each item has a page of its own in the app. */
export abstract class CoreRoutedItemsManagerSource<Item = unknown> extends CoreItemsManagerSource<Item> {
  /** Whether the next load starts again from the first page. */
  protected dirty = false;
  protected hasMoreItems = true;
  /** Changes with each change of the list, so that loads from before it can be recognised and ignored. */
  private generation = 0;
  private running?: { generation: number; load: Promise<void> };

  /** Whether the last page was loaded. */
  isCompleted(): boolean {
    return !this.hasMoreItems;
  }

  /** Makes the next load replace the items, from the first page on. */
  setDirty(dirty: boolean): void {
    this.dirty = dirty;
    this.generation++;
  }

  /** Loads the next page, if there is one. A second call during the load waits for the same load. */
  load(): Promise<void> {
    const { running, generation } = this;
    if (running?.generation === generation) return running.load;
    if (this.isLoaded() && this.isCompleted() && !this.dirty) return Promise.resolve();

    const load = (async () => {
      await running?.load.catch(() => undefined); // the caller of that load has got its error
      await this.loadNextPage(generation);
    })().finally(() => {
      if (this.running?.load === load) this.running = undefined;
    });
    this.running = { generation, load };
    return load;
  }

  /** Loads the first page again, which replaces all items. */
  reload(): Promise<void> {
    this.setDirty(true);
    return this.load();
  }

  override reset(): void {
    this.hasMoreItems = true;
    this.dirty = false;
    this.generation++;
    super.reset();
  }

  /** The path of an item's page, relative to the page of the list. */
  abstract getItemPath(item: Item): string;

  /** The parameters for the page of an item. */
  getItemQueryParams(item: Item): CoreNavigationParams;
  getItemQueryParams(): CoreNavigationParams {
    return {};
  }

  protected abstract loadPageItems(page: number): Promise<CoreItemsPage<Item>>;

  /** How many items a page has; null when all items come at once. */
  protected getPageLength(): number | null {
    return null;
  }

  protected getPagesLoaded(): number {
    if (!this.items) return 0;
    const length = this.getPageLength();
    return length === null ? 1 : Math.ceil(this.items.length / length);
  }

  protected setItems(items: Item[], hasMoreItems = false): void {
    this.hasMoreItems = hasMoreItems;
    this.publishItems(items, hasMoreItems);
  }

  private async loadNextPage(generation: number): Promise<void> {
    const startAgain = this.dirty || !this.items;
    const { items, hasMoreItems } = await this.loadPageItems(startAgain ? 0 : this.getPagesLoaded());
    // The list has changed since this load began. Whoever has changed it loads it again.
    if (generation !== this.generation) return;
    this.dirty = false;
    this.setItems(startAgain ? items : [...(this.items ?? []), ...items], hasMoreItems);
  }
}
