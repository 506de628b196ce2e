/*
 * Gets the public settings from the stored answer or from the site, and falls back to an expired
 * answer when the site can't be asked. Without a database, the site is asked directly. Otherwise,
 * the settings for the cache are put together first, and equal calls that may use the cache share
 * one running read. Each successful request may also change the address of the site object, which
 * later requests then use. The request itself has a second way, for sites that reject the first
 * with a certain error.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { CoreWS } from '@/core/services/ws';
import type { CoreWSAjaxPreSets } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreSiteCache } from './cache';
import { CoreSiteOngoingRequests } from './ongoing-requests';
import type { CoreSite } from './site';
import type { CoreSitePublicConfig, CoreSiteWSPreSets } from './types';

const FUNCTION = 'tool_mobile_get_public_config';

/** Reads the public settings of a site. This works without an account, so the usual checks of calls are left out. */
export class CoreSitePublicConfigReader {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  private readonly ongoing = new CoreSiteOngoingRequests();

  constructor(
    private readonly site: CoreSite,
    private readonly cache: CoreSiteCache,
  ) {}

  /**
   * Rejects when only the cache may be used and there is no database, as there is nothing to read
   * from.
   */
  async get({ readingStrategy }: { readingStrategy?: CoreSitesReadingStrategy }): Promise<CoreSitePublicConfig> {
    if (!this.site.hasDb()) {
      if (readingStrategy === CoreSitesReadingStrategy.ONLY_CACHE)
        throw new CoreError('Cache not available to read public config');
      return this.request();
    }

    // The order of the spreads matters: the reading strategy replaces the defaults, and a site
    // with offline use disabled overrides both. Its calls neither read nor store an answer, and
    // with getFromCache off they don't join a running one.
    const usesCache = !this.site.isOfflineDisabled();
    const preSets: CoreSiteWSPreSets = {
      cacheKey: FUNCTION,
      getFromCache: true,
      saveToCache: true,
      emergencyCache: true,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      ...(usesCache ? {} : { getFromCache: false, saveToCache: false, emergencyCache: false }),
    };
    const cacheId = this.cache.getCacheId(FUNCTION, {});
    return this.ongoing.getFirst<CoreSitePublicConfig>({ cacheId, preSets }, () => this.read(cacheId, preSets));
  }

  /**
   * Bypasses the cache in both directions. The new address is set only here, so an answer from the
   * cache leaves the site's address as it is.
   */
  async request(): Promise<CoreSitePublicConfig> {
    const config = await this.callSite();
    if (config.httpswwwroot) this.site.siteUrl = CoreUrlUtils.removeUrlParams(config.httpswwwroot);

    return config;
  }

  private async read(cacheId: string, preSets: CoreSiteWSPreSets): Promise<CoreSitePublicConfig> {
    // A cache that can't be read counts as a cache without an answer, so the site is still asked.
    const cached = await CoreUtils.ignoreErrors(this.cache.get<CoreSitePublicConfig>(cacheId, preSets));
    if (cached) return cached.response;
    // Thrown outside the try block, so the fallback to an expired answer is not reached when
    // offline reading is forced.
    if (preSets.forceOffline) throw new CoreError(Translate.instant('core.cannotconnect'));

    try {
      const config = await this.request();
      // Not awaited: the caller gets the settings without waiting for the database.
      if (preSets.saveToCache) this.store(cacheId, config, preSets);
      return config;
    } catch (error) {
      // Only an explicit false turns the fallback off; a missing setting allows it.
      if (preSets.emergencyCache === false) throw error;
      const old = await CoreUtils.ignoreErrors(
        this.cache.get<CoreSitePublicConfig>(cacheId, { ...preSets, omitExpires: true, getFromCache: true }, true),
      );
      // The caller gets the error of the request, not that of the failed search for an old answer.
      if (!old) throw error;
      return old.response;
    }
  }

  private async callSite(): Promise<CoreSitePublicConfig> {
    const preSets: CoreWSAjaxPreSets = { siteUrl: this.site.getURL(), membersExpected: { wwwroot: 'string' } };
    try {
      return await CoreWS.callAjax<CoreSitePublicConfig>(FUNCTION, {}, preSets);
    } catch (error) {
      const isKnown = !!this.site.getInfo();
      const isRecent = this.site.isVersionGreaterEqualThan('3.8');
      // A second try makes sense only for this error code, and not if the site is known to be too
      // old. With site info and release 3.7, the first error is thrown at once; without site info,
      // the second way is tried, as the release is unknown.
      if (getErrorCode(error) !== 'codingerror' || (isKnown && !isRecent)) throw error;

      // This way also works on sites that only show pages to logged-in users, but not before release 3.8.
      try {
        return await CoreWS.callAjax<CoreSitePublicConfig>(FUNCTION, {}, { ...preSets, noLogin: true, useGet: true });
      } catch (secondError) {
        // If the release isn't known to be recent enough, the second failure may only mean that
        // this way is unsupported, so the first error is the one to report.
        throw isRecent ? secondError : error;
      }
    }
  }

  private store(cacheId: string, config: CoreSitePublicConfig, preSets: CoreSiteWSPreSets): void {
    // The rejection has to be handled here, because nobody waits for this promise.
    this.cache.save(cacheId, config, preSets).catch((error: unknown) => {
      this.logger.error('Error storing the public configuration', error);
    });
  }
}
