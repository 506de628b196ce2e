import type { CoreEventSiteData } from '@/core/singletons/events';

export const MAIN_MENU_HANDLER_BADGE_UPDATED = 'main_menu_handler_badge_updated';
export const MAIN_MENU_VISIBILITY_UPDATED = 'main_menu_visbility_updated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    /** A handler of the main menu counts something else than before. */
    [MAIN_MENU_HANDLER_BADGE_UPDATED]: CoreEventSiteData & {
      /** The handler's name. */
      handler: string;
      value: number;
    };
    /** The bar of the main menu has come or gone, and the page has its final size. */
    [MAIN_MENU_VISIBILITY_UPDATED]: undefined;
  }
}
