/*
 * Reads the site's settings through one web service function that returns them as a list of names
 * and values. Both ways of reading share one stored answer, which the last method makes old.
 */
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSites } from '@/core/services/sites';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreRxUtils } from '@/core/singletons/streams';
import type { CoreSite } from './site';
import type { CoreSiteConfig, CoreSiteConfigResponse } from './types';

const FUNCTION = 'tool_mobile_get_config';

/** Reads the settings that a site has for its users. */
export class CoreSiteConfigReader {
  constructor(private readonly site: CoreSite) {}

  get(name?: string, ignoreCache?: boolean): Promise<string | CoreSiteConfig> {
    // Rejects if the setting is missing, as the error thrown inside `map` becomes the error of the
    // stream.
    return CoreRxUtils.promiseOfFirstValue(
      this.getObservable(name, ignoreCache ? CoreSitesReadingStrategy.ONLY_NETWORK : undefined),
    );
  }

  getObservable(name?: string, readingStrategy?: CoreSitesReadingStrategy): Observable<string | CoreSiteConfig> {
    const preSets = { cacheKey: FUNCTION, ...CoreSites.getReadingStrategyPreSets(readingStrategy) };

    return this.site.readObservable<CoreSiteConfigResponse>(FUNCTION, {}, preSets).pipe(
      map(({ settings }) => {
        // Without a name, the list becomes an object. Values are turned into text, so a setting
        // with the number 1 is read as '1'.
        if (!name) return Object.fromEntries(settings.map((setting) => [setting.name, String(setting.value)]));

        const setting = settings.find((candidate) => candidate.name === name);
        if (!setting) throw new CoreError(`Site config not found: ${name}`);
        return String(setting.value);
      }),
    );
  }

  invalidate(): Promise<void> {
    return this.site.invalidateWsCacheForKey(FUNCTION);
  }
}
