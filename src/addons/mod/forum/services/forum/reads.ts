/*
 * Reads forums, discussions, posts and permissions from a site through its web services, with
 * cache keys that let the writing side find and change the stored answers. A method picks the
 * site, builds the pre-sets with preSetsFor, reads, and throws when a needed part of the answer is
 * missing. Where a site lacks the current function for discussions or posts, a legacy one is
 * called, and legacy posts are translated so that callers see one shape. Users found in lists of
 * discussions and posts are remembered on the way. The class keeps no state of its own; whatever
 * lasts between calls is in the site's cache.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { storesRatings } from '@/core/features/rating/classes/stored-ratings';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreGroups } from '@/core/services/groups';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import {
  ADDON_MOD_FORUM_ALL_GROUPS,
  ADDON_MOD_FORUM_ALL_PARTICIPANTS,
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
  ADDON_MOD_FORUM_PREFERENCE_SORTORDER,
  AddonModForumSortOrder,
} from '../../constants';
import type {
  AddonModForumAccessRecord,
  AddonModForumAddPermission,
  AddonModForumDiscussionItem,
  AddonModForumDiscussionsOptions,
  AddonModForumLegacyPost,
  AddonModForumPostItem,
  AddonModForumPosts,
  AddonModForumReadOptions,
  AddonModForumRecord,
  AddonModForumSortOption,
  AddonModForumWSPost,
} from '../../types';
import * as cacheKeys from './cache-keys';
import { storeUserData, translateLegacyPost, translateWSPost } from './posts';

const SORTING_RELEASE = '3.7';
/**
 * Each current function has a legacy partner below it for lists and for posts. Which of the two is
 * called is decided per site, by asking whether the current one is available.
 */
const DISCUSSIONS_FUNCTION = 'mod_forum_get_forum_discussions';
const LEGACY_DISCUSSIONS_FUNCTION = 'mod_forum_get_forum_discussions_paginated';
const POSTS_FUNCTION = 'mod_forum_get_discussion_posts';
const LEGACY_POSTS_FUNCTION = 'mod_forum_get_forum_discussion_posts';
const POST_FUNCTION = 'mod_forum_get_discussion_post';
const ACCESS_FUNCTION = 'mod_forum_get_forum_access_information';

// Runs once, when this module is loaded. The itemsetid of a rating is used as the discussion id
// here, which leads from a rating to the stored posts it belongs to.
storesRatings('mod_forum', ({ itemsetid }) => cacheKeys.getDiscussionPostsCacheKey(itemsetid));

/**
 * The member is optional because the answer is checked at run time before it is used.
 */
interface DiscussionsAnswer {
  discussions?: AddonModForumDiscussionItem[];
}

/** What the site tells of forums. */
@Injectable({ providedIn: 'root' })
export class AddonModForumReads {
  async getCourseForums(courseId: number, options: AddonModForumReadOptions = {}): Promise<AddonModForumRecord[]> {
    const site = await CoreSites.getSite(options.siteId);
    // The answer covers the whole course, so cmId is taken out of the options and the stored entry
    // isn't tied to a single module. The update frequency is set after the spread, so it wins over
    // one from the pre-sets.
    return site.read<AddonModForumRecord[]>(
      'mod_forum_get_forums_by_courses',
      { courseids: [courseId] },
      {
        ...preSetsFor(cacheKeys.getForumDataCacheKey(courseId), { ...options, cmId: undefined }),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
      },
    );
  }

  /** @param cmId Id of the course module. */
  async getForum(courseId: number, cmId: number, options?: AddonModForumReadOptions): Promise<AddonModForumRecord> {
    // There is no call for a single forum: the list of the course is read and searched. This
    // lookup and the one by forum id share one cache entry, so invalidating the course's forum
    // data affects both.
    const forum = (await this.getCourseForums(courseId, options)).find(({ cmid }) => cmid === cmId);
    if (!forum) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return forum;
  }

