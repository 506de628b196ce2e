/*
 * Finds out which filters are on in a context and turns raw texts into displayable ones. A lookup
 * goes through three stages: the lists in memory, the stored answer of the site, and the site
 * itself; `classifyFilters` then sorts the records by context and the result goes back into
 * memory. The system context is swapped for the site home before the request and its cache key are
 * built, and restored while sorting, so invalidation has to make the same swap. Formatting is
 * separate: it passes the given records to `CoreFilterDelegate` and post-processes the text.
 */
import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreFilterSiteMemory } from '../classes/site-memory';
import type { CoreFilterClassified, CoreFilterContext, CoreFilterFormatTextOptions, CoreFilterRecord } from '../types';
import { CoreFilterDelegate } from './filter-delegate';

/**
 * Start of the cache keys built here. Invalidating by prefix depends on it.
 */
const ROOT_CACHE_KEY = 'qzFilter:';
/**
 * Largest number of contexts in one request; longer lists are split.
 */
const MAX_CONTEXTS = 300;

/** The answer of "core_filters_get_available_in_context". */
interface AvailableFiltersResponse {
  filters: CoreFilterRecord[];
}

/** Reads which filters a site applies, and prepares texts for being shown. */
@Injectable({ providedIn: 'root' })
export class CoreFilterProvider {
  /**
   * Lists per site, under keys such as "course:5". An empty list is a valid entry and means that
   * the context has no filters.
   */
  private readonly contextsCache = new CoreFilterSiteMemory<CoreFilterRecord[]>();

  async canGetAvailableInContext(): Promise<boolean> {
    return this.canGetAvailableInContextInSite();
  }

  canGetAvailableInContextInSite(): boolean {
    // always true, as all supported sites can answer this
    return true;
  }

  /** Whether the app can ask the site for its filters. */
  async canGetFilters(siteId?: string): Promise<boolean> {
    return !(await this.checkFiltersDisabled(siteId));
  }

  canGetFiltersInSite(site = CoreSites.getCurrentSite()): boolean {
    return !this.checkFiltersDisabledInSite(site);
  }

  async checkFiltersDisabled(siteId?: string): Promise<boolean> {
    return this.checkFiltersDisabledInSite(await CoreSites.getSite(siteId));
  }

