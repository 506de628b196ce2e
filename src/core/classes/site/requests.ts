import { type Observable, throwError } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils, ToastDuration } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS, type CoreWSPreSets, type CoreWSTextParams } from '@/core/services/ws';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreLogger } from '@/core/singletons/logger';
import { FILE_URL_SETTING, FILTER_SETTING } from '@/protocol';
import type { CoreSiteCache, CoreSiteCachedAnswer, CoreSiteQuestion } from './cache';
import { CoreSiteCaller } from './caller';
import { isRefusal } from './failures';
import { CoreSiteOngoingRequests } from './ongoing-requests';
import type { CoreSite } from './site';
import type { CoreSiteWSPreSets } from './types';

/** The only function that may be called without a session. */
const LOGGED_OUT_FUNCTION = 'core_user_remove_user_device';

/** One call, ready to be sent. */
export interface CoreSiteCall {
  method: string;
  /** The parameters as text, with the settings of the call, but without its language. */
  params: CoreWSTextParams;
  /** The same for equal calls, so that they find each other's stored answers. */
  cacheId: string;
  preSets: CoreSiteWSPreSets;
  wsPreSets: CoreWSPreSets;
  question: CoreSiteQuestion;
}

/**
 * Handles every call that a feature makes: it answers from the device, from the site, or first from one and then from
 * the other.
 */
export class CoreSiteRequests {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  private readonly ongoing = new CoreSiteOngoingRequests();
  private readonly caller: CoreSiteCaller;

  constructor(
    private readonly site: CoreSite,
    private readonly cache: CoreSiteCache,
  ) {
    this.caller = new CoreSiteCaller(site, cache);
  }

  read<T>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Promise<T> {
    return this.request<T>(method, params, readPreSets(preSets));
  }

  readObservable<T>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Observable<T> {
    return this.requestObservable<T>(method, params, readPreSets(preSets));
  }

  write<T>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Promise<T> {
    return this.request<T>(method, params, writePreSets(preSets));
  }

  writeObservable<T>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Observable<T> {
    return this.requestObservable<T>(method, params, writePreSets(preSets));
  }

  async request<T>(method: string, params: object | undefined, preSets: CoreSiteWSPreSets): Promise<T> {
    const call = this.prepare(method, params ?? {}, preSets);
    return this.ongoing.getFirst<T>(call, (answerMeanwhile) => this.findAnswer(call, answerMeanwhile));
  }

  /** The call starts at once, even if nobody subscribes. */
  requestObservable<T>(method: string, params: object | undefined, preSets: CoreSiteWSPreSets): Observable<T> {
    try {
      const call = this.prepare(method, params ?? {}, preSets);
      return this.ongoing.share<T>(call, (answerMeanwhile) => this.findAnswer(call, answerMeanwhile));
    } catch (error) {
      return throwError(() => error);
    }
  }

