import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CORE_RATING_SAVED, CORE_RATING_SYNCED } from '../constants';
import type { CoreRatingItemSet } from '../types';

/** The items whose ratings are watched. */
export interface CoreRatingPlace {
  /** Id of the activity's course module. */
  cmId?: number;
  /** Id of a set of items. By default, all items of the activity. */
  itemSetId?: number;
}

/**
 * Watches whether ratings in an activity wait to be sent, and calls a function when that changes.
 *
 * @param getPlace Called each time, as pages may only know later which activity they show.
 */
export function watchWaitingRatings(
  component: string,
  ratingArea: string,
  getPlace: () => CoreRatingPlace,
  tell: (doThey: boolean) => void,
  siteId: string,
): CoreEventObserver[] {
  const areMeant = (items: Omit<CoreRatingItemSet, 'courseId'>): boolean => {
    const { cmId, itemSetId = items.itemSetId } = getPlace();
    return (
      items.component === component &&
      items.ratingArea === ratingArea &&
      items.contextLevel === 'module' &&
      items.instanceId === cmId &&
      items.itemSetId === itemSetId
    );
  };
  return [
    CoreEvents.on(
      CORE_RATING_SAVED,
      (items) => {
        if (areMeant(items)) tell(true);
      },
      siteId,
    ),
    CoreEvents.on(
      CORE_RATING_SYNCED,
      (items) => {
        if (areMeant(items)) tell(false);
      },
      siteId,
    ),
  ];
}
