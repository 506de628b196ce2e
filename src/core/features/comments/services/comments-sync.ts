/*
 * Takes the rows that `CoreCommentsOffline` has stored and sends them to the site, with one sync
 * per item. `syncAllComments` groups the rows by item and announces the results with an event,
 * while `syncComments` returns the result to its caller. Both end in `performSync`, which marks
 * rows as being sent, sends them, and removes them once the site has them or the item is gone. A
 * row therefore outlives a failed request and can be tried again by a later sync.
 */
import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSyncBaseProvider, isGone } from '@/core/classes/sync-base';
import { CoreNetwork } from '@/core/services/network';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { getSyncId, SYNC_BLOCK } from '../classes/sync-block';
import { CORE_COMMENTS_AUTO_SYNCED, CORE_COMMENTS_COUNT_CHANGED, CORE_COMMENTS_SYNC_INTERVAL } from '../constants';
import type { CoreCommentsItem, CoreCommentsSyncResult } from '../types';
import { CoreComments } from './comments';
import { CoreCommentsOffline } from './comments-offline';
import type { CoreCommentsDBRecord, CoreCommentsDeletedDBRecord } from './database';

/** How many pages are searched for comments that are to be deleted. */
const MAX_PAGES = 100;

/** Sends comments and deletions that were made offline. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsSyncProvider extends CoreSyncBaseProvider<CoreCommentsSyncResult> {
  static readonly AUTO_SYNCED = CORE_COMMENTS_AUTO_SYNCED;

  override syncInterval = CORE_COMMENTS_SYNC_INTERVAL;

  constructor() {
    super('CoreCommentsSync');
  }

  /**
   * `force` syncs items even if `isSyncNeeded` says that they aren't due. An item that is held up
   * is skipped all the same.
   */
  async syncAllComments(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all comments', (id) => this.syncCommentsOfSite(force, id), siteId);
  }

  async syncCommentsIfNeeded(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<CoreCommentsSyncResult | undefined> {
    const isNeeded = await this.isSyncNeeded(this.getSyncId(contextLevel, instanceId, component, itemId, area), siteId);
    return isNeeded ? this.syncComments(contextLevel, instanceId, component, itemId, area, siteId) : undefined;
  }

  async syncComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCommentsSyncResult> {
    const item = { contextLevel, instanceId, component, itemId, area };
    return this.startSync(
      this.getSyncId(contextLevel, instanceId, component, itemId, area),
      siteId,
      () => this.performSync(item, siteId),
      SYNC_BLOCK,
    );
  }

  /**
   * The viewer compares and waits by this ID, so it has to be the same one that `startSync` gets.
   */
  getSyncId(contextLevel: string, instanceId: number, component: string, itemId: number, area = ''): string {
    return getSyncId({ contextLevel, instanceId, component, itemId, area });
  }

  private async syncCommentsOfSite(force: boolean, siteId: string): Promise<void> {
    // Keyed by sync ID, as an item can have several rows: one comment and three deletions make
    // four rows, but one sync.
    const items = new Map(
      (await CoreCommentsOffline.getAllComments(siteId)).map(
        ({ contextlevel, instanceid, component, itemid, area }) => [
          this.getSyncId(contextlevel, instanceid, component, itemid, area),
          [contextlevel, instanceid, component, itemid, area] as const,
        ],
      ),
    );
    await Promise.all(
      [...items].map(async ([syncId, item]) => {
        // the user is sending a comment for this item at the moment
        if (CoreSync.holdsUp(SYNC_BLOCK, syncId, siteId)) return;
        const result = await (force ? this.syncComments(...item, siteId) : this.syncCommentsIfNeeded(...item, siteId));
        if (!result) return;
        const [contextLevel, instanceId, componentName, itemId, area] = item;
        CoreEvents.trigger(
          CORE_COMMENTS_AUTO_SYNCED,
          { contextLevel, instanceId, componentName, itemId, area, warnings: result.warnings },
          siteId,
        );
      }),
    );
  }

  private async performSync(item: CoreCommentsItem, siteId: string): Promise<CoreCommentsSyncResult> {
    const { contextLevel, instanceId, component, itemId, area } = item;
    const key = [contextLevel, instanceId, component, itemId, area, siteId] as const;
    const stored = await CoreCommentsOffline.getComments(...key);
    // Comes before the network check, so that an item without stored rows doesn't fail offline.
    if (!stored.length) return { warnings: [], updated: false };
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    const newComments = stored.filter((record): record is CoreCommentsDBRecord => !('deleted' in record));
    const deletedIds = stored
      .filter((record): record is CoreCommentsDeletedDBRecord => 'deleted' in record)
      .map(({ commentid }) => commentid);
    // `hasArrived` is separate because the count can cancel out: one comment sent and one deleted
    // give 0, and the event is still needed.
    let countChange = 0,
      hasArrived = false;
    const sends = newComments.map(async (comment) => {
      const { content } = comment;
      try {
        // An earlier attempt may have reached the site although no answer came. Such a comment
        // isn't sent twice, but it still counts as new.
        const arrived = await CoreComments.findArrivedComment(comment, siteId);
        // an empty one stands for a comment that the user has deleted since
        if (content && !arrived) {
          // Has to come before the request, or a lost answer would leave no trace for the next
          // sync to go by.
          await CoreCommentsOffline.noteSent(comment, siteId);
          await CoreComments.addCommentOnline(content, ...key);
        }
        if (content) countChange++;
        hasArrived = true;
      } catch (error) {
        // a comment that was refused for another reason is offered in the form again
        if (!isGone(error)) throw error;
        const warning = this.warningFor(Translate.instant('core.warningofflinedatadeletedgone'));
        // Keeps the text before the row is removed below; if this fails, the row stays. The
        // warning is stored for the item instead of being returned, and the viewer asks for it
        // with `showSyncWarnings`.
        await CoreRefusedWork.keep(warning, [content], siteId);
        await this.keepSyncWarnings(getSyncId(item), [warning], siteId);
      }
      // only removes this comment, as the user may have written another one meanwhile
      await CoreCommentsOffline.removeSentComment(content, ...key);
    });
    if (deletedIds.length) {
      sends.push(
        (async () => {
          try {
            await CoreCommentsOffline.noteSentDeletions(deletedIds, siteId);
            await this.deleteComments(deletedIds, item, siteId);
            countChange -= deletedIds.length;
            hasArrived = true;
          } catch (error) {
            // if the item is gone, its comments were deleted with it
            if (!isGone(error)) {
              // The site has answered and refused, so the mark is taken off and the user can undo
              // the deletion. After a lost connection the mark stays, as the site may have deleted
              // the comments.
              if (CoreUtils.isWebServiceError(error))
                await CoreCommentsOffline.noteSentDeletions(deletedIds, siteId, true);
              throw error;
            }
          }
          await Promise.all(deletedIds.map((id) => CoreCommentsOffline.undoDeleteComment(id, siteId)));
        })(),
      );
    }

    // All requests have to end first. The next sync would send those again that are still running.
    const failures = (await Promise.allSettled(sends))
      .filter((result) => result.status === 'rejected')
      .map(({ reason }) => reason as unknown);
    // Also needed when another request has failed, as what did arrive changes the count.
    if (hasArrived) CoreEvents.trigger(CORE_COMMENTS_COUNT_CHANGED, { ...item, countChange }, siteId);

    // An error that isn't an answer of the site makes the whole sync fail, even if other rows were
    // sent. Refusals by the site end up as a warning instead.
    const unexpected = failures.find((error) => !CoreUtils.isWebServiceError(error));
    if (unexpected) throw unexpected;
    return { updated: !failures.length, warnings: failures.slice(0, 1).map((error) => this.warningFor(error)) };
  }

  /**
   * Deletes comments from the site. The site refuses them all when one of them doesn't exist any more: its deletion may
   * have arrived before, or somebody else has deleted it. Then only the others are sent.
   */
  private async deleteComments(
    ids: number[],
    { contextLevel, instanceId, component, itemId, area }: CoreCommentsItem,
    siteId: string,
  ): Promise<void> {
    const item = [contextLevel, instanceId, component, itemId, area] as const;
    try {
      await CoreComments.deleteCommentsOnline(ids, ...item, siteId);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) throw error;
      const existing: number[] = [];
      let seen = 0;
      let wasLast = false;
      for (let page = 0; page < MAX_PAGES && !wasLast && existing.length < ids.length; page++) {
        const { ONLY_NETWORK } = CoreSitesReadingStrategy;
        // A stored page could still list comments that are gone.
        const { comments, count } = await CoreComments.getComments(...item, page, siteId, ONLY_NETWORK);
        // With `ids` 4, 7 and 9, of which 4 and 9 are found, a second request deletes these two,
        // and 7 counts as deleted.
        existing.push(...comments.map(({ id }) => id).filter((id) => ids.includes(id)));
        // With a count of 45, pages of 20, 20 and 5 comments add up to it, so no fourth page is
        // requested.
        seen += comments.length;
        // some sites fail to send an empty page
        wasLast = !comments.length || seen === count;
      }
      // Unless the last page was seen, a comment that wasn't found may still exist. If all of them
      // exist, the refusal had another reason. In both cases the first error is passed on.
      if (!wasLast || existing.length === ids.length) throw error;
      if (existing.length) await CoreComments.deleteCommentsOnline(existing, ...item, siteId);
    }
  }

  private warningFor(error: unknown): string {
    return Translate.instant('core.comments.warningcommentsnotsent', {
      error: CoreTextUtils.getErrorMessageFromError(error),
    });
  }
}

export const CoreCommentsSync = makeSingletonProxy(CoreCommentsSyncProvider);
