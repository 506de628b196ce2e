import type { CoreItemsManagerSource } from './items-manager-source';

/** Is told when another item is selected. */
export interface CoreItemsManagerListener<Item> {
  onSelectedItemUpdated?(item: Item): void;
}

/** Knows which item of a source is selected. */
export abstract class CoreItemsManager<
  Item = unknown,
  Source extends CoreItemsManagerSource<Item> = CoreItemsManagerSource<Item>,
> {
  protected itemsMap: Record<string, Item> | null = null;
  protected selectedItem: Item | null = null;
  private source!: Source;
  private stopFollowingSource?: () => void;
  private readonly listeners = new Set<CoreItemsManagerListener<Item>>();

  constructor(source: Source) {
    this.setSource(source);
  }

  getSource(): Source {
    return this.source;
  }

  /** Sets where the items come from. With null, the manager no longer follows its source. */
  setSource(source: Source | null): void {
    this.stopFollowingSource?.();
    this.stopFollowingSource = undefined;
    // the old source can still be read by work that has not ended
    if (!source) return;

    this.source = source;
    this.itemsMap = null;
    this.stopFollowingSource = source.addListener({
      onItemsUpdated: (items) => this.onSourceItemsUpdated(items),
      onReset: () => this.onSourceReset(),
    });
    const items = source.getItems();
    if (items) this.onSourceItemsUpdated(items);
  }

  getSelectedItem(): Item | null {
    return this.selectedItem;
  }

  setSelectedItem(item: Item | null): void {
    this.selectedItem = item;
    if (item) this.listeners.forEach((listener) => listener.onSelectedItemUpdated?.(item));
  }

  /** @returns A function that removes the listener. */
  addListener(listener: CoreItemsManagerListener<Item>): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  destroy(): void {
    this.setSource(null);
    this.listeners.clear();
  }

  /** The id by which an item is found again. */
  abstract getItemId(item: Item): string;

  protected onSourceItemsUpdated(items: Item[]): void {
    this.itemsMap = Object.fromEntries(items.map((item) => [this.getItemId(item), item]));
  }

  protected onSourceReset(): void {
    this.itemsMap = null;
    this.setSelectedItem(null);
  }
}