  /**
   * Without a site nothing counts as disabled, so this is false and `canGetFiltersInSite` is true.
   */
  checkFiltersDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled('CoreFilterDelegate');
  }

  /**
   * Prepares a text for being shown: applies the filters, and then cleans, shortens and marks it as the options say.
   * The result is HTML, unless the text was cleaned and has no marks.
   */
  async formatText(
    text: unknown,
    options: CoreFilterFormatTextOptions = {},
    filters?: CoreFilterRecord[],
    siteId?: string,
  ): Promise<string> {
    // Numbers, null and other values that aren't strings become an empty text, just as an empty
    // string does.
    if (!text || typeof text !== 'string') return '';
    // Filtering needs a context level: `{ contextLevel: 'course' }` turns it on by default, while
    // `{ filter: true }` alone leaves it off.
    const formatOptions = {
      ...options,
      clean: options.clean ?? false,
      filter: !!options.contextLevel && (options.filter ?? true),
    };

    let result = formatOptions.filter
      ? await CoreFilterDelegate.filterText(text, filters, formatOptions, [], siteId)
      : text;
    // The order matters. Filters may add tags, so cleaning follows them; shortening then counts
    // the visible text, and marking comes last so that its tags aren't cut.
    if (options.clean) result = CoreTextUtils.cleanTags(result, { singleLine: options.singleLine });
    if (options.shortenLength) result = CoreTextUtils.shortenText(result, options.shortenLength);
    if (!options.highlight) return result;
    // A cleaned text is plain text, so a "<" in it has to be escaped before mark tags turn it into
    // HTML. A text that wasn't cleaned is HTML already, and escaping would make its tags visible.
    return CoreTextUtils.highlightText(options.clean ? CoreTextUtils.escapeHTML(result) : result, options.highlight);
  }

  /** The filters that are on in each of the contexts. */
  async getAvailableInContexts(contexts: CoreFilterContext[], siteId?: string): Promise<CoreFilterClassified> {
    const site = await CoreSites.getSite(siteId);
    const known = contexts.map((context) => this.contextsCache.get(site, memoryKey(context)));
    // All or nothing: if one context is unknown, the whole list is looked up. An empty list of
    // contexts ends here with an empty object and no request.
    if (known.every((filters) => !!filters)) {
      const classified: CoreFilterClassified = {};
      contexts.forEach(
        ({ contextlevel, instanceid }, index) => ((classified[contextlevel] ??= {})[instanceid] = known[index]!),
      );
      return classified;
    }

    const { sent, hadSystem, hadSiteHome } = replaceSystemContext(contexts, site);
    const { filters } = await site.read<AvailableFiltersResponse>(
      'core_filters_get_available_in_context',
      { contexts: sent },
      {
        cacheKey: this.getAvailableInContextsCacheKey(sent),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        splitRequest: { param: 'contexts', maxLength: MAX_CONTEXTS },
        ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND),
      },
    );

    // Gets the original contexts, not the sent ones, so that the system context has its list in
    // the result.
    const classified = this.classifyFilters(contexts, filters, hadSystem, hadSiteHome, site);
    // Contexts without filters are stored too, as empty lists, so they aren't asked for again.
    // Object keys are strings, hence the conversion of the id.
    for (const [contextlevel, instances] of Object.entries(classified)) {
      for (const [instanceid, records] of Object.entries(instances)) {
        this.contextsCache.set(site, memoryKey({ contextlevel, instanceid: Number(instanceid) }), records);
      }
    }
    return classified;
  }

  async getAvailableInContext(contextLevel: string, instanceId: number, siteId?: string): Promise<CoreFilterRecord[]> {
    const filters = await this.getAvailableInContexts([{ contextlevel: contextLevel, instanceid: instanceId }], siteId);
    return filters[contextLevel]?.[instanceId] ?? [];
  }

  /**
   * Sorts the filters in an answer by context.
   *
   * @param contexts The requested contexts, including the system context if it was requested.
   * @param hadSystemContext Whether the system context was requested. Sites don't answer for it, so the site home is
   * used in its place.
   * @param hadSiteHomeContext Whether the site home itself was requested.
   */
  classifyFilters(
    contexts: CoreFilterContext[],
    filters: CoreFilterRecord[],
    hadSystemContext: boolean,
    hadSiteHomeContext: boolean,
    site: CoreSite,
  ): CoreFilterClassified {
    const classified: CoreFilterClassified = {};
    const listOf = ({ contextlevel: level, instanceid: id }: CoreFilterContext): CoreFilterRecord[] =>
      ((classified[level] ??= {})[id] ??= []);
    // Creates a list for each context in advance, so one without filters has an empty list instead
    // of none.
    contexts.forEach(listOf);
    // With a single context all records must belong to it, so they are taken without comparing
    // level and id. The system is excluded because its records arrive under the site home.
    if (contexts.length === 1 && !hadSystemContext) {
      listOf(contexts[0]).push(...filters);
      return classified;
    }

    for (const filter of filters) {
      const isSiteHome = filter.contextlevel === 'course' && filter.instanceid === site.getSiteHomeId();
      // A site home record stays under "course" unless it was fetched only to stand in for the
      // system.
      if (!hadSystemContext || !isSiteHome || hadSiteHomeContext) listOf(filter).push(filter);
      if (!hadSystemContext || !isSiteHome) continue;

      // What the site home inherits is the system's own state. A record with the local state 0 and
      // the inherited state 1 becomes a system record with 1 and 1.
      const systemFilter = {
        ...filter,
        contextlevel: 'system',
        instanceid: 0,
        contextid: -1,
        localstate: filter.inheritedstate,
      };
      listOf(systemFilter).push(systemFilter);
    }
    return classified;
  }

  getAvailableInContextsCacheKey(contexts: CoreFilterContext[]): string {
    // Drops other properties, so that equal contexts give equal keys. The order still counts: the
    // same contexts in another order have another key.
    const plainContexts = contexts.map(({ contextlevel, instanceid }) => ({ contextlevel, instanceid }));
    return this.getAvailableInContextsPrefixCacheKey() + JSON.stringify(plainContexts);
  }

  getAvailableInContextsPrefixCacheKey(): string {
    return `${ROOT_CACHE_KEY}availableInContexts:`;
  }

  async invalidateAllAvailableInContext(siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getAvailableInContextsPrefixCacheKey(), siteId);
  }

  /**
   * Reaches the stored answer for exactly this list, not those of other lists that share some of
   * its contexts. Invalidating the system also invalidates the answer for the site home alone, as
   * both have the same key.
   */
  async invalidateAvailableInContexts(contexts: CoreFilterContext[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getAvailableInContextsCacheKey(replaceSystemContext(contexts, site).sent));
  }

  async invalidateAvailableInContext(contextLevel: string, instanceId: number, siteId?: string): Promise<void> {
    await this.invalidateAvailableInContexts([{ contextlevel: contextLevel, instanceid: instanceId }], siteId);
  }
}

function memoryKey({ contextlevel, instanceid }: CoreFilterContext): string {
  return `${contextlevel}:${instanceid}`;
}

/** Replaces the system context by the site home, which has the same filters. Sites only answer for the latter. */
function replaceSystemContext(
  contexts: CoreFilterContext[],
  site: CoreSite,
): { sent: CoreFilterContext[]; hadSystem: boolean; hadSiteHome: boolean } {
  const siteHome = { contextlevel: 'course', instanceid: site.getSiteHomeId() };
  const index = contexts.findIndex(({ contextlevel }) => contextlevel === 'system');
  // `hadSiteHome` is false here even if the site home is in the list; `classifyFilters` only looks
  // at it when the system was requested.
  if (index < 0) return { sent: contexts, hadSystem: false, hadSiteHome: false };

  const hadSiteHome = contexts.some((context) => memoryKey(context) === memoryKey(siteHome));
  // Works on a copy, so the caller's list keeps its system context. With 1 as the site home,
  // system and module 7 become course 1 and module 7, while system and course 1 become just course
  // 1.
  const sent = [...contexts];
  sent.splice(index, 1, ...(hadSiteHome ? [] : [siteHome]));
  return { sent, hadSystem: true, hadSiteHome };
}

export const CoreFilter = makeSingletonProxy(CoreFilterProvider);
