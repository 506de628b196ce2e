import { firstValueFrom, map, type Observable, ReplaySubject } from 'rxjs';
import { clone } from '@/core/services/utils/values';
import { CoreSiteOngoingRequestType } from './constants';
import type { CoreSiteQuestion } from './cache';
import type { CoreSiteCall } from './requests';

/**
 * Finds the answer to a call. If a fresher answer is to follow, the earlier one is passed to `answerMeanwhile`.
 *
 * @returns The last answer, or nothing when there is none besides the earlier one. The caller may change it.
 */
export type CoreSiteAnswerFinder<T> = (answerMeanwhile: (answer: T) => void) => Promise<T | undefined>;

type OngoingCall = Pick<CoreSiteCall, 'cacheId' | 'preSets'> & Partial<Pick<CoreSiteCall, 'question'>>;

interface OngoingRequest {
  answers: ReplaySubject<unknown>;
  question?: CoreSiteQuestion;
  /** Whether several callers may get this answer. */
  isShared: boolean;
}

/**
 * The calls that are running, so that equal ones share their answers. A caller who joins later also gets an answer that
 * was given before.
 *
 * Calls are only equal if they accept the same answers. Each caller gets an object of its own.
 */
export class CoreSiteOngoingRequests {
  private readonly requests = new Map<string, OngoingRequest>();

  /** All answers to a call. Can be subscribed to several times. */
  share<T>(call: OngoingCall, findAnswer: CoreSiteAnswerFinder<T>): Observable<T> {
    const request = this.joinOrStart(call, findAnswer);
    request.isShared = true;
    return request.answers.pipe(map((answer) => clone(answer) as T));
  }

  /** The first answer of a call. */
  async getFirst<T>(call: OngoingCall, findAnswer: CoreSiteAnswerFinder<T>): Promise<T> {
    const request = this.joinOrStart(call, findAnswer);
    const answer = (await firstValueFrom(request.answers)) as T;
    // copying the answer takes half the time of reading its JSON again
    return request.isShared ? clone(answer) : answer;
  }

  private joinOrStart<T>(
    { cacheId, preSets, question }: OngoingCall,
    findAnswer: CoreSiteAnswerFinder<T>,
  ): OngoingRequest {
    const { updateInBackground, getFromCache, omitExpires, forceOffline, emergencyCache } = preSets;
    const type = updateInBackground
      ? CoreSiteOngoingRequestType.UPDATE_IN_BACKGROUND
      : CoreSiteOngoingRequestType.STANDARD;
    const key = `${cacheId},${type},${!!omitExpires},${!!forceOffline},${emergencyCache === false}`;
    const running = updateInBackground || getFromCache ? this.requests.get(key) : undefined;
    if (!running || running.question?.isOutdated) {
      return this.start(key, { question, isShared: !!updateInBackground }, findAnswer);
    }

    running.isShared = true;
    // the first answer is repeated for callers who join before the second one
    return running;
  }

  private start<T>(
    key: string,
    about: Omit<OngoingRequest, 'answers'>,
    findAnswer: CoreSiteAnswerFinder<T>,
  ): OngoingRequest {
    const answers = new ReplaySubject<unknown>(1);
    const request: OngoingRequest = { answers, ...about };
    this.requests.set(key, request);

    findAnswer((answer) => answers.next(answer)).then(
      (answer) => {
        // before the answer is passed on, as whoever gets it may make the same call again
        this.forget(key, request);
        if (answer !== undefined) answers.next(answer);
        answers.complete();
      },
      (error: unknown) => {
        this.forget(key, request);
        answers.error(error);
      },
    );

    return request;
  }

  private forget(key: string, request: OngoingRequest): void {
    if (this.requests.get(key) === request) this.requests.delete(key);
  }
}
