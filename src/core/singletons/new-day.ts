import moment from 'moment';
import { distinctUntilChanged, interval, map, merge, Observable, skip, startWith } from 'rxjs';
import { CorePlatform } from '@/core/services/platform';
import { Zone } from '@/core/singletons';

/** How often to look, in milliseconds. One timer until midnight would come late, as none runs while a device sleeps. */
const INTERVAL = 60_000;

/**
 * Emits when another day has begun since the subscription, for what says "today". If that was while the device slept, it
 * emits when the user comes back.
 */
export const newDay = new Observable<void>((subscriber) =>
  // outside, as nothing changes on the page most of the time
  Zone.runOutsideAngular(() =>
    merge(interval(INTERVAL), CorePlatform.resume)
      .pipe(
        startWith(undefined),
        map(() => moment().format('YYYY-MM-DD')),
        distinctUntilChanged(),
        skip(1),
      )
      .subscribe(() => Zone.run(() => subscriber.next())),
  ),
);
