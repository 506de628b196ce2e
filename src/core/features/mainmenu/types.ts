import type { CoreDelegateDisplayHandler, CoreDelegateToDisplay } from '@/core/classes/sorted-delegate';

/**
 * The data of an entry in the main menu, or of a tab on the home page. The handler may change `badge` and `loading`
 * later in the same object.
 */
export interface CoreMainMenuHandlerData {
  /** Key of a text. */
  title: string;
  icon: string;
  /** Name of the page that opens. It must be unique, as it also identifies the tab. */
  page: string;
  pageParams?: Record<string, unknown>;
  class?: string;
  badge?: string | number;
  /** Key of a text that screen readers read in place of the badge. */
  badgeA11yText?: string;
  /** Whether the page "more" shows the badge. */
  showBadge?: boolean;
  /** Whether the badge is still being counted. */
  loading?: boolean;
  /** Whether the entry is always on the page "more", and never a tab. */
  onlyInMore?: boolean;
  /** Replaces the priority of the handler. */
  priority?: number;
}

/** Adds an entry to the main menu, or a tab to its home page. */
export type CoreMainMenuHandler = CoreDelegateDisplayHandler<CoreMainMenuHandlerData>;

export type CoreMainMenuHandlerToDisplay = CoreDelegateToDisplay<CoreMainMenuHandlerData> & {
  /** Id of the element that the tab's button controls. */
  id?: string;
};

/** A link that the site or the app's configuration adds to the page "more". */
export interface CoreMainMenuCustomItem {
  url: string;
  /** How the link opens: "app", "inappbrowser", "browser" or "embedded". */
  type: string;
  label: string;
  icon: string;
}
