/*
 * Takes the answer given at a lesson page and works out what happens next. Online, processPage
 * sends it to the site and announces that; offline, it indexes the lesson's pages, lets
 * recordAttempt judge and store the answer, and only then asks for the score and resolves the
 * jump. getPageData goes the other way: it reads a page and lays score, progress and messages from
 * the device over it. The offline path needs access information, because the retake number and the
 * rights of the user come from there.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModLessonJumps, AddonModLessonPageSubtypes } from '../../constants';
import type {
  AddonModLessonAnswerCheck,
  AddonModLessonFormData,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonMessage,
  AddonModLessonPageDataOptions,
  AddonModLessonPageIndex,
  AddonModLessonPageWSData,
  AddonModLessonPasswordOptions,
  AddonModLessonPossibleJumps,
  AddonModLessonProcessPageOptions,
  AddonModLessonProcessPageResponse,
  AddonModLessonProcessPageWSResponse,
} from '../../types';
import { AddonModLessonOffline } from '../lesson-offline';
import { checkAnswer } from './answers';
import { AddonModLessonCombined } from './combined';
import { getGradeOutOf } from './ending';
import { makeFeedback } from './feedback';
import { AddonModLessonGrading } from './grading';
import { createPagesIndex, resolveJump } from './jumps';
import { addJumpWarning, addMessage, addTimerWarning, getPageProcessMessages } from './messages';
import { AddonModLessonReads } from './reads';
import { AddonModLessonWrites, tellDataSent } from './writes';

const { PREFER_CACHE, ONLY_CACHE } = CoreSitesReadingStrategy;

/** An answer that was judged on the device, with what follows from it. */
type RecordedAttempt = AddonModLessonAnswerCheck & AddonModLessonProcessPageWSResponse;

