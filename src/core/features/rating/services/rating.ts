import { Injectable } from '@angular/core';
import { sendOrStore } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { invalidResponseError } from '@/core/services/ws/answers';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { updateStoredRating } from '../classes/stored-ratings';
import {
  CORE_RATING_AGGREGATE_CHANGED,
  CORE_RATING_FEATURE_NAME,
  CORE_RATING_SAVED,
  CORE_RATING_UNSET_RATING,
  CoreRatingAggregation,
} from '../constants';
import type { CoreRatingAddRatingResult, CoreRatingInfo, CoreRatingItemRating } from '../types';
import type { CoreRatingDBRecord } from './database';
import { CoreRatingOffline } from './rating-offline';
import { CoreRatingSync } from './rating-sync';

export type * from '../types';

const CACHE_PREFIX = 'CoreRating:';
const DEFAULT_SORT = 'timemodified';
/** Since these releases, sites send the pictures of the people who have rated. */
const RELEASES_WITH_PICTURES = ['3.6.5', '3.7.1', '3.8'];

/** Ratings of items in activities. */
@Injectable({ providedIn: 'root' })
export class CoreRatingProvider {
  static readonly AGGREGATE_NONE = CoreRatingAggregation.NONE;
  static readonly AGGREGATE_AVERAGE = CoreRatingAggregation.AVERAGE;
  static readonly AGGREGATE_COUNT = CoreRatingAggregation.COUNT;
  static readonly AGGREGATE_MAXIMUM = CoreRatingAggregation.MAXIMUM;
  static readonly AGGREGATE_MINIMUM = CoreRatingAggregation.MINIMUM;
  static readonly AGGREGATE_SUM = CoreRatingAggregation.SUM;
  static readonly UNSET_RATING = CORE_RATING_UNSET_RATING;
  static readonly RATING_SAVED_EVENT = CORE_RATING_SAVED;
  static readonly AGGREGATE_CHANGED_EVENT = CORE_RATING_AGGREGATE_CHANGED;

  /** Always true, as all supported sites can do this. Scripts of site plugins still ask. */
  isAddRatingWSAvailable(): boolean {
    return true;
  }

  isRatingDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled(CORE_RATING_FEATURE_NAME);
  }

  async isRatingDisabled(siteId?: string): Promise<boolean> {
    return this.isRatingDisabledInSite(await CoreSites.getSite(siteId));
  }

  /** Rates an item. Answers the new result, or nothing when the rating waits on the device. */
  async addRating(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemId: number,
    itemSetId: number,
    courseId: number,
    scaleId: number,
    rating: number,
    ratedUserId: number,
    aggregateMethod: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreRatingAddRatingResult | undefined> {
    const row = await CoreRatingOffline.toRatingRow(
      component,
      ratingArea,
      contextLevel,
      instanceId,
      itemId,
      itemSetId,
      courseId,
      scaleId,
      rating,
      ratedUserId,
      aggregateMethod,
      siteId,
    );
    const send = async (): Promise<CoreRatingAddRatingResult> => {
      await CoreRatingOffline.deleteRating(component, ratingArea, contextLevel, instanceId, itemId, siteId);
      // An older rating was deleted from the device, but a sync may be sending it at the moment. It must not arrive
      // after this one.
      await CoreRatingSync.waitForSync(
        CoreRatingSync.getItemSetSyncId(component, ratingArea, contextLevel, instanceId, itemSetId),
        siteId,
      );
      return this.sendRating(row.record, siteId);
    };
    const result = await sendOrStore({ siteId, send, rows: async () => row });
    if (result) return result;
    CoreEvents.trigger(
      CORE_RATING_SAVED,
      { component, ratingArea, contextLevel, instanceId, itemSetId, itemId },
      siteId,
    );
    return undefined;
  }

  /** Sends a rating, and puts it into the stored answer with its item. */
  async sendRating(record: CoreRatingDBRecord, siteId: string): Promise<CoreRatingAddRatingResult> {
    const { component, ratingarea, contextlevel, instanceid, itemid, scaleid, rating, rateduserid, aggregation } =
      record;
    const result = await this.addRatingOnline(
      component,
      ratingarea,
      contextlevel,
      instanceid,
      itemid,
      scaleid,
      rating,
      rateduserid,
      aggregation,
      siteId,
    );
    await CoreUtils.ignoreErrors(updateStoredRating(record, result, siteId));
    return result;
  }

  async addRatingOnline(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemId: number,
    scaleId: number,
    rating: number,
    ratedUserId: number,
    aggregateMethod: number,
    siteId?: string,
  ): Promise<CoreRatingAddRatingResult> {
    const site = await CoreSites.getSite(siteId);
    const result = await site.write<CoreRatingAddRatingResult | []>('core_rating_add_rating', {
      contextlevel: contextLevel,
      instanceid: instanceId,
      component,
      ratingarea: ratingArea,
      itemid: itemId,
      scaleid: scaleId,
      rating,
      rateduserid: ratedUserId,
      aggregation: aggregateMethod,
    });
    // no site answers a list, and no member is in all their answers
    if (Array.isArray(result)) throw invalidResponseError('core_rating_add_rating', site.getURL());
    // the site has the rating, so errors of the stored answers don't matter
    await CoreUtils.ignoreErrors(
      this.invalidateRatingItems(
        contextLevel,
        instanceId,
        component,
        ratingArea,
        itemId,
        scaleId,
        undefined,
        site.getId(),
      ),
    );
    CoreEvents.trigger(
      CORE_RATING_AGGREGATE_CHANGED,
      {
        contextLevel,
        instanceId,
        component,
        ratingArea,
        itemId,
        aggregate: result.aggregate,
        count: result.count,
      },
      site.getId(),
    );
    return result;
  }

  /** All ratings of an item, with the people who have given them. */
  async getItemRatings(
    contextLevel: string,
    instanceId: number,
    component: string,
    ratingArea: string,
    itemId: number,
    scaleId: number,
    sort = DEFAULT_SORT,
    courseId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreRatingItemRating[]> {
    const site = await CoreSites.getSite(siteId);
    const { ratings } = await site.read<{ ratings: CoreRatingItemRating[] }>(
      'core_rating_get_item_ratings',
      {
        contextlevel: contextLevel,
        instanceid: instanceId,
        component,
        ratingarea: ratingArea,
        itemid: itemId,
        scaleid: scaleId,
        sort,
      },
      {
        cacheKey: this.getItemRatingsCacheKey(contextLevel, instanceId, component, ratingArea, itemId, scaleId, sort),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        ...(ignoreCache && CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_NETWORK)),
      },
    );
    if (this.sendsPictures(site)) return ratings;

    return Promise.all(
      ratings.map(async (rating) => {
        const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(rating.userid, courseId, true, site.getId()));
        return { ...rating, userpictureurl: user?.profileimageurl ?? '' };
      }),
    );
  }

  /** Joins the rating data of several answers about the same items. */
  mergeRatingInfos(infos: (CoreRatingInfo | undefined)[]): CoreRatingInfo | undefined {
    const given = infos.filter((info) => !!info);
    if (!given.length) return undefined;
    const scales = new Map(given.flatMap((info) => info.scales ?? []).map((scale) => [scale.id, scale]));
    const ratings = new Map(given.flatMap((info) => info.ratings ?? []).map((rating) => [rating.itemid, rating]));
    return { ...given[0], scales: [...scales.values()], ratings: [...ratings.values()] };
  }

  /** Makes the ratings of all items available offline. */
  async prefetchRatings(
    contextLevel: string,
    instanceId: number,
    scaleId: number,
    courseId?: number,
    ratingInfo?: CoreRatingInfo,
    siteId?: string,
  ): Promise<void> {
    if (!ratingInfo?.ratings) return;
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    const { component, ratingarea } = ratingInfo;
    const ratings = (
      await Promise.all(
        ratingInfo.ratings.map(({ itemid }) =>
          this.getItemRatings(
            contextLevel,
            instanceId,
            component,
            ratingarea,
            itemid,
            scaleId,
            undefined,
            courseId,
            id,
            true,
          ),
        ),
      )
    ).flat();
    if (!this.sendsPictures(site))
      await CoreUser.prefetchProfiles(
        ratings.map(({ userid }) => userid),
        courseId,
        id,
      );
  }

  async invalidateRatingItems(
    contextLevel: string,
    instanceId: number,
    component: string,
    ratingArea: string,
    itemId: number,
    scaleId: number,
    sort = DEFAULT_SORT,
    siteId?: string,
  ): Promise<void> {
    await invalidate(
      this.getItemRatingsCacheKey(contextLevel, instanceId, component, ratingArea, itemId, scaleId, sort),
      siteId,
    );
  }

  getItemRatingsCacheKey(
    contextLevel: string,
    instanceId: number,
    component: string,
    ratingArea: string,
    itemId: number,
    scaleId: number,
    sort: string,
  ): string {
    return CACHE_PREFIX + [contextLevel, instanceId, component, ratingArea, itemId, scaleId, sort].join(':');
  }

  private sendsPictures(site: CoreSite): boolean {
    return site.isVersionGreaterEqualThan(RELEASES_WITH_PICTURES);
  }
}

export const CoreRating = makeSingletonProxy(CoreRatingProvider);
