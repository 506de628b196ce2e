import type { CoreEventSiteData } from '@/core/singletons/events';
import type { CoreCommentsItem } from './types';

export const CORE_COMMENTS_PAGE_NAME = 'comments';
/** Name by which a site switches comments off. */
export const CORE_COMMENTS_FEATURE_NAME = 'NoDelegate_CoreComments';
export const CORE_COMMENTS_SYNC_INTERVAL = 300000;

/** The comments of all items that match the event have to be read again. */
export const CORE_COMMENTS_REFRESH_COMMENTS = 'core_comments_refresh_comments';
/** Comments of an item were added or deleted on the site. */
export const CORE_COMMENTS_COUNT_CHANGED = 'core_comments_count_changed';
/** Comments or deletions that waited on the device were sent in the background. */
export const CORE_COMMENTS_AUTO_SYNCED = 'core_comments_autom_synced';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [CORE_COMMENTS_REFRESH_COMMENTS]: CoreEventSiteData & Partial<CoreCommentsItem>;
    [CORE_COMMENTS_COUNT_CHANGED]: CoreEventSiteData & Partial<CoreCommentsItem> & { countChange: number };
    [CORE_COMMENTS_AUTO_SYNCED]: CoreEventSiteData &
      Omit<CoreCommentsItem, 'component'> & { componentName: string; warnings: string[] };
  }
}