  /**
   * Throws if the call is not allowed now. After the session has ended, stored answers can still be read, whatever
   * their age: somebody may be in the middle of an offline attempt, and could not store the last answers otherwise.
   */
  private checkAllowed(method: string, { getFromCache, omitExpires }: CoreSiteWSPreSets): void {
    if (this.isSessionOver(method)) {
      if (this.site.id) CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, this.site.id);
      if (!getFromCache || !omitExpires) throw new CoreSilentError(Translate.instant('core.lostconnection'));
    }
    if (this.site.isOfflineDisabled() && !CoreNetwork.isOnline()) {
      throw new CoreError(Translate.instant('core.errorofflinedisabled'));
    }
    if (this.site.getInfo() && !this.site.wsAvailable(method)) {
      this.logger.error(`WS function '${method}' is not available.`);
      throw new CoreError(Translate.instant('core.wsfunctionnotavailable'));
    }
  }

  private isSessionOver(method: string): boolean {
    return this.site.isLoggedOut() && method !== LOGGED_OUT_FUNCTION;
  }

  private prepare(method: string, params: object, preSets: CoreSiteWSPreSets): CoreSiteCall {
    this.checkAllowed(method, preSets);
    if (this.isSessionOver(method)) preSets = { ...preSets, forceOffline: true };
    const cleanUnicode = this.site.cleanUnicode && CoreTextUtils.hasUnicodeData(params);
    if (cleanUnicode) void CoreDomUtils.showToast('core.unicodenotsupported', true, ToastDuration.LONG);

    const textParams = CoreWS.convertValuesToString(
      {
        ...params,
        [FILTER_SETTING]: preSets.filter ?? true,
        [FILE_URL_SETTING]: preSets.rewriteurls ?? true,
      },
      cleanUnicode,
    );
    if (!textParams) throw new CoreError(Translate.instant('core.unicodenotsupportedcleanerror'));

    return {
      method,
      params: textParams,
      cacheId: this.cache.getCacheId(method, textParams),
      preSets: this.site.isOfflineDisabled()
        ? { ...preSets, getFromCache: false, saveToCache: false, emergencyCache: false }
        : preSets,
      wsPreSets: {
        siteUrl: this.site.getURL(),
        wsToken: this.site.token ?? '',
        cleanUnicode,
        typeExpected: preSets.typeExpected,
        responseExpected: preSets.responseExpected,
        membersExpected: preSets.membersExpected,
        splitRequest: preSets.splitRequest,
      },
      question: { cacheKey: preSets.cacheKey },
    };
  }

  /**
   * While an answer is being looked for, the cache knows the question. If something changes meanwhile, it notes that
   * the answer is old.
   */
  private async findAnswer<T>(call: CoreSiteCall, answerMeanwhile: (answer: T) => void): Promise<T | undefined> {
    const { questions } = this.cache;
    questions.add(call.question);
    try {
      return await this.readOrCall(call, answerMeanwhile);
    } finally {
      questions.delete(call.question);
    }
  }

  private async readOrCall<T>(call: CoreSiteCall, answerMeanwhile: (answer: T) => void): Promise<T | undefined> {
    const { cacheId, preSets } = call;
    const cached = preSets.getFromCache ? await this.cache.get<T>(cacheId, preSets).catch(() => undefined) : undefined;
    const isOld = !!cached && this.needsRefresh(call, cached);
    // An old refusal is not shown while the site is asked again, as the user may have got the permission since.
    if (!cached || (isOld && isRefusal(cached.response))) return checked(await this.caller.call<T>(call));

    const answer = checked(cached.response);
    if (!isOld) return answer;

    answerMeanwhile(answer);
    // the page shows the stored answer before the site is asked
    await CoreUtils.nextTick();
    await afterFirstContent();
    try {
      return checked(await this.caller.call<T>({ ...call, preSets: { ...preSets, emergencyCache: false } }));
    } catch (error) {
      this.logger.error('Error updating WS data in background', error);
      return undefined;
    }
  }

  private needsRefresh(
    { preSets }: CoreSiteCall,
    { expirationIgnored, expirationTime }: CoreSiteCachedAnswer,
  ): boolean {
    return (
      !!preSets.updateInBackground &&
      !CoreConstants.CONFIG.disableCallWSInBackground &&
      !expirationIgnored &&
      expirationTime !== undefined &&
      Date.now() > expirationTime
    );
  }
}

function readPreSets(preSets: CoreSiteWSPreSets = {}): CoreSiteWSPreSets {
  return {
    ...preSets,
    getFromCache: preSets.getFromCache ?? true,
    saveToCache: preSets.saveToCache ?? true,
    reusePending: preSets.reusePending ?? true,
  };
}

function writePreSets(preSets: CoreSiteWSPreSets = {}): CoreSiteWSPreSets {
  return {
    ...preSets,
    getFromCache: preSets.getFromCache ?? false,
    saveToCache: preSets.saveToCache ?? false,
    emergencyCache: preSets.emergencyCache ?? false,
    isWrite: true,
  };
}

/**
 * Throws if an answer is an error. Refusals are stored like answers, and a few functions send them without an
 * exception.
 */
function checked<T>(answer: T): T {
  if (isRefusal(answer)) throw new CoreWSError(answer);
  return answer;
}
