import type { CoreEventSiteData } from '@/core/singletons/events';

export const MAIN_MENU_HANDLER_BADGE_UPDATED = 'main_menu_handler_badge_updated';
export const MAIN_MENU_VISIBILITY_UPDATED = 'main_menu_visbility_updated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** The badge of a main menu entry has changed. */
    [MAIN_MENU_HANDLER_BADGE_UPDATED]: CoreEventSiteData & {
      /** The handler's name. */
      handler: string;
      value: number;
    };
    /** The bar of the main menu was shown or hidden, and the page now has its final size. */
    [MAIN_MENU_VISIBILITY_UPDATED]: undefined;
  }
}
