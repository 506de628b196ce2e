import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { CoreTagCloud, CoreTagCollection, CoreTagIndex } from '../types';

export type * from '../types';

const CACHE_PREFIX = 'CoreTag:';
const FUNCTIONS = ['core_tag_get_tagindex_per_area', 'core_tag_get_tag_cloud', 'core_tag_get_tag_collections'];

/** Reads the tags of a site, and the items that have them. */
@Injectable({ providedIn: 'root' })
export class CoreTagProvider {
  /** The largest number of tags in a cloud. */
  static readonly SEARCH_LIMIT = 150;

  async areTagsAvailable(siteId?: string): Promise<boolean> {
    return this.areTagsAvailableInSite(await CoreSites.getSite(siteId));
  }

  /** False when there is no site. */
  areTagsAvailableInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site && FUNCTIONS.every((name) => site.wsAvailable(name)) && !site.isFeatureDisabled('NoDelegate_CoreTag');
  }

  /**
   * The most used tags.
   *
   * @param collectionId 0 for all collections.
   * @param search Only tags that contain this text.
   */
  async getTagCloud(
    collectionId = 0,
    isStandard = false,
    sort = 'name',
    search = '',
    fromContextId = 0,
    contextId = 0,
    recursive = true,
    limit = CoreTagProvider.SEARCH_LIMIT,
    siteId?: string,
  ): Promise<CoreTagCloud> {
    const site = await CoreSites.getSite(siteId);
    const params = {
      tagcollid: collectionId,
      isstandard: isStandard,
      limit,
      sort,
      search,
      fromctx: fromContextId,
      ctx: contextId,
      rec: recursive,
    };
    return site.read<CoreTagCloud>('core_tag_get_tag_cloud', params, {
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      cacheKey: this.getTagCloudKey(collectionId, isStandard, sort, search, fromContextId, contextId, recursive),
      // only searches use stored answers, so that the cloud which people see first is always the latest
      getFromCache: !!search,
    });
  }

  async getTagCollections(siteId?: string): Promise<CoreTagCollection[]> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.read<{ collections?: CoreTagCollection[] } | null>(
      'core_tag_get_tag_collections',
      undefined,
      {
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        cacheKey: this.getTagCollectionsKey(),
        // the first page of the app waits for this answer
        updateInBackground: true,
      },
    );
    if (!answer?.collections) throw new CoreError('Cannot fetch tag collections');
    return answer.collections;
  }

  /**
   * The items that have a tag, by kind.
   *
   * @param id 0 to find the tag by its name and collection.
   * @param areaId 0 for all kinds of items.
   */
  async getTagIndexPerArea(
    id: number,
    name = '',
    collectionId = 0,
    areaId = 0,
    fromContextId = 0,
    contextId = 0,
    recursive = true,
    page = 0,
    siteId?: string,
  ): Promise<CoreTagIndex[]> {
    const site = await CoreSites.getSite(siteId);
    const tagindex = {
      id,
      tag: name,
      tc: collectionId,
      ta: areaId,
      excl: true,
      from: fromContextId,
      ctx: contextId,
      rec: recursive,
      page,
    };
    const answer = await site
      .read<CoreTagIndex[] | null>(
        'core_tag_get_tagindex_per_area',
        { tagindex },
        {
          updateFrequency: CoreSiteUpdateFrequency.OFTEN,
          cacheKey: this.getTagIndexPerAreaKey(id, name, collectionId, areaId, fromContextId, contextId, recursive),
        },
      )
      .catch((error: unknown) => {
        if (!(error instanceof CoreWSError) || error.errorcode !== 'notagsfound') throw error;
        const message = Translate.instant('core.tag.notagsfound', { $a: name || id || '' });
        throw new CoreWSError({ ...error, message });
      });
    if (!answer) throw new CoreError('Cannot fetch tag index per area');
    return answer;
  }

  async invalidateTagCloud(
    collectionId?: number,
    isStandard?: boolean,
    sort?: string,
    search?: string,
    fromContextId?: number,
    contextId?: number,
    recursive?: boolean,
    siteId?: string,
  ): Promise<void> {
    const key = this.getTagCloudKey(collectionId, isStandard, sort, search, fromContextId, contextId, recursive);
    await invalidate(key, siteId);
  }

  async invalidateTagCollections(siteId?: string): Promise<void> {
    await invalidate(this.getTagCollectionsKey(), siteId);
  }

  /** Makes all stored pages of the answer old. */
  async invalidateTagIndexPerArea(
    id: number,
    name?: string,
    collectionId?: number,
    areaId?: number,
    fromContextId?: number,
    contextId?: number,
    recursive?: boolean,
    siteId?: string,
  ): Promise<void> {
    const key = this.getTagIndexPerAreaKey(id, name, collectionId, areaId, fromContextId, contextId, recursive);
    await invalidate(key, siteId);
  }

  getTagCloudKey(
    collectionId = 0,
    isStandard = false,
    sort = 'name',
    search = '',
    fromContextId = 0,
    contextId = 0,
    recursive = true,
  ): string {
    return cacheKey('cloud', collectionId, isStandard, sort, search, fromContextId, contextId, recursive);
  }

  getTagCollectionsKey(): string {
    return cacheKey('collections');
  }

  getTagIndexPerAreaKey(
    id: number,
    name = '',
    collectionId = 0,
    areaId = 0,
    fromContextId = 0,
    contextId = 0,
    recursive = true,
  ): string {
    return cacheKey('index', id, name, collectionId, areaId, fromContextId, contextId, recursive);
  }
}

export const CoreTag = makeSingletonProxy(CoreTagProvider);

function cacheKey(...values: (string | number | boolean)[]): string {
  return CACHE_PREFIX + values.map((value) => (typeof value === 'boolean' ? Number(value) : value)).join(':');
}
