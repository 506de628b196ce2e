/*
 * Asks the site about quizzes and attempts, with stored answers standing in where the reading
 * strategy lets them. Each web service method chooses the call, its parameters and its cache key,
 * and the private read adds the site, the component and the strategy. What comes back is then
 * brought into the form that callers use: one quiz picked from a course, parsed questions, or
 * options by name. The methods for several pages build on those for one page and for the summary.
 * The cache keys have to match those used for invalidating and deleting.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import type { CoreGradesFormattedItem } from '@/core/features/grades/types';
import { CoreQuestion } from '@/core/features/question/services/question';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_QUIZ_COMPONENT, ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';
import type {
  AddonModQuizAttemptWSData,
  AddonModQuizCombinedReviewOptions,
  AddonModQuizGetAttemptAccessInformationWSResponse,
  AddonModQuizGetAttemptDataWSResponse,
  AddonModQuizGetAttemptReviewWSResponse,
  AddonModQuizGetAttemptSummaryWSResponse,
  AddonModQuizGetCombinedReviewOptionsWSResponse,
  AddonModQuizGetQuizAccessInformationWSResponse,
  AddonModQuizGetQuizFeedbackForGradeWSResponse,
  AddonModQuizGetQuizRequiredQtypesWSResponse,
  AddonModQuizGetQuizzesByCoursesWSResponse,
  AddonModQuizGetUserAttemptsWSResponse,
  AddonModQuizGetUserBestGradeWSResponse,
  AddonModQuizPreflightData,
  AddonModQuizQuizWSData,
  AddonModQuizReadOptions,
  AddonModQuizReviewOptions,
  AddonModQuizUserReadOptions,
} from '../../types';
import { AddonModQuizOffline } from '../quiz-offline';
import * as keys from './cache-keys';
import { getPagesFromLayout, isNavigationSequential } from './pages';

/**
 * Stored pages are found by their attempt and number only, whatever the access rules wanted to know at the time. Of
 * each page, only the latest answer is kept.
 */
const BY_PAGE: CoreSiteWSPreSets = { getCacheUsingCacheKey: true, uniqueCacheKey: true };

