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
    // the same item with newer data is no other selection
    if (this.selectedItem) this.selectedItem = this.itemsMap?.[this.getItemId(this.selectedItem)] ?? this.selectedItem;
  }
}
