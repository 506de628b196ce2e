import { firstValueFrom, map, type Observable, ReplaySubject } from 'rxjs';
import { clone } from '@/core/services/utils/values';
import { CoreSiteOngoingRequestType } from './constants';
import type { CoreSiteQuestion } from './cache';
import type { CoreSiteCall } from './requests';

/**
 * Finds the answer of a call. One that is to be followed by a fresher one goes to `answerMeanwhile`.
 *
 * @returns The last answer; nothing when only the earlier one is left. It belongs to whoever asked.
 */
export type CoreSiteAnswerFinder<T> = (answerMeanwhile: (answer: T) => void) => Promise<T | undefined>;

type OngoingCall = Pick<CoreSiteCall, 'cacheId' | 'preSets'> & Partial<Pick<CoreSiteCall, 'question'>>;

interface OngoingRequest {
  answers: ReplaySubject<unknown>;
  question?: CoreSiteQuestion;
  /** Whether more than one may get the same answer. */
  isShared: boolean;
}

/**
 * The calls that are running, so that equal ones share their answers. Whoever joins late gets the answer given meanwhile.
 *
 * Calls are equal only if they would take the same answers. Everybody gets an object of their own.
 */
export class CoreSiteOngoingRequests {
  private readonly requests = new Map<string, OngoingRequest>();

  /** All answers of a call, for any number of subscribers. */
  share<T>(call: OngoingCall, findAnswer: CoreSiteAnswerFinder<T>): Observable<T> {
    const request = this.joinOrStart(call, findAnswer);
    request.isShared = true;
    return request.answers.pipe(map((answer) => clone(answer) as T));
  }

  /** The first answer of a call. */
  async getFirst<T>(call: OngoingCall, findAnswer: CoreSiteAnswerFinder<T>): Promise<T> {
    const request = this.joinOrStart(call, findAnswer);
    const answer = await firstValueFrom(request.answers) as T;
    return request.isShared ? clone(answer) : answer; // a copy takes half as long as it took to read the answer
  }

  private joinOrStart<T>({ cacheId, preSets, question }: OngoingCall, findAnswer: CoreSiteAnswerFinder<T>): OngoingRequest {
    const { updateInBackground, getFromCache, omitExpires, forceOffline, emergencyCache } = preSets;
    const type = updateInBackground ? CoreSiteOngoingRequestType.UPDATE_IN_BACKGROUND : CoreSiteOngoingRequestType.STANDARD;
    const key = `${cacheId},${type},${!!omitExpires},${!!forceOffline},${emergencyCache === false}`;
    const running = updateInBackground || getFromCache ? this.requests.get(key) : undefined;
    if (!running || running.question?.isOutdated) {
      return this.start(key, { question, isShared: !!updateInBackground }, findAnswer);
    }

    running.isShared = true;
    return running; // whoever joins between two answers gets the first one, too
  }

  private start<T>(key: string, about: Omit<OngoingRequest, 'answers'>, findAnswer: CoreSiteAnswerFinder<T>): OngoingRequest {
    const answers = new ReplaySubject<unknown>(1);
    const request: OngoingRequest = { answers, ...about };
    this.requests.set(key, request);

    findAnswer((answer) => answers.next(answer)).then((answer) => {
      this.forget(key, request); // first, as whoever gets the answer may ask again
      if (answer !== undefined) answers.next(answer);
      answers.complete();
    }, (error: unknown) => {
      this.forget(key, request);
      answers.error(error);
    });

    return request;
  }

  private forget(key: string, request: OngoingRequest): void {
    if (this.requests.get(key) === request) this.requests.delete(key);
  }
}
