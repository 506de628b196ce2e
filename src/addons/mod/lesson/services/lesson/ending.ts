/*
 * Ends a retake through a request to the site, or by storing the end on the device, and gives back
 * the data and messages for the summary in either case. The offline path stores the end first,
 * then grades the retake, and lets processEolPage build from that grade what is shown. Both
 * processEolPage and finishRetakeOffline need the access information and throw without it. Which
 * entries the summary gets depends on whether the user manages the lesson, whether enough
 * questions were answered and whether there are attempts to score.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type {
  AddonModLessonFinishRetakeOptions,
  AddonModLessonFinishRetakeResponse,
  AddonModLessonGrade,
  AddonModLessonLessonWSData,
} from '../../types';
import { AddonModLessonOffline } from '../lesson-offline';
import { AddonModLessonGrading } from './grading';
import { addMessage, addResultValueEolPage } from './messages';
import { AddonModLessonWrites, tellDataSent } from './writes';

const NO_ACCESS_INFO = 'Access info not supplied to finishRetake.';

/** Ends retakes, on the site or on the device, and sums them up. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonEnding {
  private readonly writes = inject(AddonModLessonWrites);
  private readonly grading = inject(AddonModLessonGrading);

  async finishRetake(
    lesson: AddonModLessonLessonWSData,
    courseId: number,
    options: AddonModLessonFinishRetakeOptions = {},
  ): Promise<AddonModLessonFinishRetakeResponse> {
    // Returns before the event below is sent, since nothing has reached the site yet on this path.
    if (options.offline) return this.finishRetakeOffline(lesson, courseId, options);

    // Set after the spread below, this replaces the caller's access information, so that it's left
    // out for lessons without retakes.
    const accessInfo = lesson.retake ? options.accessInfo : undefined;
    const result = await this.writes.finishRetakeOnline(lesson.id, { ...options, accessInfo });
    // Reached only if the site took the request, because a rejection above leaves the method
    // first. Flags that were not given are sent as false.
    tellDataSent({
      lessonId: lesson.id,
      type: 'finish',
      courseId,
      outOfTime: !!options.outOfTime,
      review: !!options.review,
    });
    return result;
  }

  async finishRetakeOffline(
    lesson: AddonModLessonLessonWSData,
    courseId: number,
    options: AddonModLessonFinishRetakeOptions = {},
  ): Promise<AddonModLessonFinishRetakeResponse> {
    const { accessInfo, outOfTime = false, password, review, siteId, sentAt } = options;
    if (!accessInfo) throw new CoreError(NO_ACCESS_INFO);

    // The count of attempts serves as the number of the retake being ended, both for storing and
    // for grading it.
    const retake = accessInfo.attemptscount;
    // Has to finish before the grading, so that trouble with the grade can't keep the end from
    // being stored. If storing fails, the call rejects and no summary is made.
    await AddonModLessonOffline.finishRetake(lesson.id, courseId, retake, true, outOfTime, siteId, sentAt);
    // without a grade, the summary only tells no score
    const grade = await CoreUtils.ignoreErrors(
      this.grading.lessonGrade(lesson, retake, {
        cmId: lesson.coursemodule,
        password,
        review,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      }),
    );
    return this.processEolPage(lesson, courseId, options, grade);
  }

  /** What the site would say at the end of the lesson. */
  async processEolPage(
    lesson: AddonModLessonLessonWSData,
    _courseId: number,
    options: AddonModLessonFinishRetakeOptions = {},
    gradeInfo?: AddonModLessonGrade,
  ): Promise<AddonModLessonFinishRetakeResponse> {
    const { accessInfo, outOfTime, password, review, siteId } = options;
    if (!accessInfo) throw new CoreError(NO_ACCESS_INFO);

    const result: AddonModLessonFinishRetakeResponse = { data: {}, messages: [], warnings: [] };
    const { canmanage } = accessInfo;
    const { custom, minquestions = 0 } = lesson;
    addResultValueEolPage(result, 'offline', true);
    addResultValueEolPage(result, 'gradeinfo', gradeInfo);

    // Applies only to custom scoring, to users who don't manage the lesson, and when a grade is
    // known. With 3 questions answered and a minimum of 5, the summary gets the notice, but
    // neither progress, scores nor the gradelesson entry.
    const isTooLittle = custom && !canmanage && !!gradeInfo && gradeInfo.nquestions < minquestions;
    if (isTooLittle) {
      addMessage(result.messages, 'addon.mod_lesson.numberofpagesviewednotice', {
        nquestions: gradeInfo.nquestions,
        minquestions,
      });
    }

    // Those who manage the lesson get no progress and no scores of their own, only the hint that a
    // grade would be shown if the lesson has one.
    if (canmanage) {
      if (lesson.grade) addResultValueEolPage(result, 'displayofgrade', true, true);
    } else if (!isTooLittle) {
      const progress = await this.grading.calculateProgress(lesson.id, accessInfo, {
        cmId: lesson.coursemodule,
        password,
        review,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      addResultValueEolPage(result, 'progresscompleted', progress);
      // Attempts lead to scores. Without them, an untimed lesson says well done, and a timed one
      // says that time ran out if it did; a timed lesson ended in time without attempts gets
      // neither entry.
      if (gradeInfo?.attempts) addScores(result, lesson, gradeInfo);
      else if (!lesson.timelimit) addResultValueEolPage(result, 'welldone', true, true);
      else if (outOfTime) addResultValueEolPage(result, 'eolstudentoutoftimenoanswers', true, true);
    }

    if (lesson.modattempts && canmanage) addResultValueEolPage(result, 'modattemptsnoteacher', true, true);
    // Also set for those who manage the lesson, as the minimum doesn't hold for them.
    if (!isTooLittle) addResultValueEolPage(result, 'gradelesson', 1);
    return result;
  }
}

function addScores(
  result: AddonModLessonFinishRetakeResponse,
  lesson: AddonModLessonLessonWSData,
  gradeInfo: AddonModLessonGrade,
): void {
  const { earned: score, total, nmanual, manualpoints, nquestions, grade } = gradeInfo;
  const { minquestions = 0 } = lesson;
  // With custom scoring, the earned value is a sum of scores and not a number of correct answers,
  // so these counts would mean nothing there.
  if (!lesson.custom) {
    addResultValueEolPage(result, 'numberofpagesviewed', nquestions, true);
    if (nquestions < minquestions) addResultValueEolPage(result, 'youshouldview', minquestions, true);
    addResultValueEolPage(result, 'numberofcorrectanswers', score, true);
  }

  if (nmanual) {
    // The points of the essays are taken off the maximum until someone has graded them: a total of
    // 10 with 4 manual points gives a tempmaxgrade of 6.
    const value = { score, grade: total, tempmaxgrade: total - manualpoints, essayquestions: nmanual };
    addResultValueEolPage(result, 'displayscorewithessays', value, true);
  } else {
    addResultValueEolPage(result, 'displayscorewithoutessays', { score, grade: total }, true);
  }
  // The percentage is turned into points of the lesson's grade: 66.66667 percent of 80 becomes
  // 53.3. A lesson whose grade is 0 gets no such entry.
  if (lesson.grade) addResultValueEolPage(result, 'yourcurrentgradeisoutof', getGradeOutOf(lesson.grade, grade), true);
}

/** @param percentage How much of the best grade the user has. */
export const getGradeOutOf = (total: number, percentage: number): { grade: number; total: number } => ({
  grade: CoreTextUtils.roundToDecimals((percentage * total) / 100, 1),
  total,
});