  async getForumById(
    courseId: number,
    forumId: number,
    options?: AddonModForumReadOptions,
  ): Promise<AddonModForumRecord> {
    const forum = (await this.getCourseForums(courseId, options)).find(({ id }) => id === forumId);
    if (!forum) throw new CoreError(`Forum with id ${forumId} not found`);
    return forum;
  }

  async getAccessInformation(
    forumId: number,
    options: AddonModForumReadOptions = {},
  ): Promise<AddonModForumAccessRecord> {
    const site = await CoreSites.getSite(options.siteId);
    // On a site without the function the record is empty, so a permission read from it is
    // undefined. Callers have to tell that apart from an explicit false.
    if (!site.wsAvailable(ACCESS_FUNCTION)) return {};
    return site.read(
      ACCESS_FUNCTION,
      { forumid: forumId },
      preSetsFor(cacheKeys.getAccessInformationCacheKey(forumId), options),
    );
  }

  async canAddDiscussion(
    forumId: number,
    groupId: number,
    options: AddonModForumReadOptions = {},
  ): Promise<AddonModForumAddPermission> {
    const site = await CoreSites.getSite(options.siteId);
    const answer = await site.read<Partial<AddonModForumAddPermission> | null>(
      'mod_forum_can_add_discussion',
      { forumid: forumId, groupid: groupId },
      preSetsFor(cacheKeys.getCanAddDiscussionCacheKey(forumId, groupId), options),
    );
    if (!answer) throw new CoreError('Invalid response calling mod_forum_can_add_discussion');
    // The flags get firm booleans, with different defaults. Missing status and canpindiscussions
    // count as false, but attachments are allowed unless the site says false: an answer of only
    // status true gives canpindiscussions false and cancreateattachment true.
    return {
      ...answer,
      status: !!answer.status,
      canpindiscussions: !!answer.canpindiscussions,
      cancreateattachment: answer.cancreateattachment !== false,
    };
  }

  canAddDiscussionToAll(forumId: number, options?: AddonModForumReadOptions): Promise<AddonModForumAddPermission> {
    // Uses the special group id for all participants, so the answer is cached apart from those for
    // real groups.
    return this.canAddDiscussion(forumId, ADDON_MOD_FORUM_ALL_PARTICIPANTS, options);
  }

  /** One page of them. */
  async getDiscussions(
    forumId: number,
    options: AddonModForumDiscussionsOptions = {},
  ): Promise<{ discussions: AddonModForumDiscussionItem[]; canLoadMore: boolean }> {
    const { sortOrder = AddonModForumSortOrder.LASTPOST_DESC, page = 0, groupId = 0 } = options;
    const site = await CoreSites.getSite(options.siteId);
    const isDefaultOrder = sortOrder === AddonModForumSortOrder.LASTPOST_DESC;
    // Order, group and page are all part of the key, so each combination is stored on its own.
    // Called without an argument it keeps the strategy of the options; the fallback below passes
    // its own.
    const toPreSets = (readingStrategy = options.readingStrategy): CoreSiteWSPreSets => ({
      ...preSetsFor(cacheKeys.getDiscussionsListCacheKey(forumId, sortOrder, groupId, page), {
        ...options,
        readingStrategy,
      }),
      membersExpected: { discussions: 'object' },
    });
    const params = { forumid: forumId, page, perpage: ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE };
    // The legacy function is asked for one fixed order, by time of modification with the newest
    // first. That is why the callers of this helper first make sure that the default order was
    // wanted.
    const readLegacy = (preSets: CoreSiteWSPreSets): Promise<DiscussionsAnswer | null> =>
      site.read(LEGACY_DISCUSSIONS_FUNCTION, { ...params, sortby: 'timemodified', sortdirection: 'DESC' }, preSets);

    let answer: DiscussionsAnswer | null;
    if (site.wsAvailable(DISCUSSIONS_FUNCTION)) {
      try {
        answer = await site.read(
          DISCUSSIONS_FUNCTION,
          { ...params, sortorder: sortOrder, groupid: groupId },
          toPreSets(),
        );
      } catch (error) {
        // Online, the error is a real answer and goes to the caller. Offline, the fallback is
        // limited to the default order, since a legacy list under another order's key would be
        // sorted wrongly.
        if (CoreNetwork.isOnline() || !isDefaultOrder) throw error;
        // a list from before the site was updated is better than none
        answer = await readLegacy(toPreSets(CoreSitesReadingStrategy.PREFER_CACHE));
      }
    } else {
      // Failing is better here than returning a list whose order differs from what the user chose.
      if (!isDefaultOrder) throw new CoreError('Sorting not supported with the old WS method.');
      answer = await readLegacy(toPreSets());
    }
    if (!answer?.discussions) throw new CoreError('Could not get discussions');

    // The id comes from the site that was read, as options.siteId may be undefined.
    storeUserData(answer.discussions, site.getId());
    // A full page is taken as a sign of more. When the discussions fill the last page exactly, one
    // further read is needed, and it returns an empty page with canLoadMore false.
    return {
      discussions: answer.discussions,
      canLoadMore: answer.discussions.length >= ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
    };
  }

