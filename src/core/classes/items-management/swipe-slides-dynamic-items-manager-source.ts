import { CoreSwipeSlidesItemsManagerSource } from './swipe-slides-items-manager-source';

/** An item of an endless list, such as a month. */
export interface CoreSwipeSlidesDynamicItem {
  /** Whether the data of the item are loaded. */
  loaded?: boolean;
  /** Whether the data of the item have to be loaded again. */
  dirty?: boolean;
}

/**
 * How many steps away from a new item the nearest loaded one is looked for. Beyond that, the new item is added at the
 * end: nobody notices from which side it slides in.
 */
const MAX_STEPS = 366;

/** The slides of an endless list. Items are added before and after the one that the user looks at. */
export abstract class CoreSwipeSlidesDynamicItemsManagerSource<
  Item extends CoreSwipeSlidesDynamicItem = CoreSwipeSlidesDynamicItem,
> extends CoreSwipeSlidesItemsManagerSource<Item> {
  private readonly loading = new Map<string | number, Promise<void>>();
  /**
   * The number of times that items were marked to be loaded again. A load that began before the last time doesn't
   * remove the mark.
   */
  private marks = 0;

  /** Loads an item, or the one to show first. */
  override async load(item: Partial<Item> | null | undefined = this.initialItem): Promise<void> {
    if (item) await this.loadItem(item);
  }

  /** Makes sure that an item is among the slides, has its data, and has an item on each side. */
  loadItem(item: Partial<Item>): Promise<void> {
    const id = this.getItemId(item);
    const running = this.loading.get(id);
    // The item may have been marked to be loaded again during that load. If not, the second call does nothing.
    if (running) return running.then(() => this.loadItem(item));

    const load = this.loadWithNeighbours(item).finally(() => this.loading.delete(id));
    this.loading.set(id, load);
    return load;
  }

  /** Makes each item load again when it is shown next. Until then, its old data are shown. */
  markAllItemsDirty(): void {
    this.marks++;
    this.items?.forEach((item) => (item.dirty = true));
  }

  /** Makes each item load again when it is shown next. Until then, it counts as not loaded. */
  markAllItemsUnloaded(): void {
    this.marks++;
    this.items?.forEach((item) => (item.loaded = false));
  }

  protected override async loadItems(): Promise<Item[]> {
    await this.load();
    return this.items ?? [];
  }

  /** The item before another one; null when there is none. */
  protected abstract getPreviousItem(item: Partial<Item>): Partial<Item> | null;

  /** The item after another one; null when there is none. */
  protected abstract getNextItem(item: Partial<Item>): Partial<Item> | null;

  /** @param preload Whether the item is only beside the one that is shown, and needs no data from the site yet. */
  protected abstract loadItemData(item: Partial<Item>, preload: boolean): Promise<Item | null>;

  private async loadWithNeighbours(item: Partial<Item>): Promise<void> {
    const held = this.items?.[this.getItemIndex(item)];
    if (held) {
      // neighbours come first, as the user may swipe before the data are there
      if (await this.addNeighbours(item)) this.publishItems(this.items!);
      if (held.loaded && !held.dirty) return;
      held.dirty = false;
    }

    const { marks } = this;
    const data = await this.loadItemData(item, false).catch((error: unknown) => {
      if (held) held.dirty = true;
      throw error;
    });
    if (!data) return;
    data.loaded = true;
    data.dirty = marks !== this.marks || held?.dirty;

    const items = [...(this.items ?? [])];
    const index = this.getItemIndex(item);
    if (index >= 0) items[index] = data;
    else items.splice(this.findPlace(item), 0, data);
    this.items = items;
    if (!held) await this.addNeighbours(item);
    this.publishItems(this.items);
  }

  /** Adds the items before and after this one. Answers whether any of them was missing. */
  private async addNeighbours(item: Partial<Item>): Promise<boolean> {
    let added = false;
    for (const [neighbour, offset] of [
      [this.getPreviousItem(item), 0],
      [this.getNextItem(item), 1],
    ] as const) {
      if (!neighbour || this.getItemIndex(neighbour) >= 0) continue;
      const data = await this.loadItemData(neighbour, true);
      if (!data || this.getItemIndex(neighbour) >= 0) continue;

      data.loaded = false;
      const items = [...(this.items ?? [])];
      items.splice(this.getItemIndex(item) + offset, 0, data);
      this.items = items;
      added = true;
    }
    return added;
  }

  /** The position at which a new item is added: next to the nearest item that is loaded. */
  private findPlace(item: Partial<Item>): number {
    let previous: Partial<Item> | null = item;
    let next: Partial<Item> | null = item;
    for (let steps = 0; this.items && steps < MAX_STEPS && (previous || next); steps++) {
      previous &&= this.getPreviousItem(previous);
      next &&= this.getNextItem(next);
      const before = previous ? this.getItemIndex(previous) : -1;
      const after = next ? this.getItemIndex(next) : -1;
      if (before >= 0) return before + 1;
      if (after >= 0) return after;
    }
    return this.items?.length ?? 0;
  }
}
