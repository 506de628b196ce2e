/*
 * Sends waiting ratings to the site, one item set at a time as the unit of a sync, with the sets
 * running side by side. syncRatings finds the sets, syncItemSet reads and sends the ratings of
 * one, and sendRating settles a single rating. A refusal by the site ends the wait and becomes a
 * warning, while other errors leave the rating stored for a later sync. Warnings go back to the
 * caller, or to the course if the activity is gone.
 */
import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSyncBaseProvider, isGone } from '@/core/classes/sync-base';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseSync } from '@/core/features/course/services/course-sync';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CORE_RATING_SYNCED } from '../constants';
import type { CoreRatingItemSet, CoreRatingSyncItemResult, CoreRatingSyncResult } from '../types';
import type { CoreRatingDBRecord } from './database';
import { CoreRating } from './rating';
import { CoreRatingOffline } from './rating-offline';

/** Sends ratings that were given offline. The sync services of activities call this for their items. */
@Injectable({ providedIn: 'root' })
export class CoreRatingSyncProvider extends CoreSyncBaseProvider<CoreRatingSyncItemResult> {
  static readonly SYNCED_EVENT = CORE_RATING_SYNCED;
  protected override componentTranslatableString = 'core.rating.ratings';

  constructor() {
    super('CoreRatingSyncProvider');
  }

