import { CorePromisedValue } from '@/core/classes/promised-value';

/** Is told when the items of a source change. */
export interface CoreItemsManagerSourceListener<Item> {
  onItemsUpdated?(items: Item[], hasMoreItems?: boolean): void;
  onReset?(): void;
}

/** Holds the items of a list, and tells its listeners when they change. */
export abstract class CoreItemsManagerSource<Item = unknown> {
  /** Null until the first load. */
  protected items: Item[] | null = null;
  private readonly listeners = new Set<CoreItemsManagerSourceListener<Item>>();
  private firstLoad = new CorePromisedValue<void>();

  /** The items loaded so far; null before the first load. */
  getItems(): Item[] | null {
    return this.items;
  }

  isLoaded(): boolean {
    return this.items !== null;
  }

  /** Waits for the first load, whoever starts it. */
  async waitForLoaded(): Promise<void> {
    await this.firstLoad;
  }

  /** @returns A function that removes the listener. */
  addListener(listener: CoreItemsManagerSourceListener<Item>): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  /** Forgets the items. */
  reset(): void {
    this.items = null;
    if (this.firstLoad.isSettled()) this.firstLoad = new CorePromisedValue();
    this.listeners.forEach((listener) => listener.onReset?.());
  }

  protected publishItems(items: Item[], hasMoreItems?: boolean): void {
    this.items = items;
    this.firstLoad.resolve();
    this.listeners.forEach((listener) => listener.onItemsUpdated?.(items, hasMoreItems));
  }
}
