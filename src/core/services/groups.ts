/*
 * Reads group modes and groups from a site's web services and turns them into what a page needs to
 * offer a choice of group. The mode of an activity comes first and decides whether its allowed
 * groups are requested. Reads go through one private method, which stores answers under keys made
 * of the ids in the request. The invalidating methods build the same keys, so a key has to change
 * for reading and invalidating alike.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites } from '@/core/services/sites';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy, Translate } from '@/core/singletons';

const CACHE_PREFIX = 'qzGroups:';

/** Since this release, a site sends the groups of all courses in one answer. */
const ALL_COURSES_RELEASE = '3.6';

/**
 * Ids and course objects can be mixed in one list.
 */
type Courses = readonly (number | { id: number })[];

export interface CoreGroup {
  id: number;
  name: string;
  description?: string;
  descriptionformat?: number;
  idnumber?: string;
  courseid?: number;
}

/** The answer of "core_group_get_activity_allowed_groups". */
export interface CoreGroupGetActivityAllowedGroupsWSResponse {
  groups: CoreGroup[];
  /**
   * A missing value counts as no access.
   */
  canaccessallgroups?: boolean;
  warnings?: CoreWSExternalWarning[];
}

/** The data that a page needs for choosing a group of an activity. */
export interface CoreGroupInfo {
  /** The groups. If the user may see all participants, the first entry stands for them. */
  groups: CoreGroup[];
  /** The group that is selected at first: 0 for all participants, or when there are no groups. */
  defaultGroupId: number;
  /**
   * Stays false for an activity without groups, whatever the user's rights, because the site isn't
   * asked for them then.
   */
  canAccessAllGroups: boolean;
  /**
   * At most one of this and `visibleGroups` is true. Both are false when the activity has no
   * groups.
   */
  separateGroups: boolean;
  visibleGroups: boolean;
}

/** Groups of courses and activities. */
@Injectable({ providedIn: 'root' })
export class CoreGroupsProvider {
  /**
   * Modes other than the two below are treated like this one.
   */
  static readonly NOGROUPS = 0;
  /** Users see their own groups only. */
  static readonly SEPARATEGROUPS = 1;
  /** Users work in their own groups and see the others. */
  static readonly VISIBLEGROUPS = 2;

  /**
   * Rejects if the read fails or the answer has no mode, unlike `activityHasGroups`, which turns
   * both into false.
   */
  async getActivityGroupMode(cmId: number, siteId?: string, ignoreCache?: boolean): Promise<number> {
    const site = await CoreSites.getSite(siteId);
    const { groupmode } = await this.read<{ groupmode?: number }>(
      site,
      'core_group_get_activity_groupmode',
      { cmid: cmId },
      this.getActivityGroupModeCacheKey(cmId),
      ignoreCache,
    );
    // Compares with undefined because 0 is a valid mode.
    if (groupmode === undefined) throw new CoreError('Activity group mode not found.');
    return groupmode;
  }

  /** Whether the activity has groups. Answers false if that can't be found out. */
  async activityHasGroups(cmId: number, siteId?: string, ignoreCache?: boolean): Promise<boolean> {
    try {
      const mode = await this.getActivityGroupMode(cmId, siteId, ignoreCache);
      return mode === CoreGroupsProvider.SEPARATEGROUPS || mode === CoreGroupsProvider.VISIBLEGROUPS;
    } catch {
      return false;
    }
  }

  /** The groups of an activity that the user can choose. */
  async getActivityAllowedGroups(
    cmId: number,
    userId?: number,
    siteId?: string,
    ignoreCache?: boolean,
  ): Promise<CoreGroupGetActivityAllowedGroupsWSResponse> {
    const site = await CoreSites.getSite(siteId);
    // A user id of 0 or none stands for the site's own user. The id is settled before the key is
    // built, so leaving it out and giving that user's id lead to the same stored answer.
    const userid = userId || site.getUserId();
    const cacheKey = this.getActivityAllowedGroupsCacheKey(cmId, userid);
    const answer = await this.read<CoreGroupGetActivityAllowedGroupsWSResponse>(
      site,
      'core_group_get_activity_allowed_groups',
      { cmid: cmId, userid },
      cacheKey,
      ignoreCache,
    );
    // An empty list passes. Only an answer without a list is an error.
    if (!answer.groups) throw new CoreError('Activity allowed groups not found.');
    return answer;
  }

