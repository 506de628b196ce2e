import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreApp } from '@/core/services/app';
import { CoreLang } from '@/core/services/lang';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { clone } from '@/core/services/utils/values';
import type { CoreWSPreSets, CoreWSTextParams } from '@/core/services/ws';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { DATABASE_ERROR_CODE, LANGUAGE_SETTING } from '@/protocol';
import type { CoreSiteCache } from './cache';
import { isRefusal, reactToRefusal, toFailure } from './failures';
import { CoreSiteRequestQueue } from './request-queue';
import type { CoreSiteCall } from './requests';
import type { CoreSite } from './site';

const SITE_INFO_FUNCTION = 'core_webservice_get_site_info';

/** Brings a call to the site, stores the answer, and finds the next best one when none comes. */
export class CoreSiteCaller {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  private readonly queue: CoreSiteRequestQueue;
  /** Answers that somebody has got, with the place where they are stored. Equal calls that waited together get one object. */
  private readonly taken = new WeakMap<object, string>();

  constructor(private readonly site: CoreSite, private readonly cache: CoreSiteCache) {
    this.queue = new CoreSiteRequestQueue(site, cache);
  }

  async call<T>(call: CoreSiteCall): Promise<T> {
    if (call.preSets.forceOffline) {
      if (this.site.isLoggedOut()) throw new CoreSilentError(Translate.instant('core.lostconnection')); // the user is asked to log in
      throw new CoreError(Translate.instant('core.cannotconnect'));
    }

    try {
      return this.take(call, await this.send<T>(call));
    } catch (error) {
      return this.recover<T>(call, error);
    }
  }

  /** Stores an answer once, and makes it the caller's own. Nobody has had the time to change it since it came. */
  private take<T>(call: CoreSiteCall, answer: T): T {
    const { cacheId, preSets: { saveToCache, cacheKey, component, componentId }, question } = call;
    const place = saveToCache ? [cacheId, cacheKey, component, componentId, question.isOutdated].join() : '';
    const earlier = typeof answer === 'object' && answer ? this.taken.get(answer) : undefined;
    if (place && place !== earlier) this.store(call, answer);
    if (earlier !== undefined) return clone(answer);

    if (typeof answer === 'object' && answer) this.taken.set(answer, place);
    return answer;
  }

  /**
   * What to do without an answer. The order matters: what the site has decided about the call is never covered up by an old answer.
   */
  private async recover<T>(call: CoreSiteCall, error: unknown): Promise<T> {
    const { method, params, preSets, cacheId } = call;
    const failure = toFailure(error);
    if (failure.errorcode === DATABASE_ERROR_CODE && CoreTextUtils.hasUnicodeData(params)) {
      this.site.cleanUnicode = true;
      return this.site.request<T>(method, params, preSets);
    }

    // a site that is only being tried out has no session to speak of
    const reaction = this.site.id ? reactToRefusal(failure, params, this.site) : undefined;
    const isStored = reaction === 'store' ? preSets.saveToCache : !reaction && preSets.cacheErrors?.includes(failure.errorcode ?? '');
    if (isStored) this.store(call, failure);
    if (isStored || reaction === 'store' || reaction === 'fail') throw new CoreWSError(failure);

    // the user is being told why the session needs attention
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

  /** Sends a call in the right language, and once more when there is a reason to hope for another outcome. */
  private async send<T>({ method, params, preSets, wsPreSets }: CoreSiteCall): Promise<T> {
    const language = preSets.lang ? CoreLang.formatLanguage(preSets.lang, 'lms') : await CoreLang.getCurrentLanguage('lms');
    const sendAgain = (newParams: CoreWSTextParams, newWsPreSets: CoreWSPreSets): Promise<T> =>
      this.queue.callOrEnqueue<T>(method, newParams, { ...preSets, reusePending: false }, newWsPreSets);

    try {
      return await this.queue.callOrEnqueue<T>(method, { ...params, [LANGUAGE_SETTING]: language }, preSets, wsPreSets);
    } catch (error) {
      if (CoreUtils.isExpiredTokenError(error) && await this.hasNewToken(wsPreSets.wsToken)) {
        return sendAgain({ ...params, [LANGUAGE_SETTING]: language }, { ...wsPreSets, wsToken: this.site.token ?? '' });
      }
      if (method === SITE_INFO_FUNCTION && toFailure(error).errorcode === 'invalidparameter') {
        return sendAgain(params, wsPreSets); // some sites know no language there
      }
      throw error;
    }
  }

  /** Whether the user has logged in again since a call got its token, or is just about to have. */
  private async hasNewToken(oldToken: string): Promise<boolean> {
    if ((this.site.token ?? '') !== oldToken) return true;
    // a site that is only being tried out is part of the log-in: waiting for its end would never end
    if (!this.site.id || !CoreApp.isSSOAuthenticationOngoing()) return false;

    await CoreApp.waitForSSOAuthentication();
    return true;
  }

  /** Nobody waits for it, and a full disk is no reason to withhold an answer. */
  private store({ method, cacheId, preSets, question }: CoreSiteCall, answer: unknown): void {
    this.cache.save(cacheId, answer, preSets, question.isOutdated).catch((error: unknown) => {
      this.logger.error(`Error storing the answer of '${method}'`, error);
    });
  }
}
