import { Injectable } from '@angular/core';
import {
  askSite,
  beginSending,
  confirm,
  getSent,
  hasSameWords,
  isOther,
  joinSent,
  type Sent,
  untilArrived,
  withSendingTime,
} from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import { trySending } from '@/core/classes/send-or-store';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidateStartingWith, updateStored } from '@/core/classes/site/invalidate';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { withoutSync } from '../classes/sync-block';
import { CORE_COMMENTS_COUNT_CHANGED, CORE_COMMENTS_FEATURE_NAME, CORE_COMMENTS_REFRESH_COMMENTS } from '../constants';
import type {
  CoreCommentsCommentBasicData,
  CoreCommentsCommentToDelete,
  CoreCommentsData,
  CoreCommentsGetCommentsResult,
  CoreCommentsItem,
} from '../types';
import { CoreCommentsOffline } from './comments-offline';
import { CORE_COMMENTS_TABLE, type CoreCommentsDBRecord } from './database';

export type * from '../types';

const CACHE_PREFIX = 'qzComments:comments:';
const ADD_FUNCTION = 'core_comment_add_comments';

/** How many pages are searched for a comment that may have arrived. */
const MAX_PAGES = 10;

/** Comments on the items of a site. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsProvider {
  static readonly REFRESH_COMMENTS_EVENT = CORE_COMMENTS_REFRESH_COMMENTS;
  static readonly COMMENTS_COUNT_CHANGED_EVENT = CORE_COMMENTS_COUNT_CHANGED;

  /** The number of comments on a page. On sites that don't tell it, the largest number that was seen so far. */
  pageSize = 1;
  /** Whether the number is certain. */
  private pageSizeOK = false;
  private loginObserver?: CoreEventObserver;

  constructor() {
    this.initialize();
  }

  /** After each login, the number of comments on a page is found out again, as it may differ between sites. */
  initialize(): void {
    this.loginObserver ??= CoreEvents.on(CoreEvents.LOGIN, () => {
      this.pageSize = 1;
      this.pageSizeOK = false;
    });
  }

  areCommentsDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isFeatureDisabled(CORE_COMMENTS_FEATURE_NAME);
  }

  async areCommentsDisabled(siteId?: string): Promise<boolean> {
    return this.areCommentsDisabledInSite(await CoreSites.getSite(siteId));
  }

  /** Whether comments can be added and deleted. */
  async isAddCommentsAvailable(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    return !this.areCommentsDisabledInSite(site) && site.wsAvailable(ADD_FUNCTION);
  }

  // Reading

  /** @param page 0 for the page with the newest comments. */
  async getComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    page = 0,
    siteId?: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<CoreCommentsGetCommentsResult> {
    const site = await CoreSites.getSite(siteId);
    const params = { contextlevel: contextLevel, instanceid: instanceId, component, itemid: itemId, area, page };
    const result = await site.read<CoreCommentsGetCommentsResult>('core_comment_get_comments', params, {
      cacheKey: this.getCommentsCacheKey(contextLevel, instanceId, component, itemId, area),
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
    // some sites send nothing instead of an empty list
    if (!Array.isArray(result.comments)) throw new CoreError('No comments returned');

    if (result.count === undefined) this.pageSize = Math.max(this.pageSize, result.comments.length);
    return result;
  }

  /**
   * The number of comments as text. It is "14+" when the site doesn't tell the exact number, and "-1" when the comments
   * can't be read.
   */
  async getCommentsCount(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<string> {
    const read = async (page: number): Promise<{ count: number; isTotal?: boolean }> => {
      try {
        const { count, comments } = await this.getComments(
          contextLevel,
          instanceId,
          component,
          itemId,
          area,
          page,
          siteId,
        );
        return typeof count === 'number' ? { count, isTotal: true } : { count: comments.length };
      } catch {
        return { count: -1 };
      }
    };

    const { count, isTotal } = await read(0);
    if (isTotal || count < this.pageSize) return String(count);
    if (!this.pageSizeOK) {
      if ((await read(1)).count <= 0) return String(count);
      this.pageSizeOK = true;
    }
    return `${this.pageSize - 1}+`;
  }

  // Writing

  /** Answers the new comment, or false when it waits on the device. */
  async addComment(
    content: string,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCommentsData | false> {
    const item = { contextLevel, instanceId, component, itemId, area };
    if (CoreNetwork.isOnline()) return withoutSync(item, siteId, () => this.sendOrStore(content, item, siteId));
    const key = [contextLevel, instanceId, component, itemId, area, siteId] as const;
    // the form also offers the waiting comment, whose row tells whether it may have arrived
    const waiting = await CoreCommentsOffline.getComment(...key);
    if (waiting?.content !== content)
      await CoreCommentsOffline.saveComment(content, ...key, waiting && getSent<string>(waiting));
    return false;
  }

  async addCommentOnline(
    content: string,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<CoreCommentsData> {
    const comment = { contextlevel: contextLevel, instanceid: instanceId, component, itemid: itemId, area, content };
    const [added] = await this.addCommentsOnline([comment], siteId);
    await confirm(CORE_COMMENTS_TABLE, added.id, siteId);
    // it belongs to the first page only, but nobody shows a comment twice
    const add = (answer: CoreCommentsGetCommentsResult): void => {
      answer.comments.unshift(added);
      if (answer.count !== undefined) answer.count++;
    };
    await updateStored(this.getCommentsCacheKey(contextLevel, instanceId, component, itemId, area), add, siteId);
    return added;
  }

  /**
   * Looks for a waiting comment on the site, where it may have arrived before without an answer. It must not be sent
   * twice. If the user has changed it since, the version on the site is deleted, as sites can't edit comments.
   */
  async findArrivedComment(waiting: CoreCommentsDBRecord, siteId: string): Promise<CoreCommentsData | undefined> {
    const found = await this.findSentVersion(waiting, siteId);
    if (found) await confirm(CORE_COMMENTS_TABLE, found.id, siteId);
    if (!found || hasSameWords(found.content, waiting.content)) return found;
    // if the site refuses this, it has both versions, and nothing is lost
    await CoreUtils.ignoreErrors(this.deleteComment({ ...waiting, id: found.id }, siteId));
    return undefined;
  }

  /** Whether one of the comments on the site is the waiting one, whose answer was lost. */
  async hasArrivedIn(comments: CoreCommentsData[], waiting: CoreCommentsDBRecord): Promise<boolean> {
    const sent = getSent<string>(waiting);
    const userId = CoreSites.getCurrentSiteUserId();
    const isWaiting = (comment: CoreCommentsData): boolean =>
      comment.userid === userId && hasSameWords(comment.content, waiting.content);
    const found = sent && comments.find((comment) => isWaiting(comment) && isVersionOf(sent, comment));
    if (found) await confirm(CORE_COMMENTS_TABLE, found.id);
    return !!found;
  }

  private async findSentVersion(waiting: CoreCommentsDBRecord, siteId: string): Promise<CoreCommentsData | undefined> {
    const { contextlevel, instanceid, component, itemid, area } = waiting;
    const sent = getSent<string>(waiting);
    // This comment was never sent. If the site has the same text, the user has written it twice.
    if (!sent) return undefined;
    await untilArrived();
    const { since: earliest } = sent;
    const userId = (await CoreSites.getSite(siteId)).getUserId();
    // several pages, as others may have written comments since then
    for (let page = 0; page < MAX_PAGES; page++) {
      const comments = await askSite(
        async () =>
          (
            await this.getComments(
              contextlevel,
              instanceid,
              component,
              itemid,
              area,
              page,
              siteId,
              CoreSitesReadingStrategy.AS_WRITTEN,
            )
          ).comments,
      );
      const found = comments.find((comment) => comment.userid === userId && isVersionOf(sent, comment));
      // all other comments are older than this one
      if (found || !comments.length || comments.some(({ timecreated }) => timecreated < earliest)) return found;
    }
    return undefined;
  }

  async addCommentsOnline(comments?: CoreCommentsCommentBasicData[], siteId?: string): Promise<CoreCommentsData[]> {
    if (!comments?.length) return [];
    return (await CoreSites.getSite(siteId)).write<CoreCommentsData[]>(
      ADD_FUNCTION,
      { comments },
      { membersExpected: { 0: 'object' } },
    );
  }

  /**
   * Answers true when the site has deleted the comment. Answers false when the deletion waits on the device, or the
   * comment was only there.
   */
  async deleteComment(comment: CoreCommentsCommentToDelete, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    const { id, contextlevel, instanceid, component, itemid, area } = comment;
    const item = [contextlevel, instanceid, component, itemid, area, siteId] as const;
    if (!id) {
      const waiting = await CoreCommentsOffline.getComment(...item);
      const sent = waiting && getSent<string>(waiting);
      // the comment may have arrived without an answer: an empty one takes its place, with which a sync deletes it there
      if (sent) await CoreCommentsOffline.saveComment('', ...item, sent);
      else await CoreCommentsOffline.removeComment(...item);
      return false;
    }
    return trySending({
      siteId,
      version: null,
      send: () => this.deleteCommentsOnline([id], ...item),
      rows: async (sent) => withSendingTime(await CoreCommentsOffline.toDeletionRow(id, ...item), sent),
    });
  }

  async deleteCommentsOnline(
    ids: number[],
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('core_comment_delete_comments', { comments: ids }, { typeExpected: 'any' });
    const remove = (answer: CoreCommentsGetCommentsResult): void => {
      answer.comments = answer.comments.filter(({ id }) => !ids.includes(id));
      if (answer.count !== undefined) answer.count -= ids.length;
    };
    await updateStored(this.getCommentsCacheKey(contextLevel, instanceId, component, itemId, area), remove, siteId);
  }

  // Stored answers

  async invalidateCommentsData(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const key = this.getCommentsCacheKey(contextLevel, instanceId, component, itemId, area);
    await Promise.all([site.invalidateWsCacheForKeyStartingWith(`${key}:`), site.invalidateWsCacheForKey(key)]);
  }

  async invalidateCommentsByInstance(contextLevel: string, instanceId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getCommentsPrefixCacheKey(contextLevel, instanceId), siteId);
  }

  getCommentsCacheKey(contextLevel: string, instanceId: number, component: string, itemId: number, area = ''): string {
    return `${this.getCommentsPrefixCacheKey(contextLevel, instanceId)}:${component}:${itemId}:${area}`;
  }

  getCommentsPrefixCacheKey(contextLevel: string, instanceId: number): string {
    return `${CACHE_PREFIX}${contextLevel}:${instanceId}`;
  }

  /**
   * Sends a comment, or stores it. The form shows the waiting comment, where the user can change it or send it. So the
   * new comment replaces the waiting one. It is stored before it is sent, as the system may end the app at any time.
   */
  private async sendOrStore(
    content: string,
    { contextLevel, instanceId, component, itemId, area }: CoreCommentsItem,
    siteId: string,
  ): Promise<CoreCommentsData | false> {
    const key = [contextLevel, instanceId, component, itemId, area, siteId] as const;
    const waiting = await CoreCommentsOffline.getComment(...key);
    const sent = joinSent(waiting && getSent<string>(waiting), await beginSending(content, siteId));
    const store = () => CoreCommentsOffline.saveComment(content, ...key, sent);
    const isSame = waiting?.content === content;
    // if the device is full, the comment can still be sent
    const isStored = isSame || !!(await CoreUtils.ignoreErrors(store()));
    try {
      // the comment may have arrived before, without an answer
      const arrived = waiting && (await this.findArrivedComment({ ...waiting, content }, siteId));
      if (isSame && !arrived) await CoreCommentsOffline.noteSent(waiting, siteId);
      const comment = arrived ?? (await this.addCommentOnline(content, ...key));
      await CoreUtils.ignoreErrors(CoreCommentsOffline.removeSentComment(content, ...key));
      return comment;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        await CoreUtils.ignoreErrors(
          waiting
            ? CoreCommentsOffline.putBack(waiting, siteId)
            : CoreCommentsOffline.removeSentComment(content, ...key),
        );
        throw error;
      }
      if (!isStored) await store();
      return false;
    }
  }
}

export const CoreComments = makeSingletonProxy(CoreCommentsProvider);

const isVersionOf = (sent: Sent<string>, { id, timecreated, content }: CoreCommentsData): boolean =>
  timecreated >= sent.since &&
  !isOther(sent, CORE_COMMENTS_TABLE, id) &&
  sent.versions.some((version) => hasSameWords(content, version));