  /** Several pages; all of them when no number is given. What was read before a failure is in the result. */
  async getDiscussionsInPages(
    forumId: number,
    { numPages = -1, page = 0, ...options }: AddonModForumDiscussionsOptions & { numPages?: number } = {},
  ): Promise<{ discussions: AddonModForumDiscussionItem[]; error: boolean }> {
    const all: AddonModForumDiscussionItem[] = [];
    try {
      // The count runs down to 0, and from the default of -1 it never gets there, so only
      // canLoadMore ends the loop. With numPages 2 and page 3, pages 3 and 4 are read; with
      // numPages 0, none.
      for (let left = numPages, next = page; left !== 0; left--, next++) {
        // The pages are read one after another, because only the answer to one tells whether the
        // next exists.
        const { discussions, canLoadMore } = await this.getDiscussions(forumId, { ...options, page: next });
        all.push(...discussions);
        if (!canLoadMore) break;
      }
      return { discussions: all, error: false };
    } catch {
      // Doesn't reject: callers must look at error to know that the list may be incomplete.
      return { discussions: all, error: true };
    }
  }

  async getDiscussionPosts(discussionId: number, options: AddonModForumReadOptions = {}): Promise<AddonModForumPosts> {
    const site = await CoreSites.getSite(options.siteId);
    // Asks the site that is read, which need not be the current one. The result decides both the
    // function to call and the translation below, and the two must agree.
    const isLegacy = !this.isGetDiscussionPostsAvailable(site);
    const answer = await site.read<(Omit<AddonModForumPosts, 'posts'> & { posts?: unknown[] }) | null>(
      isLegacy ? LEGACY_POSTS_FUNCTION : POSTS_FUNCTION,
      { discussionid: discussionId },
      {
        ...preSetsFor(cacheKeys.getDiscussionPostsCacheKey(discussionId), options),
        membersExpected: { posts: 'object' },
      },
    );
    if (!answer?.posts) throw new CoreError('Could not get forum posts');

    // The cast follows isLegacy, as nothing in the answer itself is checked. The wrong translation
    // would look for fields such as parent or urls where they don't exist.
    const posts = isLegacy
      ? (answer.posts as AddonModForumLegacyPost[]).map(translateLegacyPost)
      : (answer.posts as AddonModForumWSPost[]).map(translateWSPost);
    storeUserData(posts, site.getId());
    // Other members of the answer are kept; only the posts are replaced by their translated form.
    return { ...answer, posts };
  }

  async getDiscussionPost(
    forumId: number,
    discussionId: number,
    postId: number,
    options: AddonModForumReadOptions = {},
  ): Promise<AddonModForumPostItem> {
    const site = await CoreSites.getSite(options.siteId);
    // The site needs just the post id. The forum and discussion ids serve the cache key, so the
    // same three ids must be given to find the stored entry again.
    const answer = await site.read<{ post?: AddonModForumWSPost } | null>(
      POST_FUNCTION,
      { postid: postId },
      {
        ...preSetsFor(cacheKeys.getDiscussionPostDataCacheKey(forumId, discussionId, postId), options),
        updateFrequency: CoreSiteUpdateFrequency.USUALLY,
      },
    );
    if (!answer?.post) throw new CoreError('Post not found');
    return translateWSPost(answer.post);
  }

