import { CoreSwipeSlidesItemsManagerSource } from './swipe-slides-items-manager-source';

/** An item of a list that has no end, such as a month. */
export interface CoreSwipeSlidesDynamicItem {
  /** Whether its data are there. */
  loaded?: boolean;
  /** Whether its data are to be loaded again. */
  dirty?: boolean;
}

/** How far around an item others are looked for. Farther away, nobody minds from which side it comes. */
const MAX_STEPS = 366;

/** Slides of a list without end: it grows around the item that the user looks at. */
export abstract class CoreSwipeSlidesDynamicItemsManagerSource<
  Item extends CoreSwipeSlidesDynamicItem = CoreSwipeSlidesDynamicItem,
> extends CoreSwipeSlidesItemsManagerSource<Item> {
  private readonly loading = new Map<string | number, Promise<void>>();
  /** Tells loads from before and after a mark apart. */
  private marks = 0;

  /** Loads an item, or the one to show first. */
  override async load(item: Partial<Item> | null | undefined = this.initialItem): Promise<void> {
    if (item) await this.loadItem(item);
  }

  /** Makes sure that an item can be slid to, has its data, and has its neighbours beside it. */
  loadItem(item: Partial<Item>): Promise<void> {
    const id = this.getItemId(item);
    const running = this.loading.get(id);
    if (running) return running.then(() => this.loadItem(item)); // it may have been marked meanwhile; if not, that does nothing

    const load = this.loadWithNeighbours(item).finally(() => this.loading.delete(id));
    this.loading.set(id, load);
    return load;
  }

  /** Makes each item load again the next time. Until then it shows what it has. */
  markAllItemsDirty(): void {
    this.marks++;
    this.items?.forEach((item) => item.dirty = true);
  }

  /** Makes each item load again the next time, and count as not loaded until then. */
  markAllItemsUnloaded(): void {
    this.marks++;
    this.items?.forEach((item) => item.loaded = false);
  }

  protected override async loadItems(): Promise<Item[]> {
    await this.load();
    return this.items ?? [];
  }

  /** The item before another one; null when there is none. */
  protected abstract getPreviousItem(item: Partial<Item>): Partial<Item> | null;

  /** The item after another one; null when there is none. */
  protected abstract getNextItem(item: Partial<Item>): Partial<Item> | null;

  /** @param preload Whether the item is only a neighbour of the one to show: it needs no data from the site yet. */
  protected abstract loadItemData(item: Partial<Item>, preload: boolean): Promise<Item | null>;

  private async loadWithNeighbours(item: Partial<Item>): Promise<void> {
    const held = this.items?.[this.getItemIndex(item)];
    if (held) {
      if (await this.addNeighbours(item)) this.publishItems(this.items!); // first, as the user may already swipe on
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

    const items = [...this.items ?? []];
    const index = this.getItemIndex(item);
    if (index >= 0) items[index] = data;
    else items.splice(this.findPlace(item), 0, data);
    this.items = items;
    if (!held) await this.addNeighbours(item);
    this.publishItems(this.items);
  }

  /** Answers whether there were any to add. */
  private async addNeighbours(item: Partial<Item>): Promise<boolean> {
    let added = false;
    for (const [neighbour, offset] of [[this.getPreviousItem(item), 0], [this.getNextItem(item), 1]] as const) {
      if (!neighbour || this.getItemIndex(neighbour) >= 0) continue;
      const data = await this.loadItemData(neighbour, true);
      if (!data || this.getItemIndex(neighbour) >= 0) continue;

      data.loaded = false;
      const items = [...this.items ?? []];
      items.splice(this.getItemIndex(item) + offset, 0, data);
      this.items = items;
      added = true;
    }
    return added;
  }

  /** Where a new item belongs: beside the nearest one that is there. */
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
