/*
 * Invalidates stored answers of the site about lessons, either one entry by its whole key or a
 * group of entries by the beginning they share. The keys come from the functions in cache-keys, so
 * the order of the parts there decides which groups can be reached at once. Methods for one user's
 * entries first need the site, because its current user is taken when none is given.
 */
import { Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreSites } from '@/core/services/sites';
import * as keys from './cache-keys';

/** Has the site asked again for what is stored of lessons. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonInvalidation {
  invalidateLessonData(courseId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getLessonDataCacheKey(courseId), siteId);
  }

  invalidateAccessInformation(lessonId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAccessInformationCacheKey(lessonId), siteId);
  }

  invalidateLessonWithPassword(lessonId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getLessonWithPasswordCacheKey(lessonId), siteId);
  }

  invalidatePages(lessonId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getPagesCacheKey(lessonId), siteId);
  }

  invalidatePagesPossibleJumps(lessonId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getPagesPossibleJumpsCacheKey(lessonId), siteId);
  }

  /**
   * Reaches the data of all pages of the lesson by their common beginning;
   * invalidatePageDataForPage is the narrower choice when a single page has changed.
   */
  invalidatePageData(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getPageDataCommonCacheKey(lessonId), siteId);
  }

  invalidatePageDataForPage(lessonId: number, pageId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getPageDataCacheKey(lessonId, pageId), siteId);
  }

  invalidateContentPagesViewed(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getContentPagesViewedCommonCacheKey(lessonId), siteId);
  }

  invalidateContentPagesViewedForRetake(lessonId: number, retake: number, siteId?: string): Promise<void> {
    return invalidate(keys.getContentPagesViewedCacheKey(lessonId, retake), siteId);
  }

  /**
   * Covers the attempts of all users in all retakes, as the beginning ends with the lesson.
   */
  invalidateQuestionsAttempts(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getQuestionsAttemptsCommonCacheKey(lessonId), siteId);
  }

  invalidateQuestionsAttemptsForRetake(
    lessonId: number,
    retake: number,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    // The site's id is resolved in the helper, which then calls back with the user to complete the
    // key.
    return invalidateForUser((id) => keys.getQuestionsAttemptsCacheKey(lessonId, retake, id), siteId, userId);
  }

  invalidateRetakesOverview(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getRetakesOverviewCommonCacheKey(lessonId), siteId);
  }

  /**
   * The group is part of the key, so the overviews of other groups stay as they are.
   */
  invalidateRetakesOverviewForGroup(lessonId: number, groupId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getRetakesOverviewCacheKey(lessonId, groupId), siteId);
  }

  invalidateTimers(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getTimersCommonCacheKey(lessonId), siteId);
  }

  invalidateTimersForUser(lessonId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidateForUser((id) => keys.getTimersCacheKey(lessonId, id), siteId, userId);
  }

  /**
   * The user comes before the site here, other than in invalidateTimersForUser and
   * invalidateQuestionsAttemptsForRetake, so take care when passing them by position.
   */
  invalidateUserRetake(lessonId: number, retake: number, userId?: number, siteId?: string): Promise<void> {
    return invalidateForUser((id) => keys.getUserRetakeCacheKey(lessonId, id, retake), siteId, userId);
  }

  invalidateUserRetakesForLesson(lessonId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getUserRetakeLessonCacheKey(lessonId), siteId);
  }

  /**
   * Can't use invalidateForUser, which invalidates one exact key, while this has to reach each
   * retake of the user.
   */
  async invalidateUserRetakesForUser(lessonId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKeyStartingWith(
      keys.getUserRetakeUserCacheKey(lessonId, userId || site.getUserId()),
    );
  }
}

/**
 * Takes a function instead of a key, because the user may be known only once the site is loaded. A
 * user id of 0 counts as not given and also leads to the site's current user.
 */
async function invalidateForUser(keyFor: (userId: number) => string, siteId?: string, userId?: number): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKey(keyFor(userId || site.getUserId()));
}
