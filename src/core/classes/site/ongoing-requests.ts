import { map, type Observable, ReplaySubject } from 'rxjs';
import { CoreUtils } from '@/core/services/utils';
import { CoreSiteOngoingRequestType } from './constants';
import type { CoreSiteWSPreSets } from './types';

/**
 * Finds the answer of a call. One that is to be followed by a fresher one goes to `answerMeanwhile`.
 *
 * @returns The last answer; nothing when only the earlier one is left.
 */
export type CoreSiteAnswerFinder<T> = (answerMeanwhile: (answer: T) => void) => Promise<T | undefined>;

/** The calls that are running, so that equal ones share their answers. */
export class CoreSiteOngoingRequests {
  private readonly streams = new Map<string, Observable<unknown>>();

  /**
   * Joins an equal call that is running, or starts one.
   *
   * Calls are equal only if they would take the same answers. Who joins late gets the answer given meanwhile.
   *
   * @returns A stream that gives each subscriber copies of its own.
   */
  share<T>(cacheId: string, preSets: CoreSiteWSPreSets, findAnswer: CoreSiteAnswerFinder<T>): Observable<T> {
    const type = preSets.updateInBackground ? CoreSiteOngoingRequestType.UPDATE_IN_BACKGROUND : CoreSiteOngoingRequestType.STANDARD;
    const key = [cacheId, type, !!preSets.omitExpires, !!preSets.forceOffline, preSets.emergencyCache === false].join();
    const mayJoin = preSets.updateInBackground || preSets.getFromCache;
    const stream = (mayJoin && this.streams.get(key)) || this.start(key, findAnswer);

    return stream.pipe(map((answer) => CoreUtils.clone(answer) as T));
  }

  private start<T>(key: string, findAnswer: CoreSiteAnswerFinder<T>): Observable<unknown> {
    const answers = new ReplaySubject<T>(1);
    this.streams.set(key, answers);
    const forget = (): void => {
      if (this.streams.get(key) === answers) this.streams.delete(key);
    };

    findAnswer((answer) => answers.next(answer)).then((answer) => {
      forget(); // first, as whoever gets the answer may ask again
      if (answer !== undefined) answers.next(answer);
      answers.complete();
    }, (error: unknown) => {
      forget();
      answers.error(error);
    });

    return answers;
  }
}
