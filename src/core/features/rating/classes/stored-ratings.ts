import { updateStored } from '@/core/classes/site/invalidate';
import { CORE_RATING_UNSET_RATING } from '../constants';
import type { CoreRatingDBRecord } from '../services/database';
import type { CoreRatingAddRatingResult, CoreRatingInfo } from '../types';

type FindCacheKey = (rating: CoreRatingDBRecord, siteId: string) => string | Promise<string>;

/** How activities find their stored answers with an item and its ratings. */
const finders = new Map<string, FindCacheKey>();

/** @param component That of the ratings, such as "mod_forum". */
export function storesRatings(component: string, find: FindCacheKey): void {
  finders.set(component, find);
}

/** Puts a rating that the site has taken into the stored answer with its item. */
export async function updateStoredRating(
  rating: CoreRatingDBRecord,
  { aggregate, count }: CoreRatingAddRatingResult,
  siteId: string,
): Promise<void> {
  const cacheKey = await finders.get(rating.component)?.(rating, siteId);
  if (!cacheKey) return;
  const change = ({ ratinginfo }: { ratinginfo?: CoreRatingInfo }): void => {
    const item = ratinginfo?.ratings?.find(({ itemid }) => itemid === rating.itemid);
    if (!item) return;
    item.rating = rating.rating === CORE_RATING_UNSET_RATING ? null : rating.rating;
    item.aggregatestr = aggregate ?? item.aggregatestr;
    item.count = count ?? item.count;
  };
  await updateStored(cacheKey, change, siteId);
}