  /** Sends the ratings that match. Values that aren't given match all ratings. */
  async syncRatings(
    component: string,
    ratingArea: string,
    contextLevel?: string,
    instanceId?: number,
    itemSetId?: number,
    force = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreRatingSyncResult[]> {
    const itemSets = await CoreRatingOffline.getItemSets(
      component,
      ratingArea,
      contextLevel,
      instanceId,
      itemSetId,
      siteId,
    );
    const syncs = itemSets.map(async (itemSet): Promise<CoreRatingSyncResult[]> => {
      const key = [component, ratingArea, itemSet.contextLevel, itemSet.instanceId, itemSet.itemSetId, siteId] as const;
      // Forcing skips the isSyncNeeded check. Without it the result may be undefined, and the set
      // is then left out.
      const result = await (force ? this.syncItemSet(...key) : this.syncItemSetIfNeeded(...key));
      if (!result) return [];

      const { contextLevel: level, instanceId: instance, itemSetId: set } = itemSet;
      const isWaiting = await CoreRatingOffline.hasRatings(component, ratingArea, level, instance, set, siteId);
      // Checked after the sync, as a rating may have failed to arrive or been added meanwhile. The
      // event is held back until the set has none left.
      if (!isWaiting) CoreEvents.trigger(CORE_RATING_SYNCED, { ...itemSet, warnings: result.warnings }, siteId);
      // The site is asked about the activity only when there are warnings that need a place to be
      // shown.
      const isOver = result.warnings.length > 0 && (await this.reportDeletedActivity(itemSet, siteId));
      return isOver ? [] : [{ itemSet, ...result }];
    });
    // also when one of them fails, nothing goes on behind the caller's back, and he hears what was refused in the others
    const ended = await Promise.allSettled(syncs);
    const results = ended.flatMap((sync) => (sync.status === 'fulfilled' ? sync.value : []));
    // The syncs have ended by now, so this doesn't wait; it rejects with the error of a failed
    // one. That happens only if no result with updated items is left to return, since a rejection
    // would hide it.
    if (!results.some(({ updated }) => updated.length)) await Promise.all(syncs);
    return results;
  }

  async syncItemSetIfNeeded(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemSetId: number,
    siteId?: string,
  ): Promise<CoreRatingSyncItemResult | undefined> {
    const isNeeded = await this.isSyncNeeded(
      this.getItemSetSyncId(component, ratingArea, contextLevel, instanceId, itemSetId),
      siteId,
    );
    return isNeeded ? this.syncItemSet(component, ratingArea, contextLevel, instanceId, itemSetId, siteId) : undefined;
  }

  async syncItemSet(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemSetId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreRatingSyncItemResult> {
    return this.startSync(
      this.getItemSetSyncId(component, ratingArea, contextLevel, instanceId, itemSetId),
      siteId,
      async () => {
        // Read inside the callback, so the sync works with the rows that are there when it starts
        // its work.
        const ratings = await CoreRatingOffline.getRatings(
          component,
          ratingArea,
          contextLevel,
          instanceId,
          itemSetId,
          siteId,
        );
        // An empty set needs no connection and ends with an empty result.
        if (ratings.length && !CoreNetwork.isOnline()) throw new CoreNetworkError();

        // Shared by the sendRating calls below, which add to it as they finish, so the order of
        // the ids isn't fixed.
        const result: CoreRatingSyncItemResult = { updated: [], warnings: [] };
        try {
          await CoreUtils.allPromises(ratings.map((rating) => this.sendRating(rating, result, siteId)));
        } catch (error) {
          // If other ratings were sent, this must not reject, as the caller has to know that they don't wait any more.
          if (!result.updated.length) throw error;
        }
        return result;
      },
    );
  }

  getItemSetSyncId(
    component: string,
    ratingArea: string,
    contextLevel: string,
    instanceId: number,
    itemSetId: number,
  ): string {
    // For discussion 3 of activity 212 this gives itemSet#mod_forum#post#module#212#3. Both the
    // check and the sync must use the same id.
    return ['itemSet', component, ratingArea, contextLevel, instanceId, itemSetId].join('#');
  }

  /**
   * If the activity of refused ratings was deleted, it has no page that could show the warnings. So the course tells the
   * user. Answers whether that is so.
   */
  private async reportDeletedActivity(
    { contextLevel, instanceId, courseId }: CoreRatingItemSet,
    siteId: string,
  ): Promise<boolean> {
    // For other context levels the instance isn't an activity, so it can't be looked up as a
    // module.
    if (contextLevel !== 'module') return false;
    try {
      // A cached copy could still describe a deleted activity, so the answer has to come from the
      // site.
      await CoreCourse.getModuleBasicInfo(instanceId, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      });
      return false;
    } catch (error) {
      // Other errors, such as a lost connection, don't prove that the activity was deleted. The
      // caller then keeps the result with its warnings.
      if (!isGone(error)) return false;
      // The name only completes the message, so failing to read the course must not lose the
      // warning; the name is left empty then.
      const course = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, true, siteId));
      const warning = this.getOfflineDataDeletedWarning(course?.fullname ?? '', error);
      // Has to succeed before the answer is true, because syncRatings then drops its own result.
      await CoreCourseSync.keepSyncWarnings(courseId, [warning], siteId);
      return true;
    }
  }

  private async sendRating(
    record: CoreRatingDBRecord,
    result: CoreRatingSyncItemResult,
    siteId: string,
  ): Promise<void> {
    const { component, ratingarea, contextlevel, instanceid, itemid, scaleid } = record;
    try {
      await CoreRating.sendRating(record, siteId);
    } catch (error) {
      // Not a refusal by the site, so the rating may still be accepted later: the row stays and
      // the item isn't listed as updated.
      if (!CoreUtils.isWebServiceError(error)) throw error;
      const message = CoreTextUtils.getErrorMessageFromError(error);
      if (message) result.warnings.push(message);
    }

    // Reached by accepted and refused ratings alike: with post 7 taken and post 8 refused, updated
    // has both and warnings has one message. It comes before the deletion, so the item counts even
    // if that fails.
    result.updated.push(itemid);
    try {
      // Takes the whole record, as its rating is needed to spare a newer choice.
      await CoreRatingOffline.deleteSentRating(record, siteId);
    } finally {
      // The site may have the new rating even when the row can't be deleted, so the cached ratings
      // of the item are invalidated in both cases.
      await CoreRating.invalidateRatingItems(
        contextlevel,
        instanceid,
        component,
        ratingarea,
        itemid,
        scaleid,
        undefined,
        siteId,
      );
    }
  }
}

export const CoreRatingSync = makeSingletonProxy(CoreRatingSyncProvider);
