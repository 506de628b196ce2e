/*
 * Marks cached answers about forums as outdated, so that they are requested again. Each method
 * builds its key with the same functions as the rest of the forum code and drops either one entry
 * or all that share a start. The method for a whole forum combines the others, while syncs call
 * single ones after sending. Without a siteId they leave the choice of site to the core functions.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MOD_FORUM_PREFERENCE_SORTORDER } from '../../constants';
import * as cacheKeys from './cache-keys';
import { AddonModForumReads } from './reads';

/** Makes the app ask the site again about forums. */
@Injectable({ providedIn: 'root' })
export class AddonModForumInvalidation {
  private readonly reads = inject(AddonModForumReads);

  /** Everything about one forum. */
  async invalidateContent(cmId: number, courseId: number): Promise<void> {
    // Callers know the course module, but most keys contain the id of the forum, so the forum has
    // to be read first.
    const { id: forumId } = await this.reads.getForum(courseId, cmId);
    await CoreUtils.allPromises([
      this.invalidateForumData(courseId),
      this.invalidateDiscussionsList(forumId),
      this.invalidateCanAddDiscussion(forumId),
      this.invalidateAccessInformation(forumId),
      ...this.reads.getAvailableSortOrders().map(async ({ value: sortOrder }) => {
        // the stored lists tell which discussions have stored posts
        const { discussions } = await this.reads.getDiscussionsInPages(forumId, {
          cmId,
          sortOrder,
          readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
        });
        await Promise.all(discussions.map(({ discussion }) => this.invalidateDiscussionPosts(discussion, forumId)));
      }),
      this.reads.isDiscussionListSortingAvailable() &&
        CoreUser.invalidateUserPreference(ADDON_MOD_FORUM_PREFERENCE_SORTORDER),
    ]);
  }

  async invalidateForumData(courseId: number, siteId?: string): Promise<void> {
    // The key has only the course in it, so this affects the forum records of the whole course.
    await invalidate(cacheKeys.getForumDataCacheKey(courseId), siteId);
  }

  async invalidateDiscussionsList(forumId: number, siteId?: string): Promise<void> {
    // Sort orders, groups and pages each add to the common key, so one call reaches all stored
    // lists of the forum.
    await invalidateStartingWith(cacheKeys.getDiscussionsListCommonCacheKey(forumId), siteId);
  }

  async invalidateCanAddDiscussion(forumId: number, siteId?: string): Promise<void> {
    // The answer is stored per group, and the shared start covers all groups.
    await invalidateStartingWith(cacheKeys.getCommonCanAddDiscussionCacheKey(forumId), siteId);
  }

  async invalidateAccessInformation(forumId: number, siteId?: string): Promise<void> {
    await invalidate(cacheKeys.getAccessInformationCacheKey(forumId), siteId);
  }

  /** @param forumId With it, also posts that were read one by one. */
  async invalidateDiscussionPosts(discussionId: number, forumId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // The whole discussion and its single posts are stored under unrelated keys. The second kind
    // contains the forum id, so it is skipped if that is not given.
    await Promise.all([
      site.invalidateWsCacheForKey(cacheKeys.getDiscussionPostsCacheKey(discussionId)),
      forumId &&
        site.invalidateWsCacheForKeyStartingWith(cacheKeys.getForumDiscussionDataCacheKey(forumId, discussionId)),
    ]);
  }
}
