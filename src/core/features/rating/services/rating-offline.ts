/*
 * Keeps waiting ratings in the site's database, one row for an item. Callers add a row when a
 * rating can't be sent, list the item sets that have rows, read the rows of a set and delete them
 * once they are dealt with. The two helpers at the end build the conditions: itemColumns names
 * exactly one item, while conditionsFor can span many.
 */
import { Injectable } from '@angular/core';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreRatingItemSet } from '../types';
import { CORE_RATING_TABLE, type CoreRatingDBRecord } from './database';

/** Stores ratings until the site has them. There is at most one for each item. */
@Injectable({ providedIn: 'root' })
export class CoreRatingOfflineProvider {
  /** Rejects when there is none. */
  async getRating(
    contextLevel: string,
    instanceId: number,
    component: string,
    ratingArea: string,
    itemId: number,
    siteId?: string,
  ): Promise<CoreRatingDBRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(CORE_RATING_TABLE, itemColumns(component, ratingArea, contextLevel, instanceId, itemId));
  }

  /**
   * Builds the row without storing it; addRating does both. The row is bound to the site that
   * siteId names.
   */
  async toRatingRow(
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
    siteId?: string,
  ): Promise<CoreWaitingRow<CoreRatingDBRecord>> {
    const record: CoreRatingDBRecord = {
      ...itemColumns(component, ratingArea, contextLevel, instanceId, itemId),
      itemsetid: itemSetId,
      courseid: courseId,
      scaleid: scaleId,
      rating,
      rateduserid: ratedUserId,
      aggregation: aggregateMethod,
    };
    return toWaitingRow(await CoreSites.getSite(siteId), CORE_RATING_TABLE, record);
  }

  async addRating(...rating: Parameters<CoreRatingOfflineProvider['toRatingRow']>): Promise<void> {
    await storeRows([await this.toRatingRow(...rating)]);
  }

  /**
   * Deletes the item's row whatever its rating is, unlike deleteSentRating, which compares the
   * value too.
   */
  async deleteRating(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemId: number,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(CORE_RATING_TABLE, itemColumns(component, ratingArea, contextLevel, instanceId, itemId));
  }

  /** Deletes a rating that the site has stored or refused, unless the user has chosen another one meanwhile. */
  async deleteSentRating(
    { component, ratingarea, contextlevel, instanceid, itemid, rating }: CoreRatingDBRecord,
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    // With the rating among the conditions, a newer choice survives: if 2 was sent and the row has
    // 4 by now, nothing matches and the 4 waits for the next sync.
    await db.deleteRecords(CORE_RATING_TABLE, {
      ...itemColumns(component, ratingarea, contextlevel, instanceid, itemid),
      rating,
    });
  }

  /** The sets of items that have waiting ratings. */
  async getItemSets(
    component: string,
    ratingArea: string,
    contextLevel?: string,
    instanceId?: number,
    itemSetId?: number,
    siteId?: string,
  ): Promise<CoreRatingItemSet[]> {
    const db = await CoreSites.getSiteDb(siteId);
    // DISTINCT turns the rows into sets: waiting ratings for posts 7 and 8 of discussion 3 give
    // one entry, not two.
    const sets = await db.getRecords<
      Pick<CoreRatingDBRecord, 'contextlevel' | 'instanceid' | 'itemsetid' | 'courseid'>
    >(
      CORE_RATING_TABLE,
      conditionsFor(component, ratingArea, contextLevel, instanceId, itemSetId),
      'itemsetid',
      'DISTINCT contextlevel, instanceid, itemsetid, courseid',
    );
    // The component and area come from the arguments, as the conditions already fix them for all
    // rows.
    return sets.map(({ contextlevel, instanceid, itemsetid, courseid }) => ({
      component,
      ratingArea,
      contextLevel: contextlevel,
      instanceId: instanceid,
      itemSetId: itemsetid,
      courseId: courseid,
    }));
  }

  /**
   * Matches every value exactly. An itemSetId of 0 finds the rows without a set, whereas
   * getItemSets and hasRatings take 0 as not given.
   */
  async getRatings(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemSetId: number,
    siteId?: string,
  ): Promise<CoreRatingDBRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(CORE_RATING_TABLE, {
      component,
      ratingarea: ratingArea,
      contextlevel: contextLevel,
      instanceid: instanceId,
      itemsetid: itemSetId,
    });
  }

  /**
   * The context level and instance narrow the search only when both are given. An itemSetId of 0
   * doesn't narrow it, so ratings of other sets count too.
   */
  async hasRatings(
    component: string,
    ratingArea: string,
    contextLevel?: string,
    instanceId?: number,
    itemSetId?: number,
    siteId?: string,
  ): Promise<boolean> {
    const db = await CoreSites.getSiteDb(siteId);
    // The answer of recordExists lies in whether its promise resolves, which is turned into true
    // or false here.
    return CoreUtils.promiseWorks(
      db.recordExists(CORE_RATING_TABLE, conditionsFor(component, ratingArea, contextLevel, instanceId, itemSetId)),
    );
  }
}

export const CoreRatingOffline = makeSingletonProxy(CoreRatingOfflineProvider);

/**
 * These are the columns of the primary key, so the conditions match one row at most.
 */
const itemColumns = (
  component: string,
  ratingarea: string,
  contextlevel: string,
  instanceid: number,
  itemid: number,
) => ({ component, ratingarea, contextlevel, instanceid, itemid });

/** The conditions for reading ratings. Values that aren't given match all ratings. */
const conditionsFor = (
  component: string,
  ratingarea: string,
  contextlevel?: string,
  instanceid?: number,
  itemsetid?: number,
) => ({
  component,
  ratingarea,
  ...(contextlevel && instanceid && { contextlevel, instanceid }),
  ...(itemsetid && { itemsetid }),
});
