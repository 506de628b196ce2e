import { CoreItemsManager } from './items-manager';
import type { CoreSwipeSlidesItemsManagerSource } from './swipe-slides-items-manager-source';

/** Knows which slide is shown. */
export class CoreSwipeSlidesItemsManager<
  Item = unknown,
  Source extends CoreSwipeSlidesItemsManagerSource<Item> = CoreSwipeSlidesItemsManagerSource<Item>,
> extends CoreItemsManager<Item, Source> {
  override getItemId(item: Item): string {
    return String(this.getSource().getItemId(item));
  }

  protected override onSourceItemsUpdated(items: Item[]): void {
    super.onSourceItemsUpdated(items);
    // after a load, the selected item may have newer data, but it is still the same selection
    if (this.selectedItem) this.selectedItem = this.itemsMap?.[this.getItemId(this.selectedItem)] ?? this.selectedItem;
  }
}
