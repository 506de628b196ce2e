import { CoreItemsManagerSource } from './items-manager-source';

/** The items of slides, all loaded at once. */
export abstract class CoreSwipeSlidesItemsManagerSource<Item = unknown> extends CoreItemsManagerSource<Item> {
  /** @param initialItem The item to show first. */
  constructor(protected initialItem?: Partial<Item>) {
    super();
  }

  async load(): Promise<void> {
    this.publishItems(await this.loadItems());
  }

  /** The position of the item to show first, -1 when there is none. */
  getInitialItemIndex(): number {
    return this.initialItem ? this.getItemIndex(this.initialItem) : -1;
  }

  /** The position of the item with the same id, -1 when there is none. */
  getItemIndex(item: Partial<Item>): number {
    const id = this.getItemId(item);
    return this.items?.findIndex((candidate) => this.getItemId(candidate) === id) ?? -1;
  }

  /** Makes the next load ask the site again. */
  async invalidateContent(): Promise<void> {
    // for sources that store answers of the site
  }

  abstract getItemId(item: Partial<Item>): string | number;

  protected abstract loadItems(): Promise<Item[]>;
}
