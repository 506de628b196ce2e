import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreApp } from '@/core/services/app';
import { CoreLang } from '@/core/services/lang';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { clone } from '@/core/services/utils/values';
import type { CoreWSPreSets, CoreWSTextParams } from '@/core/services/ws';
import { invalidResponseError } from '@/core/services/ws/answers';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { DATABASE_ERROR_CODE, LANGUAGE_SETTING } from '@/protocol';
import { applyChange, type CoreSiteCache } from './cache';
import { isRefusal, reactToRefusal, toFailure } from './failures';
import { CoreSiteRequestQueue } from './request-queue';
import type { CoreSiteCall } from './requests';
import type { CoreSite } from './site';

const SITE_INFO_FUNCTION = 'core_webservice_get_site_info';

/** Sends calls to the site and stores the answers. When a call fails, it looks for a stored answer. */
export class CoreSiteCaller {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  private readonly queue: CoreSiteRequestQueue;
  /**
   * The answers that callers have got, with the place where each is stored. Equal calls that were sent together get the
   * same object.
   */
  private readonly taken = new WeakMap<object, string>();

  constructor(
    private readonly site: CoreSite,
    private readonly cache: CoreSiteCache,
  ) {
    this.queue = new CoreSiteRequestQueue(site, cache);
  }

  async call<T>(call: CoreSiteCall): Promise<T> {
    if (call.preSets.forceOffline) {
      // the app is already asking the user to log in
      if (this.site.isLoggedOut()) throw new CoreSilentError(Translate.instant('core.lostconnection'));
      throw new CoreError(Translate.instant('core.cannotconnect'));
    }

    try {
      const answer = await this.send<T>(call);
      if (Array.isArray(answer) && !answer.length && (await this.hasAnsweredMembers(call)))
        throw invalidResponseError(call.method, this.site.getURL());
      return this.take(call, answer);
    } catch (error) {
      return this.recover<T>(call, error);
    }
  }

  /**
   * Whether the device has an answer with members to the same question. Then the site doesn't answer an empty list, but
   * something between the app and the site may do so.
   */
  private async hasAnsweredMembers({ cacheId, preSets }: CoreSiteCall): Promise<boolean> {
    if (!preSets.saveToCache) return false;
    const stored = await CoreUtils.ignoreErrors(
      this.cache.get<unknown>(cacheId, { ...preSets, omitExpires: true, getFromCache: true }),
    );
    const { response } = stored ?? {};
    return typeof response === 'object' && !!response && !Array.isArray(response) && !isRefusal(response);
  }

  /**
   * Stores an answer, and gives it to the caller. If another caller has got the same object before, this one gets a
   * copy. Nothing may be awaited before that, as the object could be changed.
   */
  private take<T>(call: CoreSiteCall, received: T): T {
    const {
      cacheId,
      preSets: { saveToCache, cacheKey, component, componentId },
      question,
    } = call;
    const place = saveToCache ? [cacheId, cacheKey, component, componentId, question.isOutdated].join() : '';
    const earlier = typeof received === 'object' && received ? this.taken.get(received) : undefined;
    if (typeof received === 'object' && received && earlier === undefined) this.taken.set(received, place);
    const answer = update(earlier === undefined ? received : clone(received), question);
    if (place && place !== earlier) this.store(call, answer);
    return answer;
  }

