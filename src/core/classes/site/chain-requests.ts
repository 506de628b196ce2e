import { mergeMap, Observable, type OperatorFunction } from 'rxjs';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreUtils } from '@/core/services/utils';

interface Link<T> {
  data: T;
  readingStrategy?: CoreSitesReadingStrategy;
}

/**
 * Makes a second request with the data of a first one.
 *
 * When data are updated in the background, the first request answers twice: stored data, then fresh ones. The second
 * request uses stored data for the first answer, so that the site isn't asked twice.
 */
export function chainRequests<T, Result>(
  readingStrategy: CoreSitesReadingStrategy | undefined,
  callback: (data: T, readingStrategy?: CoreSitesReadingStrategy) => Observable<Result>,
): OperatorFunction<T, Result> {
  const link =
    readingStrategy === CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND ? linkUpdated : linkAll(readingStrategy);

  return (source) => link(source).pipe(mergeMap((value) => callback(value.data, value.readingStrategy)));
}

const linkAll =
  (readingStrategy?: CoreSitesReadingStrategy) =>
  <T>(source: Observable<T>): Observable<Link<T>> =>
    source.pipe(mergeMap((data) => [{ data, readingStrategy }]));

function linkUpdated<T>(source: Observable<T>): Observable<Link<T>> {
  return new Observable((subscriber) => {
    let received = 0;
    let hasEnded = false;

    return source.subscribe({
      next: async (data) => {
        if (++received > 1) return subscriber.next({ data });

        // if there is only one value, the stream ends right after it
        await CoreUtils.nextTick();
        // a newer value has come, which is passed on instead
        if (received > 1) return;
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
