import type { CoreDelegateDisplayHandler, CoreDelegateToDisplay } from '@/core/classes/sorted-delegate';

/** What a handler of the main menu, or of its home page, shows. It may change `badge` and `loading` later, in place. */
export interface CoreMainMenuHandlerData {
  /** Key of a text. */
  title: string;
  icon: string;
  /** Name of the page that is opened; it also tells the tab from others. */
  page: string;
  pageParams?: Record<string, unknown>;
  class?: string;
  badge?: string | number;
  /** Key of what screen readers get in place of the badge. */
  badgeA11yText?: string;
  /** Whether the page "more" keeps room for the badge. */
  showBadge?: boolean;
  /** Whether the badge is still being counted. */
  loading?: boolean;
  /** Whether it never gets a tab, only a place in the page "more". */
  onlyInMore?: boolean;
  /** In place of the handler's. */
  priority?: number;
}

/** Adds an entry to the main menu, or a tab to its home page. */
export type CoreMainMenuHandler = CoreDelegateDisplayHandler<CoreMainMenuHandlerData>;

export type CoreMainMenuHandlerToDisplay = CoreDelegateToDisplay<CoreMainMenuHandlerData> & {
  /** Id of the element that the tab's button controls. */
  id?: string;
};

/** A link that the site, or this build of the app, adds to the page "more". */
export interface CoreMainMenuCustomItem {
  url: string;
  /** How the link opens: "app", "inappbrowser", "browser" or "embedded". */
  type: string;
  label: string;
  icon: string;
}
