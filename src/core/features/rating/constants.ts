import type { CoreEventSiteData } from '@/core/singletons/events';
import type { CoreRatingItemSet } from './types';

/** Name by which a site switches ratings off. */
export const CORE_RATING_FEATURE_NAME = 'NoDelegate_CoreRating';

/** How the ratings of an item are combined. In activities, this is the setting "assessed". */
export enum CoreRatingAggregation {
  NONE = 0,
  AVERAGE = 1,
  COUNT = 2,
  MAXIMUM = 3,
  MINIMUM = 4,
  SUM = 5,
}

/** The value of the entry "no rating". */
export const CORE_RATING_UNSET_RATING = -999;

/** A rating was stored on the device, to be sent later. */
export const CORE_RATING_SAVED = 'core_rating_rating_saved';
/** The site has stored a rating. */
export const CORE_RATING_AGGREGATE_CHANGED = 'core_rating_aggregate_changed';
/** The waiting ratings for a set of items were sent. */
export const CORE_RATING_SYNCED = 'core_rating_synced';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [CORE_RATING_SAVED]: CoreEventSiteData & Omit<CoreRatingItemSet, 'courseId'> & { itemId: number };
    [CORE_RATING_AGGREGATE_CHANGED]: CoreEventSiteData &
      Omit<CoreRatingItemSet, 'courseId' | 'itemSetId'> & { itemId: number; aggregate?: string; count?: number };
    [CORE_RATING_SYNCED]: CoreEventSiteData & CoreRatingItemSet & { warnings: string[] };
  }
}