  /** Adds the names of the groups, as far as the user may know them. */
  async formatDiscussionsGroups<T extends { groupid?: number; groupname?: string }>(
    cmId: number,
    discussions: T[],
  ): Promise<T[]> {
    const answer = await CoreUtils.ignoreErrors(CoreGroups.getActivityAllowedGroups(cmId));
    // Without the groups the discussions are still returned, in a new array but with the same
    // objects and whatever groupname they had.
    if (!answer) return [...discussions];
    const names = new Map(answer.groups.map(({ id, name }) => [id, name]));
    // These two are set after the site's groups, so they win if an id occurs twice.
    names.set(ADDON_MOD_FORUM_ALL_PARTICIPANTS, Translate.instant('core.allparticipants'));
    names.set(ADDON_MOD_FORUM_ALL_GROUPS, Translate.instant('core.allgroups'));
    // Copies each discussion instead of changing it. A group that isn't among the allowed ones
    // gets groupname undefined, even if the discussion came with a name.
    return discussions.map((discussion) => ({ ...discussion, groupname: names.get(discussion.groupid ?? 0) }));
  }

  // Orders

  getAvailableSortOrders(): AddonModForumSortOption[] {
    // The position gives the value: lastpostdesc is 1, createddesc 3 and repliesasc 6. Moving a
    // name would change its number, and a saved preference would then select another order.
    const all = ['lastpostdesc', 'lastpostasc', 'createddesc', 'createdasc', 'repliesdesc', 'repliesasc'].map(
      (name, index) => ({ label: `addon.mod_forum.discussionlistsortby${name}`, value: index + 1 }),
    );
    // Only the first entry is offered without sorting, so the default order has to stay in front.
    return this.isDiscussionListSortingAvailable() ? all : all.slice(0, 1);
  }

  async getSelectedSortOrder(): Promise<AddonModForumSortOption> {
    const orders = this.getAvailableSortOrders();
    // With a single order there is nothing to choose, and the preference isn't read.
    if (orders.length < 2) return orders[0];
    const value = await CoreUtils.ignoreErrors(CoreUser.getUserPreference(ADDON_MOD_FORUM_PREFERENCE_SORTORDER));
    // A preference of "3" selects createddesc. A missing or unreadable one becomes NaN, which
    // equals no value, so the first order is used; the same goes for numbers outside the list.
    return orders.find((order) => order.value === parseInt(value ?? '', 10)) ?? orders[0];
  }

  // What the site can do

  isDiscussionListSortingAvailable(site = CoreSites.getCurrentSite()): boolean {
    // Without a site the answer is false, as in the checks below. Unlike those, this one compares
    // the release and not the presence of a function.
    return !!site?.isVersionGreaterEqualThan(SORTING_RELEASE);
  }

  isGetDiscussionPostsAvailable(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable(POSTS_FUNCTION);
  }

  isGetDiscussionPostAvailable(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable(POST_FUNCTION);
  }

  isDeletePostAvailable(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('mod_forum_delete_post');
  }

  isUpdatePostAvailable(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('mod_forum_update_discussion_post');
  }

  isSetPinStateAvailableForSite(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable('mod_forum_set_pin_state');
  }
}

/**
 * Shared by the reads above, which may add or replace members after spreading it. The pre-sets of
 * the reading strategy come last and so win over the cache key and component if they set the same
 * member.
 */
const preSetsFor = (cacheKey: string, { cmId, readingStrategy }: AddonModForumReadOptions): CoreSiteWSPreSets => ({
  cacheKey,
  component: ADDON_MOD_FORUM_COMPONENT,
  componentId: cmId,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});