  /**
   * If the mode can't be read, the result is an empty list, as for an activity without groups. A
   * failure while reading the groups themselves still rejects.
   */
  async getActivityAllowedGroupsIfEnabled(
    cmId: number,
    userId?: number,
    siteId?: string,
    ignoreCache?: boolean,
  ): Promise<CoreGroupGetActivityAllowedGroupsWSResponse> {
    const hasGroups = await this.activityHasGroups(cmId, siteId, ignoreCache);
    return hasGroups ? this.getActivityAllowedGroups(cmId, userId, siteId, ignoreCache) : { groups: [] };
  }

  /** The second argument has no effect. */
  async getActivityGroupInfo(
    cmId: number,
    _addAllParts?: boolean,
    userId?: number,
    siteId?: string,
    ignoreCache?: boolean,
  ): Promise<CoreGroupInfo> {
    // A failure here reaches the caller, so a page can tell it from an activity without groups.
    const mode = await this.getActivityGroupMode(cmId, siteId, ignoreCache);
    const separateGroups = mode === CoreGroupsProvider.SEPARATEGROUPS;
    const visibleGroups = mode === CoreGroupsProvider.VISIBLEGROUPS;
    const info: CoreGroupInfo = {
      groups: [],
      defaultGroupId: 0,
      canAccessAllGroups: false,
      separateGroups,
      visibleGroups,
    };
    if (!separateGroups && !visibleGroups) return info;

    const { groups, canaccessallgroups } = await this.getActivityAllowedGroups(cmId, userId, siteId, ignoreCache);
    // Set before the early return below, so that the caller learns of the access even when there
    // are no groups.
    info.canAccessAllGroups = !!canaccessallgroups;
    // With no groups there is no entry for all participants either, and the default stays 0.
    if (!groups.length) return info;

    const seesEverybody = info.canAccessAllGroups || visibleGroups;
    // Builds a new array, so the list in the answer doesn't get the extra entry.
    info.groups = seesEverybody ? [{ id: 0, name: Translate.instant('core.allparticipants') }, ...groups] : groups;
    // The first entry is the default. Groups 5 and 7 give 5 when the user sees just these, and 0
    // when the entry for all participants precedes them.
    info.defaultGroupId = info.groups[0].id;
    return info;
  }