/** Brings answers to the site or, offline, judges them and keeps them on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonProcessing {
  private readonly reads = inject(AddonModLessonReads);
  private readonly writes = inject(AddonModLessonWrites);
  private readonly combined = inject(AddonModLessonCombined);
  private readonly grading = inject(AddonModLessonGrading);

  /** A page with what the device knows better than what is stored of the site. */
  async getPageData(
    lesson: AddonModLessonLessonWSData,
    pageId: number,
    options: AddonModLessonPageDataOptions = {},
  ): Promise<AddonModLessonGetPageDataWSResponse> {
    const pageData = await this.reads.fetchPageData(lesson, pageId, options);
    const { accessInfo, jumps, includeOfflineData, readingStrategy, password, siteId } = options;
    const isOffline = readingStrategy === ONLY_CACHE || readingStrategy === PREFER_CACHE;
    // What the device knows is added only if the strategy reads from the cache, the caller asked
    // for it, and page, access information and jumps are all there. Otherwise the page goes back
    // just as it was read.
    if (!isOffline || !includeOfflineData || !pageData.page || !accessInfo || !jumps) return pageData;

    const [offlineData, messages] = await Promise.all([
      this.calculateOfflineData(lesson, { ...options, accessInfo }),
      this.getPageViewMessages(lesson, accessInfo, pageData.page, jumps, { password, siteId }),
    ]);
    // Later spreads win: the score replaces the one in the page data even when it is '', and the
    // messages are replaced as a whole. The progress of the page data survives if none was
    // calculated, because the key is then absent.
    return { ...pageData, ...offlineData, messages };
  }

  /** What was done at a page goes to the site or, offline, to the device. Answers what follows. */
  async processPage(
    lesson: AddonModLessonLessonWSData,
    courseId: number,
    pageData: AddonModLessonGetPageDataWSResponse,
    data: AddonModLessonFormData,
    options: AddonModLessonProcessPageOptions = {},
  ): Promise<AddonModLessonProcessPageResponse> {
    const { password, review = false, offline, accessInfo, jumps = {}, siteId, sentAt } = options;
    const { page } = pageData;
    if (!page) throw new CoreError('Page data not supplied.');
    if (!offline) {
      const result = await this.writes.processPageOnline(lesson.id, page.id, data, { password, review, siteId });
      // Comes after the awaited write, so an answer that the site did not take is not announced.
      tellDataSent({ lessonId: lesson.id, type: 'process', courseId, review });
      return { ...result, sent: true };
    }

    // Checked before anything is judged or stored, since recordAttempt takes the retake number
    // from it.
    if (!accessInfo) throw new CoreError('Access info not supplied to processPage.');
    const pages = createPagesIndex(
      await this.reads.getPages(lesson.id, {
        password,
        cmId: lesson.coursemodule,
        siteId,
        readingStrategy: PREFER_CACHE,
      }),
    );
    const result = await this.recordAttempt(
      lesson,
      courseId,
      pageData,
      data,
      review,
      accessInfo,
      jumps,
      pages,
      siteId,
      sentAt,
    );
    // Has to follow recordAttempt, which stores the answer, so that the score is asked for with
    // the new attempt in place. The last argument leaves out the progress, which is not part of
    // this response.
    const { ongoingscore } = await this.calculateOfflineData(lesson, { accessInfo, password, review, siteId }, false);
    // An immediate jump already carries its final page id and is taken as it is. Other results may
    // still hold a jump such as NEXT_PAGE, which resolveJump has to turn into a page by means of
    // the index.
    return {
      ...result,
      newpageid: result.inmediatejump ? result.newpageid : resolveJump(page.id, result.newpageid, jumps, pages),
      messages: getPageProcessMessages(lesson, accessInfo, result, review, jumps),
      ongoingscore,
      sent: false,
    };
  }

  /**
   * Judges what was done at a page, and stores it for the site.
   *
   * @param sentAt When it was sent without an answer of the site, if so.
   */
  async recordAttempt(
    lesson: AddonModLessonLessonWSData,
    courseId: number,
    pageData: AddonModLessonGetPageDataWSResponse,
    data: AddonModLessonFormData,
    review: boolean,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
    jumps: AddonModLessonPossibleJumps,
    pages: AddonModLessonPageIndex,
    siteId?: string,
    sentAt?: number,
  ): Promise<RecordedAttempt> {
    const { page } = pageData;
    // The count of retakes serves as the number of the current one, starting at 0: with a count of
    // 2, the answer is stored under retake 2.
    const retake = accessInfo.attemptscount;
    if (!page) throw new CoreError('Page data not supplied.');

    const check = checkAnswer(lesson, pageData, data, jumps, pages);
    // The new page is a parameter because the two callers differ: an immediate jump is stored as
    // it stands, an answer to a question with its jump resolved. All else comes from the check,
    // not from the result that is changed further down.
    const store = (newPageId: number): Promise<void> =>
      AddonModLessonOffline.processPage(
        lesson.id,
        courseId,
        retake,
        page,
        data,
        newPageId,
        check.answerid,
        check.correctanswer,
        check.userresponse,
        siteId,
        sentAt,
      );
    // Of the immediate jumps, only those from a branch table are stored. Others return without
    // leaving a trace, and neither kind goes through the limits on attempts below.
    if (check.inmediatejump) {
      if (page.qtype === AddonModLessonPageSubtypes.BRANCH_TABLE) await store(check.newpageid);
      return check;
    }

    // With these defaults, getPageProcessMessages says nothing of remaining attempts unless a
    // later step sets a number above 0.
    const result: RecordedAttempt = { ...check, attemptsremaining: 0, maxattemptsreached: false };
    const text = (key: string): string => Translate.instant(`addon.mod_lesson.${key}`);
    // Returns before counting and storing, so an empty answer uses up no attempt and the user
    // stays on the same page.
    if (result.noanswer) return { ...result, newpageid: page.id, feedback: text('noanswer') };

    // Counted before this answer is stored, which is why the number is raised by hand after
    // storing.
    let attempts = await this.countAttempts(lesson, retake, page.id, siteId);
    // People who can manage the lesson skip this block: their answers are judged, but neither
    // limited nor stored.
    if (!accessInfo.canmanage) {
      const { maxattempts = 0 } = lesson;
      // A limit of 0 means no limit. With a limit of 3 and 3 earlier attempts, the answer is
      // refused before it is stored, and the user is sent to the next page.
      if (maxattempts > 0 && attempts >= maxattempts) {
        const newpageid = AddonModLessonJumps.NEXT_PAGE;
        return { ...result, maxattemptsreached: true, feedback: text('maximumnumberofattemptsreached'), newpageid };
      }
      // Stores only outside a review, and only if the lesson may be retaken or this is the first
      // retake. Otherwise the count stays as it was.
      if (!review && (lesson.retake || retake === 0)) {
        await store(resolveJump(page.id, result.newpageid, jumps, pages));
        attempts++;
      }
      // Applies to a wrong answer with a newpageid of 0. With a limit of 3 and one earlier
      // attempt, the count is now 2 and one attempt remains; after the next wrong answer it is 3,
      // and the jump becomes NEXT_PAGE.
      if (!result.correctanswer && !result.newpageid) Object.assign(result, getFurtherAttempts(maxattempts, attempts));
    }

    // A response that the check already brought is kept; the default only fills an empty one.
    result.response ||= getDefaultResponse(lesson, result);
    if (!result.response) return { ...result, nodefaultresponse: true };
    return { ...result, feedback: makeFeedback(lesson, page, result, attempts) };
  }

  /** What there is to say before a page. */
  async getPageViewMessages(
    lesson: AddonModLessonLessonWSData,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
    page: AddonModLessonPageWSData,
    jumps: AddonModLessonPossibleJumps,
    options: AddonModLessonPasswordOptions & { review?: boolean } = {},
  ): Promise<AddonModLessonMessage[]> {
    const messages: AddonModLessonMessage[] = [];
    const { minquestions } = lesson;
    // Those who manage the lesson get only the warnings for teachers, not the notices about score
    // and number of questions.
    if (accessInfo.canmanage) {
      addTimerWarning(messages, lesson);
      addJumpWarning(messages, jumps);
      return messages;
    }
    if (page.qtype !== AddonModLessonPageSubtypes.BRANCH_TABLE || !minquestions) return messages;

    // the page can be read without the score
    const grade = await CoreUtils.ignoreErrors(
      this.grading.lessonGrade(lesson, accessInfo.attemptscount, { ...options, readingStrategy: PREFER_CACHE }),
    );
    // Covers both a grade that could not be worked out and a retake without attempts.
    if (!grade?.attempts) return messages;
    const { nquestions, earned } = grade;
    // With a minimum of 5 and 3 questions answered, the notice names both numbers; from 5 on it is
    // left out.
    if (nquestions < minquestions)
      addMessage(messages, 'addon.mod_lesson.numberofpagesviewednotice', { nquestions, minquestions });
    // Needs a lesson that can be taken only once and a user who is not reviewing. The current
    // grade is added only if the lesson has a grade other than 0.
    if (!options.review && !lesson.retake) {
      addMessage(messages, 'addon.mod_lesson.numberofcorrectanswers', earned);
      if (lesson.grade)
        addMessage(messages, 'addon.mod_lesson.yourcurrentgradeisoutof', getGradeOutOf(lesson.grade, grade.grade));
    }
    return messages;
  }

  /** The score, and how much of the lesson is done. People can go on without knowing it. */
  private async calculateOfflineData(
    lesson: AddonModLessonLessonWSData,
    options: AddonModLessonPasswordOptions & {
      review?: boolean;
      accessInfo: AddonModLessonGetAccessInformationWSResponse;
    },
    withProgress = true,
  ): Promise<{ ongoingscore: string; progress?: number }> {
    const { accessInfo, password, review, siteId } = options;
    const common = { cmId: lesson.coursemodule, password, review, siteId, readingStrategy: PREFER_CACHE };
    // Each part fails on its own: a failed score becomes '', a failed progress becomes undefined,
    // and neither rejects the whole.
    const [ongoingscore, progress] = await Promise.all([
      lesson.ongoing && !review
        ? this.grading.getOngoingScoreMessage(lesson, accessInfo, { ...common }).catch(() => '')
        : '',
      withProgress && lesson.progressbar && !accessInfo.canmanage
        ? this.grading.calculateProgress(lesson.id, accessInfo, common).catch(() => undefined)
        : undefined,
    ]);
    // The key is left out rather than set to undefined, so that spreading this over page data
    // doesn't erase a progress there. A progress of 0 is kept.
    return { ongoingscore, ...(progress !== undefined && { progress }) };
  }

  private async countAttempts(
    { id, coursemodule: cmId }: AddonModLessonLessonWSData,
    retake: number,
    pageId: number,
    siteId?: string,
  ): Promise<number> {
    const { online, offline } = await this.combined.getQuestionsAttempts(id, retake, {
      cmId,
      pageId,
      siteId,
      readingStrategy: PREFER_CACHE,
    });
    // Attempts known to the site and those kept on the device are added up: 2 online and 1 offline
    // count as 3 against the limit.
    return online.length + offline.length;
  }
}