/** Reads quizzes and attempts from the site, or from what is stored of its answers. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizReads {
  /** @param field A field of the quiz's record. */
  async getQuizByField(
    courseId: number,
    field: keyof AddonModQuizQuizWSData,
    value: unknown,
    options: AddonModQuizReadOptions = {},
  ): Promise<AddonModQuizQuizWSData> {
    // The answer holds the quizzes of the whole course, so it isn't tied to the one module that
    // the caller has in mind: its cmId is taken out.
    const { quizzes } = await this.read<AddonModQuizGetQuizzesByCoursesWSResponse>(
      'mod_quiz_get_quizzes_by_courses',
      { courseids: [courseId] },
      { ...options, cmId: undefined },
      { cacheKey: keys.getQuizDataCacheKey(courseId), updateFrequency: CoreSiteUpdateFrequency.RARELY },
    );
    // Both sides are compared as text, so an id of 5 is also found by '5'. The first match wins.
    const quiz = quizzes.find((candidate) => String(candidate[field]) === String(value));
    // Callers get a quiz or an error, and needn't check for undefined. This also happens when a
    // stored list is older than the quiz.
    if (!quiz) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return quiz;
  }

  /**
   * Takes the id of the course module, which is a different number from the quiz's own id that
   * getQuizById takes.
   */
  getQuiz(courseId: number, cmId: number, options?: AddonModQuizReadOptions): Promise<AddonModQuizQuizWSData> {
    return this.getQuizByField(courseId, 'coursemodule', cmId, options);
  }

  getQuizById(courseId: number, id: number, options?: AddonModQuizReadOptions): Promise<AddonModQuizQuizWSData> {
    return this.getQuizByField(courseId, 'id', id, options);
  }

  getQuizAccessInformation(
    quizId: number,
    options?: AddonModQuizReadOptions,
  ): Promise<AddonModQuizGetQuizAccessInformationWSResponse> {
    return this.read('mod_quiz_get_quiz_access_information', { quizid: quizId }, options, {
      cacheKey: keys.getQuizAccessInformationCacheKey(quizId),
    });
  }

  /** @param attemptId 0 asks about a new attempt. */
  getAttemptAccessInformation(
    quizId: number,
    attemptId: number,
    options?: AddonModQuizReadOptions,
  ): Promise<AddonModQuizGetAttemptAccessInformationWSResponse> {
    // Both ids are in the key, so what holds for a new attempt doesn't get mixed up with what
    // holds for one that was started.
    return this.read('mod_quiz_get_attempt_access_information', { quizid: quizId, attemptid: attemptId }, options, {
      cacheKey: keys.getAttemptAccessInformationCacheKey(quizId, attemptId),
    });
  }

  /** The types of the questions in a quiz. */
  async getQuizRequiredQtypes(quizId: number, options?: AddonModQuizReadOptions): Promise<string[]> {
    // The question types change less often than attempts do, but can change while teachers edit
    // the quiz, hence the middle way for updates.
    const { questiontypes } = await this.read<AddonModQuizGetQuizRequiredQtypesWSResponse>(
      'mod_quiz_get_quiz_required_qtypes',
      { quizid: quizId },
      options,
      { cacheKey: keys.getQuizRequiredQtypesCacheKey(quizId), updateFrequency: CoreSiteUpdateFrequency.SOMETIMES },
    );
    return questiontypes;
  }

  /** A user's attempts, the latest last. */
  async getUserAttempts(
    quizId: number,
    options: AddonModQuizUserReadOptions & { status?: string; includePreviews?: boolean } = {},
  ): Promise<AddonModQuizAttemptWSData[]> {
    // By default the list has attempts in any state, and previews too. Neither option is in the
    // cache key, so invalidating a user's attempts concerns the filtered lists as well.
    const { status = 'all', includePreviews = true } = options;
    // The id is needed twice, as a parameter and in the key, so it is settled before the call.
    const userid = await this.getUserId(options);
    const { attempts } = await this.read<AddonModQuizGetUserAttemptsWSResponse>(
      'mod_quiz_get_user_attempts',
      { quizid: quizId, userid, status, includepreviews: includePreviews },
      options,
      { cacheKey: keys.getUserAttemptsCacheKey(quizId, userid), updateFrequency: CoreSiteUpdateFrequency.SOMETIMES },
    );
    return attempts;
  }

  async getUserBestGrade(
    quizId: number,
    options?: AddonModQuizUserReadOptions,
  ): Promise<AddonModQuizGetUserBestGradeWSResponse> {
    const userid = await this.getUserId(options);
    return this.read('mod_quiz_get_user_best_grade', { quizid: quizId, userid }, options, {
      cacheKey: keys.getUserBestGradeCacheKey(quizId, userid),
    });
  }

  async getCombinedReviewOptions(
    quizId: number,
    options?: AddonModQuizUserReadOptions,
  ): Promise<AddonModQuizCombinedReviewOptions> {
    // Settled here for the same reason as in getUserAttempts: the key must name a real user, even
    // when the caller names none.
    const userid = await this.getUserId(options);
    const { someoptions, alloptions, warnings } = await this.read<AddonModQuizGetCombinedReviewOptionsWSResponse>(
      'mod_quiz_get_combined_review_options',
      { quizid: quizId, userid },
      options,
      { cacheKey: keys.getCombinedReviewOptionsCacheKey(quizId, userid) },
    );
    // Turns a list such as [{ name: 'marks', value: 1 }] into { marks: 1 }, so that callers can
    // look an option up directly.
    const byName = (list: { name: string; value: number }[]): AddonModQuizReviewOptions =>
      CoreUtils.objectToKeyValueMap(list, 'name', 'value');
    return { someoptions: byName(someoptions), alloptions: byName(alloptions), warnings };
  }

  getFeedbackForGrade(
    quizId: number,
    grade: number,
    options?: AddonModQuizReadOptions,
  ): Promise<AddonModQuizGetQuizFeedbackForGradeWSResponse> {
    // The grade is both sent and put in the key, so each grade that is asked about is stored on
    // its own.
    return this.read('mod_quiz_get_quiz_feedback_for_grade', { quizid: quizId, grade }, options, {
      cacheKey: keys.getFeedbackForGradeCacheKey(quizId, grade),
      updateFrequency: CoreSiteUpdateFrequency.RARELY,
    });
  }

  /** One page of an attempt that is going on. */
  async getAttemptData(
    attemptId: number,
    page: number,
    preflightData: AddonModQuizPreflightData,
    options?: AddonModQuizReadOptions,
  ): Promise<AddonModQuizGetAttemptDataWSResponse> {
    // The pairs are sorted, so that the same preflight data give the same parameters, in whatever
    // order they were filled in.
    const params = { attemptid: attemptId, page, preflightdata: toPairs(preflightData, true) };
    const answer = await this.read<AddonModQuizGetAttemptDataWSResponse>('mod_quiz_get_attempt_data', params, options, {
      ...BY_PAGE,
      cacheKey: keys.getAttemptDataCacheKey(attemptId, page),
    });
    // Parsing comes after the read, so stored and fresh answers both go through it. The other
    // fields of the answer are passed on as they are.
    return { ...answer, questions: CoreQuestion.parseQuestions(answer.questions) };
  }

  /** All questions of an attempt, with their states. With `loadLocal`, states that the site doesn't know yet win. */
  async getAttemptSummary(
    attemptId: number,
    preflightData: AddonModQuizPreflightData,
    options: AddonModQuizReadOptions & { loadLocal?: boolean } = {},
  ): Promise<CoreQuestionRecord[]> {
    // Sorted for the same reason as for a page. The summary has no page number, as it spans the
    // whole attempt.
    const params = { attemptid: attemptId, preflightdata: toPairs(preflightData, true) };
    const answer = await this.read<AddonModQuizGetAttemptSummaryWSResponse>(
      'mod_quiz_get_attempt_summary',
      params,
      options,
      {
        ...BY_PAGE,
        cacheKey: keys.getAttemptSummaryCacheKey(attemptId),
      },
    );
    const questions = CoreQuestion.parseQuestions(answer.questions);
    // The local states are laid over the parsed questions, and are looked up in the same site that
    // the summary came from. Without loadLocal the caller sees purely what the site said.
    return options.loadLocal
      ? AddonModQuizOffline.loadQuestionsLocalStates(attemptId, questions, options.siteId)
      : questions;
  }

  /** A finished attempt; all its pages unless one is given. */
  async getAttemptReview(
    attemptId: number,
    options: AddonModQuizReadOptions & { page?: number } = {},
  ): Promise<AddonModQuizGetAttemptReviewWSResponse> {
    // The default goes to the site and into the key like any page number, so a whole review and
    // its single pages are stored separately.
    const { page = ADDON_MOD_QUIZ_NO_PAGE } = options;
    // The error 'noreview' is stored like an answer, so asking again doesn't send another request.
    // Other errors aren't listed: 'attemptclosed', for instance, stops being true as soon as the
    // attempt is finished, and storing it would hide the review.
    const answer = await this.read<AddonModQuizGetAttemptReviewWSResponse>(
      'mod_quiz_get_attempt_review',
      { attemptid: attemptId, page },
      options,
      {
        cacheKey: keys.getAttemptReviewCacheKey(attemptId, page),
        cacheErrors: ['noreview'],
      },
    );
    return { ...answer, questions: CoreQuestion.parseQuestions(answer.questions) };
  }

  /** The questions of some pages, or of all that can still be seen, by slot. */
  async getAllQuestionsData(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    preflightData: AddonModQuizPreflightData,
    options: AddonModQuizReadOptions & { pages?: number[] } = {},
  ): Promise<Record<number, CoreQuestionRecord>> {
    // In a sequential quiz the pages before the current one can't be opened any more, and asking
    // for one would make the whole call fail.
    const first = isNavigationSequential(quiz) ? (attempt.currentpage ?? 0) : 0;
    // The limit also holds for pages that the caller names. The layout '1,2,0,3,0' gives pages 0
    // and 1; in a sequential quiz on page 1, only page 1 is left. If nothing is left, no request
    // is made and the result is empty.
    const pages = (options.pages ?? getPagesFromLayout(attempt.layout)).filter((page) => page >= first);
    // The pages are read at the same time. One that fails makes the whole call fail, so callers
    // don't get a part of the questions without knowing.
    const answers = await Promise.all(
      pages.map((page) => this.getAttemptData(attempt.id, page, preflightData, options)),
    );
    // Slots are unique within an attempt, so questions from different pages don't overwrite each
    // other.
    return CoreUtils.arrayToObject(
      answers.flatMap(({ questions }) => questions),
      'slot',
    );
  }

  /**
   * The questions of some pages as the site has them now. A quiz without a way back doesn't show the pages again that
   * it has left, but its summary still has their questions.
   */
  async getCurrentQuestions(
    quiz: AddonModQuizQuizWSData,
    attempt: AddonModQuizAttemptWSData,
    preflightData: AddonModQuizPreflightData,
    pages: number[],
    options: AddonModQuizReadOptions,
  ): Promise<CoreQuestionRecord[]> {
    // Stands after the caller's options to override their strategy: a stored page could still have
    // the state from before the latest answers. The site and the module stay as the caller gave
    // them.
    const fromSite = { ...options, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    // The caller's pages replace those of the layout. The result is keyed by slot, and only its
    // values are wanted here.
    if (!isNavigationSequential(quiz))
      return Object.values(await this.getAllQuestionsData(quiz, attempt, preflightData, { ...fromSite, pages }));
    // Going through getAllQuestionsData would silently drop the pages already left, so the summary
    // is read instead, whatever pages are wanted.
    const questions = await this.getAttemptSummary(attempt.id, preflightData, fromSite);
    // The summary has the questions of the whole attempt, so the others are sorted out here. A
    // question without a page counts as being on page 0.
    return questions.filter(({ page = 0 }) => pages.includes(page));
  }

  /** What the course's gradebook says of the quiz; nothing when it is not graded there. */
  async getGradeFromGradebook(
    courseId: number,
    cmId: number,
    ignoreCache?: boolean,
    siteId?: string,
    userId?: number,
  ): Promise<CoreGradesFormattedItem | undefined> {
    // The helper wants the user before the site, and ignoreCache last, unlike the order of the
    // parameters here.
    const items = await CoreGradesHelper.getGradeModuleItems(courseId, cmId, userId, undefined, siteId, ignoreCache);
    // An empty list gives undefined, which is how callers learn that there is no grade item.
    return items[0];
  }

  /**
   * A user id of 0 is treated like a missing one, and the site's own user is taken. The site is
   * only loaded when that is needed.
   */
  private async getUserId({ userId, siteId }: AddonModQuizUserReadOptions = {}): Promise<number> {
    return userId || (await CoreSites.getSite(siteId)).getUserId();
  }

  /**
   * The common way to the site for the web service calls above. T is what the caller says the
   * answer looks like; nothing here checks it.
   */
  private async read<T>(
    ws: string,
    params: object,
    options: AddonModQuizReadOptions = {},
    preSets: CoreSiteWSPreSets,
  ): Promise<T> {
    const { cmId, readingStrategy, siteId } = options;
    const site = await CoreSites.getSite(siteId);
    // The order matters, as later entries win: a method's own presets can replace the general
    // ones, and the reading strategy can replace both. So a caller who wants only the network gets
    // it, whatever the method has set.
    return site.read<T>(ws, params, {
      component: ADDON_MOD_QUIZ_COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }
}

/** @param sorted Whether equal data have to give equal lists, for calls whose answers are stored. */
export const toPairs = (data: object, sorted = false): { name: string; value: unknown }[] =>
  CoreUtils.objectToArrayOfObjects<{ name: string; value: unknown }>(data, 'name', 'value', sorted);
