import { mergeMap, Observable, type OperatorFunction } from 'rxjs';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreUtils } from '@/core/services/utils';

interface Link<T> {
  data: T;
  readingStrategy?: CoreSitesReadingStrategy;
}

/**
 * Makes a second read from the data of a first one.
 *
 * When data are updated in the background, the second read takes what is stored as long as fresher data of the first one are on
 * their way, so that the site isn't asked twice.
 */
export function chainRequests<T, Result>(
  readingStrategy: CoreSitesReadingStrategy | undefined,
  callback: (data: T, readingStrategy?: CoreSitesReadingStrategy) => Observable<Result>,
): OperatorFunction<T, Result> {
  const link = readingStrategy === CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND ? linkUpdated : linkAll(readingStrategy);

  return (source) => link(source).pipe(mergeMap((value) => callback(value.data, value.readingStrategy)));
}

const linkAll = (readingStrategy?: CoreSitesReadingStrategy) => <T>(source: Observable<T>): Observable<Link<T>> =>
  source.pipe(mergeMap((data) => [{ data, readingStrategy }]));

function linkUpdated<T>(source: Observable<T>): Observable<Link<T>> {
  return new Observable((subscriber) => {
    let received = 0;
    let hasEnded = false;

    return source.subscribe({
      next: async (data) => {
        if (++received > 1) return subscriber.next({ data });

        await CoreUtils.nextTick(); // an only value ends the stream in the same turn
        if (received > 1) return; // overtaken
        const { UPDATE_IN_BACKGROUND, PREFER_CACHE } = CoreSitesReadingStrategy;
        subscriber.next({ data, readingStrategy: hasEnded ? UPDATE_IN_BACKGROUND : PREFER_CACHE });
      },
      error: (error) => subscriber.error(error),
      complete: async () => {
        hasEnded = true;
        await CoreUtils.nextTick();
        subscriber.complete();
      },
    });
  });
}