/**
 * What follows from a wrong answer that doesn't lead to another page: how many attempts are left, or the next page if
 * there are none.
 */
function getFurtherAttempts(maxAttempts: number, attempts: number): Partial<RecordedAttempt> {
  // With a limit of 1 the user moves on too, but maxattemptsreached stays false; it is set only
  // for limits above 1.
  if (maxAttempts > 0 && attempts >= maxAttempts) {
    return { newpageid: AddonModLessonJumps.NEXT_PAGE, maxattemptsreached: maxAttempts > 1 };
  }
  // Without a limit, or with a limit of 1, nothing is added, so attemptsremaining keeps its 0 and
  // no message about it appears.
  return maxAttempts > 1 ? { attemptsremaining: maxAttempts - attempts } : {};
}

/** What to say to an answer when its author has said nothing. Empty when nothing is to be said. */
function getDefaultResponse(
  lesson: AddonModLessonLessonWSData,
  { correctanswer, isessayquestion }: RecordedAttempt,
): string {
  // With feedback off, a default is still given for a wrong answer in a lesson with review on,
  // unless it is an essay. A right answer then gets ''.
  if (!lesson.feedback && !(lesson.review && !correctanswer && !isessayquestion)) return '';
  // The essay is tested first, so its text is used whatever correctanswer holds.
  const key = isessayquestion
    ? 'defaultessayresponse'
    : correctanswer
      ? 'thatsthecorrectanswer'
      : 'thatsthewronganswer';
  return Translate.instant(`addon.mod_lesson.${key}`);
}
