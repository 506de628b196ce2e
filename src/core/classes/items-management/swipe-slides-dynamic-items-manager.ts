import { CoreUtils } from '@/core/services/utils';
import type {
  CoreSwipeSlidesDynamicItem,
  CoreSwipeSlidesDynamicItemsManagerSource,
} from './swipe-slides-dynamic-items-manager-source';
import { CoreSwipeSlidesItemsManager } from './swipe-slides-items-manager';

/** Knows which slide is shown, and loads the items around it. */
export class CoreSwipeSlidesDynamicItemsManager<
  Item extends CoreSwipeSlidesDynamicItem = CoreSwipeSlidesDynamicItem,
  Source extends CoreSwipeSlidesDynamicItemsManagerSource<Item> = CoreSwipeSlidesDynamicItemsManagerSource<Item>,
> extends CoreSwipeSlidesItemsManager<Item, Source> {
  override setSelectedItem(item: Item | null): void {
    super.setSelectedItem(item);
    if (item) void CoreUtils.ignoreErrors(this.getSource().loadItem(item)); // if this fails, the slide shows no data
  }
}
