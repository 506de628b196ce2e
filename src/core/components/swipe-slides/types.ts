import type { SwiperOptions } from 'swiper/types';

/** Options of the slider, and some of our own. */
export interface CoreSwipeSlidesOptions extends SwiperOptions {
  /** Whether to scroll back to the slides when another one is shown. */
  scrollOnChange?: 'top' | 'none';
}

export interface CoreSwipeCurrentItemData<Item> {
  index: number;
  item: Item;
}
