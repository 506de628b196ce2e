import type { SwiperOptions } from 'swiper/types';

/** Options of the slides: those of the library (Swiper), and some of the app. */
export interface CoreSwipeSlidesOptions extends SwiperOptions {
  /** Whether the page scrolls to the top of the slides when another one is shown. */
  scrollOnChange?: 'top' | 'none';
}

export interface CoreSwipeCurrentItemData<Item> {
  index: number;
  item: Item;
}