  /**
   * Decides what to do when a call has failed. The order is important: when the site has refused the call, a stored
   * answer must not hide that.
   */
  private async recover<T>(call: CoreSiteCall, error: unknown): Promise<T> {
    const { method, params, preSets, cacheId } = call;
    const failure = toFailure(error);
    if (failure.errorcode === DATABASE_ERROR_CODE && CoreTextUtils.hasUnicodeData(params)) {
      this.site.cleanUnicode = true;
      return this.site.request<T>(method, params, preSets);
    }

    // without an id, the site is only being tried out for a login, and has no session that could end
    const reaction = this.site.id ? reactToRefusal(failure, params, this.site) : undefined;
    const isStored =
      reaction === 'store' ? preSets.saveToCache : !reaction && preSets.cacheErrors?.includes(failure.errorcode ?? '');
    if (isStored) this.store(call, failure);
    if (isStored || reaction === 'store' || reaction === 'fail') throw new CoreWSError(failure);

    // the app is already telling the user what is wrong with the session
    const finalError = reaction === 'told' ? new CoreSilentError(failure.message) : new CoreWSError(failure);
    if (preSets.emergencyCache === false) {
      this.logger.debug(`WS call '${method}' failed. Emergency cache is forbidden, rejecting.`);
      throw finalError;
    }
    if (preSets.deleteCacheIfWSError && CoreUtils.isWebServiceError(failure)) {
      void CoreUtils.ignoreErrors(this.cache.delete(cacheId, preSets));
      throw finalError;
    }

    this.logger.debug(`WS call '${method}' failed. Trying to use the emergency cache.`);
    const cached = await CoreUtils.ignoreErrors(
      this.cache.get<T>(cacheId, { ...preSets, omitExpires: true, getFromCache: true }, true),
    );
    if (!cached || isRefusal(cached.response)) throw finalError;
    return cached.response;
  }

  /**
   * Sends a call in the user's language. Sends it once more if there is a new token, or if the site doesn't know the
   * parameter for the language.
   */
  private async send<T>({ method, params, preSets, wsPreSets }: CoreSiteCall): Promise<T> {
    const language = preSets.lang
      ? CoreLang.formatLanguage(preSets.lang, 'lms')
      : await CoreLang.getCurrentLanguage('lms');
    const sendAgain = (newParams: CoreWSTextParams, newWsPreSets: CoreWSPreSets): Promise<T> =>
      this.queue.callOrEnqueue<T>(method, newParams, { ...preSets, reusePending: false }, newWsPreSets);

    try {
      return await this.queue.callOrEnqueue<T>(method, { ...params, [LANGUAGE_SETTING]: language }, preSets, wsPreSets);
    } catch (error) {
      if (CoreUtils.isExpiredTokenError(error) && (await this.hasNewToken(wsPreSets.wsToken))) {
        return sendAgain({ ...params, [LANGUAGE_SETTING]: language }, { ...wsPreSets, wsToken: this.site.token ?? '' });
      }
      if (method === SITE_INFO_FUNCTION && toFailure(error).errorcode === 'invalidparameter') {
        // some sites don't accept a language with this function
        return sendAgain(params, wsPreSets);
      }
      throw error;
    }
  }

  /**
   * Whether the user has logged in again since the call got its token. If a login in the browser is going on, this
   * waits for its end.
   */
  private async hasNewToken(oldToken: string): Promise<boolean> {
    if ((this.site.token ?? '') !== oldToken) return true;
    // Without an id, the site is being tried out as a part of the login. Waiting for the end of the login would then
    // never end.
    if (!this.site.id || !CoreApp.isSSOAuthenticationOngoing()) return false;

    await CoreApp.waitForSSOAuthentication();
    return true;
  }

  /**
   * Stores an answer without making anybody wait. If that fails, for example because the device is full, the caller
   * gets the answer all the same.
   */
  private store({ method, cacheId, preSets, question }: CoreSiteCall, answer: unknown): void {
    this.cache.save(cacheId, answer, preSets, question.isOutdated).catch((error: unknown) => {
      this.logger.error(`Error storing the answer of '${method}'`, error);
    });
  }
}

/** Makes the changes in an answer that the site may not have known when it was asked. */
function update<T>(answer: T, { changes = [] }: CoreSiteCall['question']): T {
  if (isRefusal(answer)) return answer;
  try {
    return changes.reduce<unknown>(applyChange, answer) as T;
  } catch {
    return answer; // another function can have the same key, with answers of another kind
  }
}
