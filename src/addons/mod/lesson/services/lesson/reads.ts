/*
 * Fetches lesson data through one private method, which picks the site and merges the pre-sets for
 * its cache. The public methods supply the name of the function, its parameters and a cache key,
 * then unwrap, filter or index what comes back. Reads about one user settle the user id first,
 * because it belongs to both the parameters and the key. Checking a password has side effects: a
 * refused one is removed from the device, and the stored answer may be invalidated. Code that
 * writes to the site changes some of the same cache entries, so both sides must build their keys
 * alike.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_LESSON_COMPONENT } from '../../constants';
import type {
  AddonModLessonAttemptsOptions,
  AddonModLessonContentPageView,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonGetUserAttemptWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPageDataOptions,
  AddonModLessonPageEntry,
  AddonModLessonPasswordOptions,
  AddonModLessonPossibleJump,
  AddonModLessonPossibleJumps,
  AddonModLessonQuestionAttempt,
  AddonModLessonReadOptions,
  AddonModLessonRetakesOverview,
  AddonModLessonTimer,
  AddonModLessonUserOptions,
} from '../../types';
import * as keys from './cache-keys';
import { AddonModLessonInvalidation } from './invalidation';
import { AddonModLessonPasswords } from './passwords';

/** Reads lessons from the site, or from what is stored of its answers. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonReads {
  private readonly passwords = inject(AddonModLessonPasswords);
  private readonly invalidation = inject(AddonModLessonInvalidation);

  /** @param field A field of the lesson's record. */
  async getLessonByField(
    courseId: number,
    field: keyof AddonModLessonLessonWSData,
    value: unknown,
    options: AddonModLessonReadOptions = {},
  ): Promise<AddonModLessonLessonWSData> {
    // Asks for all lessons of the course and picks one afterwards, so lookups by different fields
    // share one cache key per course. The cmId is blanked because the answer belongs to the course
    // and not to a single module.
    const { lessons } = await this.read<{ lessons: AddonModLessonLessonWSData[] }>(
      'mod_lesson_get_lessons_by_courses',
      { courseids: [courseId] },
      { ...options, cmId: undefined },
      { cacheKey: keys.getLessonDataCacheKey(courseId), updateFrequency: CoreSiteUpdateFrequency.RARELY },
    );
    // Both sides are compared as strings, so an id of 12 also matches '12' from a route. The first
    // match wins.
    const lesson = lessons.find((candidate) => String(candidate[field]) === String(value));
    if (!lesson) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return lesson;
  }

  getLesson(courseId: number, cmId: number, options?: AddonModLessonReadOptions): Promise<AddonModLessonLessonWSData> {
    return this.getLessonByField(courseId, 'coursemodule', cmId, options);
  }

  getLessonById(
    courseId: number,
    id: number,
    options?: AddonModLessonReadOptions,
  ): Promise<AddonModLessonLessonWSData> {
    return this.getLessonByField(courseId, 'id', id, options);
  }

  /**
   * The attemptscount in this answer numbers the current retake. When a retake ends,
   * finishRetakeOnline changes the entry stored under this same key, so a change to the key must
   * be made on both sides.
   */
  getAccessInformation(
    lessonId: number,
    options?: AddonModLessonReadOptions,
  ): Promise<AddonModLessonGetAccessInformationWSResponse> {
    return this.read('mod_lesson_get_lesson_access_information', { lessonid: lessonId }, options, {
      cacheKey: keys.getAccessInformationCacheKey(lessonId),
      updateFrequency: CoreSiteUpdateFrequency.OFTEN,
    });
  }

  /**
   * The lesson as somebody sees it who knows its password.
   *
   * @param options With `validatePassword` false, a wrong password gives what the site tells everybody. Otherwise this
   * rejects.
   */
  async getLessonWithPassword(
    lessonId: number,
    options: AddonModLessonPasswordOptions & { validatePassword?: boolean } = {},
  ): Promise<AddonModLessonLessonWSData> {
    const { password, validatePassword = true, siteId } = options;
    const { lesson } = await this.read<{ lesson: AddonModLessonLessonWSData }>(
      'mod_lesson_get_lesson',
      { lessonid: lessonId, ...toParam(password) },
      options,
      { cacheKey: keys.getLessonWithPasswordCacheKey(lessonId) },
    );
    // the site sends this member only if the password was right
    if (lesson.ongoing !== undefined) return lesson;

    // Runs for a refused password even if validatePassword is false, so that it isn't tried again
    // from the device. It isn't awaited, and a failure is ignored, because the result for the
    // caller doesn't depend on it.
    void CoreUtils.ignoreErrors(this.passwords.removeStoredPassword(lessonId, siteId));
    if (!validatePassword) return lesson;
    // Awaited before the rejection, so that a new try with another password starts after the old
    // answer was invalidated. If that fails, the caller still gets the login error and not an
    // error of the cache.
    await CoreUtils.ignoreErrors(this.invalidation.invalidateLessonWithPassword(lessonId, siteId));
    throw new CoreError(Translate.instant('addon.mod_lesson.loginfail'));
  }

  async getPages(lessonId: number, options: AddonModLessonPasswordOptions = {}): Promise<AddonModLessonPageEntry[]> {
    const { pages } = await this.read<{ pages: AddonModLessonPageEntry[] }>(
      'mod_lesson_get_pages',
      { lessonid: lessonId, ...toParam(options.password) },
      options,
      { cacheKey: keys.getPagesCacheKey(lessonId), updateFrequency: CoreSiteUpdateFrequency.SOMETIMES },
    );
    return pages;
  }

  /** Where all jumps of a lesson lead. */
  async getPagesPossibleJumps(
    lessonId: number,
    options?: AddonModLessonReadOptions,
  ): Promise<AddonModLessonPossibleJumps> {
    const { jumps } = await this.read<{ jumps: AddonModLessonPossibleJump[] }>(
      'mod_lesson_get_pages_possible_jumps',
      { lessonid: lessonId },
      options,
      { cacheKey: keys.getPagesPossibleJumpsCacheKey(lessonId) },
    );
    // Indexes by page and then by jump: a jump with pageid 5 and jumpto -1 is found at
    // index[5][-1]. A page without jumps has no entry, so look it up with care. If a pair occurs
    // twice, the later one stays.
    const index: AddonModLessonPossibleJumps = {};
    for (const jump of jumps) (index[jump.pageid] ??= {})[jump.jumpto] = jump;
    return index;
  }

  /** A page as the site shows it. What the user has done in a finished retake is not stored. */
  fetchPageData(
    lesson: AddonModLessonLessonWSData,
    pageId: number,
    options: AddonModLessonPageDataOptions = {},
  ): Promise<AddonModLessonGetPageDataWSResponse> {
    const { password, review = false, includeContents = false } = options;
    // The page id is turned into a number because it may arrive as a string at run time, whatever
    // its type says.
    const params = {
      lessonid: lesson.id,
      pageid: Number(pageId),
      review,
      returncontents: includeContents,
      ...toParam(password),
    };
    // In a review the last argument switches off reading from the cache, saving to it and falling
    // back on it, even if the caller chose a strategy that prefers the cache. Otherwise it is
    // empty and the strategy decides.
    return this.read(
      'mod_lesson_get_page_data',
      params,
      options,
      { cacheKey: keys.getPageDataCacheKey(lesson.id, pageId), membersExpected: { newpageid: 'any' } },
      review ? { getFromCache: false, saveToCache: false, emergencyCache: false } : {},
    );
  }

  async getContentPagesViewedOnline(
    lessonId: number,
    retake: number,
    options?: AddonModLessonReadOptions,
  ): Promise<AddonModLessonContentPageView[]> {
    // At the end of a retake, finishRetakeOnline stores an empty list under this key for the next
    // one. Lesson and retake must therefore go into the key in the same way there and here.
    const { pages } = await this.read<{ pages: AddonModLessonContentPageView[] }>(
      'mod_lesson_get_content_pages_viewed',
      { lessonid: lessonId, lessonattempt: retake },
      options,
      { cacheKey: keys.getContentPagesViewedCacheKey(lessonId, retake), getCacheUsingCacheKey: true },
    );
    return pages;
  }

  async getQuestionsAttemptsOnline(
    lessonId: number,
    retake: number,
    options: AddonModLessonAttemptsOptions = {},
  ): Promise<AddonModLessonQuestionAttempt[]> {
    const { correct, pageId } = options;
    // Needed before the request, since the attempts of different users must not share a cache key.
    const userid = await this.getUserId(options);
    const { attempts } = await this.read<{ attempts: AddonModLessonQuestionAttempt[] }>(
      'mod_lesson_get_questions_attempts',
      { lessonid: lessonId, attempt: retake, userid },
      options,
      { cacheKey: keys.getQuestionsAttemptsCacheKey(lessonId, retake, userid), getCacheUsingCacheKey: true },
    );
    // The filters work on the full answer and are not sent, so one stored list serves every
    // combination. With attempts at pages 4, 4 and 7, a pageId of 4 gives two. A false correct
    // means no filter, not only wrong answers, and a pageId of 0 doesn't filter either.
    return attempts.filter(
      (attempt) => (!correct || attempt.correct) && (!pageId || attempt.pageid === Number(pageId)),
    );
  }

  /** Nothing when nobody has taken the lesson. */
  async getRetakesOverview(
    lessonId: number,
    options: AddonModLessonReadOptions & { groupId?: number } = {},
  ): Promise<AddonModLessonRetakesOverview | undefined> {
    // Without a group, 0 is sent and also becomes part of the key, so each group has its own
    // entry.
    const { groupId = 0 } = options;
    const { data } = await this.read<{ data?: AddonModLessonRetakesOverview }>(
      'mod_lesson_get_attempts_overview',
      { lessonid: lessonId, groupid: groupId },
      options,
      { cacheKey: keys.getRetakesOverviewCacheKey(lessonId, groupId), updateFrequency: CoreSiteUpdateFrequency.OFTEN },
    );
    return data;
  }

  /** When the user has begun, the current retake last. */
  async getTimers(lessonId: number, options?: AddonModLessonUserOptions): Promise<AddonModLessonTimer[]> {
    // The user id goes into the key as well, which keeps the timers of several users apart.
    const userid = await this.getUserId(options);
    const { timers } = await this.read<{ timers: AddonModLessonTimer[] }>(
      'mod_lesson_get_user_timers',
      { lessonid: lessonId, userid },
      options,
      { cacheKey: keys.getTimersCacheKey(lessonId, userid) },
    );
    return timers;
  }

  /** What somebody has done in a retake. */
  async getUserRetake(
    lessonId: number,
    retake: number,
    options?: AddonModLessonUserOptions,
  ): Promise<AddonModLessonGetUserAttemptWSResponse> {
    // A teacher may look at somebody else's retake here, by giving a userId; without one it is the
    // user of the site.
    const userid = await this.getUserId(options);
    return this.read('mod_lesson_get_user_attempt', { lessonid: lessonId, userid, lessonattempt: retake }, options, {
      cacheKey: keys.getUserRetakeCacheKey(lessonId, userid, retake),
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
    });
  }

  private async getUserId({ userId, siteId }: AddonModLessonUserOptions = {}): Promise<number> {
    // A userId of 0 counts as absent. The site is looked up only when no id was given.
    return userId || (await CoreSites.getSite(siteId)).getUserId();
  }

  /** @param lastWord Pre-sets that count whatever the strategy. */
  private async read<T>(
    ws: string,
    params: object,
    options: AddonModLessonReadOptions = {},
    preSets: CoreSiteWSPreSets,
    lastWord: CoreSiteWSPreSets = {},
  ): Promise<T> {
    const { cmId, readingStrategy, siteId } = options;
    const site = await CoreSites.getSite(siteId);
    // The order of the spreads sets the precedence: the pre-sets of the calling method override
    // the defaults, the reading strategy overrides those, and lastWord overrides everything.
    // Moving lastWord up would let a strategy bring the cache back into a review.
    return site.read<T>(ws, params, {
      component: ADDON_MOD_LESSON_COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      ...lastWord,
    });
  }
}

/** Only a lesson with a password gets one. */
export const toParam = (password?: string): { password?: string } => (typeof password === 'string' ? { password } : {});
