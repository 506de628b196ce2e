import type { CoreTabInfo } from '@/core/classes/tabs-base';

/** A tab that shows a page of its own. */
export interface CoreTabsOutletTabInfo extends CoreTabInfo {
  /** Path of the page. */
  page: string;
  /** Navigation parameters given with the page. */
  pageParams?: Record<string, unknown>;
}
