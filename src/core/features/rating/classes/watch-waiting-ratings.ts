import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CORE_RATING_SAVED, CORE_RATING_SYNCED } from '../constants';
import type { CoreRatingItemSet } from '../types';

/** Where the ratings are that somebody wants to hear of. */
export interface CoreRatingPlace {
  /** Of the activity. */
  cmId?: number;
  /** Default: all of the activity. */
  itemSetId?: number;
}

/**
 * Tells whether ratings in an activity wait on the device, whenever some are stored or were sent.
 *
 * @param getPlace Asked each time: pages may learn only later what they show.
 */
export function watchWaitingRatings(
  component: string, ratingArea: string, getPlace: () => CoreRatingPlace, tell: (doThey: boolean) => void, siteId: string,
): CoreEventObserver[] {
  const areMeant = (items: Omit<CoreRatingItemSet, 'courseId'>): boolean => {
    const { cmId, itemSetId = items.itemSetId } = getPlace();
    return items.component === component && items.ratingArea === ratingArea && items.contextLevel === 'module'
      && items.instanceId === cmId && items.itemSetId === itemSetId;
  };
  return [
    CoreEvents.on(CORE_RATING_SAVED, (items) => {
      if (areMeant(items)) tell(true);
    }, siteId),
    CoreEvents.on(CORE_RATING_SYNCED, (items) => {
      if (areMeant(items)) tell(false);
    }, siteId),
  ];
}