  /** @param courseId 0 for all courses. */
  async getUserGroupsInCourse(courseId: number, siteId?: string, userId?: number): Promise<CoreGroup[]> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();
    const { groups } = await this.read<{ groups?: CoreGroup[] }>(
      site,
      'core_group_get_course_user_groups',
      { userid, courseid: courseId },
      this.getUserGroupsInCourseCacheKey(courseId, userid),
    );
    if (!groups) throw new CoreError('User groups in course not found.');
    return groups;
  }

  /**
   * Asks for all courses at once and joins the groups in the order of the courses. One failed
   * request rejects the whole call, and a course listed twice has its groups in the result twice.
   */
  async getUserGroups(courses: Courses, siteId?: string, userId?: number): Promise<CoreGroup[]> {
    return (await Promise.all(idsOf(courses).map((id) => this.getUserGroupsInCourse(id, siteId, userId)))).flat();
  }

  async getAllUserGroups(siteId?: string): Promise<CoreGroup[]> {
    const site = await CoreSites.getSite(siteId);
    // The id of the site found here goes into the calls below, so that they all concern the same
    // site.
    const id = site.getId();
    if (site.isVersionGreaterEqualThan(ALL_COURSES_RELEASE)) return this.getUserGroupsInCourse(0, id);

    const courses = await CoreCourses.getUserCourses(false, id);
    // The site home is added to the user's courses because it can have groups too. Courses 2 and 3
    // with site home 1 lead to three requests.
    return this.getUserGroups([...courses, { id: site.getSiteHomeId() }], id);
  }

  /** Answers the group if the user can choose it, otherwise the default. */
  validateGroupId(groupId = 0, groupInfo: CoreGroupInfo): number {
    // An id of 0 skips the search. If the list starts with the entry for all participants, the
    // default is 0 as well, so that choice is kept.
    return groupId > 0 && groupInfo.groups.some((group) => group.id === groupId) ? groupId : groupInfo.defaultGroupId;
  }

  async invalidateActivityGroupMode(cmId: number, siteId?: string): Promise<void> {
    await invalidate(this.getActivityGroupModeCacheKey(cmId), siteId);
  }

  async invalidateActivityAllowedGroups(cmId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Falls back to the site's user just as reading does. Otherwise the key wouldn't match the
    // stored answer.
    await site.invalidateWsCacheForKey(this.getActivityAllowedGroupsCacheKey(cmId, userId || site.getUserId()));
  }

  /**
   * Covers both answers from which `getActivityGroupInfo` is made. With one of them left out, a
   * new mode could be combined with old groups.
   */
  async invalidateActivityGroupInfo(cmId: number, userId?: number, siteId?: string): Promise<void> {
    await Promise.all([
      this.invalidateActivityGroupMode(cmId, siteId),
      this.invalidateActivityAllowedGroups(cmId, userId, siteId),
    ]);
  }

  async invalidateUserGroupsInCourse(courseId: number, siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getUserGroupsInCourseCacheKey(courseId, userId || site.getUserId()));
  }

  /**
   * Takes the same kinds of list as `getUserGroups`, and invalidates one key per course.
   */
  async invalidateUserGroups(courses: Courses, siteId?: string, userId?: number): Promise<void> {
    await Promise.all(idsOf(courses).map((id) => this.invalidateUserGroupsInCourse(id, siteId, userId)));
  }

  /**
   * Follows the same split by release as `getAllUserGroups`. On newer sites this touches the key
   * for course 0 and the site's user, not answers stored for single courses.
   */
  async invalidateAllUserGroups(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (site.isVersionGreaterEqualThan(ALL_COURSES_RELEASE)) return this.invalidateUserGroupsInCourse(0, site.getId());
    // The courses aren't known here, so everything under the common prefix is invalidated,
    // including answers for other users.
    await site.invalidateWsCacheForKeyStartingWith(this.getUserGroupsInCoursePrefixCacheKey());
  }

  getActivityGroupModeCacheKey(cmId: number): string {
    return `${CACHE_PREFIX}groupmode:${cmId}`;
  }

  /**
   * The user is part of the key, because two users can have different groups in one activity.
   */
  getActivityAllowedGroupsCacheKey(cmId: number, userId: number): string {
    return `${CACHE_PREFIX}allowedgroups:${cmId}:${userId}`;
  }

  /**
   * The keys of single courses have to begin with this, or invalidating by prefix would miss them.
   */
  getUserGroupsInCoursePrefixCacheKey(): string {
    return `${CACHE_PREFIX}courseGroups:`;
  }

  getUserGroupsInCourseCacheKey(courseId: number, userId: number): string {
    // Course 0 and user 7, for example, give the prefix followed by `0:7`.
    return `${this.getUserGroupsInCoursePrefixCacheKey()}${courseId}:${userId}`;
  }

  /** @param ignoreCache Whether the answer must not be a stored one. */
  private read<T>(site: CoreSite, method: string, params: object, cacheKey: string, ignoreCache = false): Promise<T> {
    // When the cache is ignored, both options are needed: one stops a stored answer from being
    // used at first, the other from being used after a failed request. Otherwise neither is
    // passed, and the site's defaults apply.
    return site.read<T>(method, params, {
      cacheKey,
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
      ...(ignoreCache && { getFromCache: false, emergencyCache: false }),
    });
  }
}

/**
 * Keeps order and duplicates, so callers get one request or invalidation per entry.
 */
function idsOf(courses: Courses): number[] {
  return courses.map((course) => (typeof course === 'object' ? course.id : course));
}

export const CoreGroups = makeSingletonProxy(CoreGroupsProvider);
