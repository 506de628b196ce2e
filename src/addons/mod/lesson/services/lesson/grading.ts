/*
 * Works out the grade of a retake and the share of the lesson that was seen, from attempts and
 * views of both the site and the device. For a grade, the attempts are grouped by page, cut to the
 * number the lesson allows and then scored, either by the points of the answers or by counting
 * correct attempts. Progress follows the chain of pages from the first one and compares the pages
 * that count with those viewed. The messages on the ongoing score rest on the same grade.
 */
import { inject, Injectable } from '@angular/core';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { AddonModLessonPageSubtypes as Subtypes } from '../../constants';
import type {
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonGrade,
  AddonModLessonGradeOptions,
  AddonModLessonLessonWSData,
  AddonModLessonPageAnswer,
  AddonModLessonPageAttempt,
  AddonModLessonPasswordOptions,
  AddonModLessonQuestionAttempt,
} from '../../types';
import { AddonModLessonCombined, timeOf } from './combined';
import { createPagesIndex, getSubpagesOf, validPageAndView } from './jumps';
import { AddonModLessonReads } from './reads';

type Attempt = AddonModLessonQuestionAttempt | AddonModLessonPageAttempt;

/**
 * Shared by the calls, so it's copied before use; changing it in place would carry values over
 * into later grades.
 */
const NO_GRADE: AddonModLessonGrade = {
  nquestions: 0,
  attempts: 0,
  total: 0,
  earned: 0,
  grade: 0,
  nmanual: 0,
  manualpoints: 0,
};

/** Grades what the user has done, and tells how much of the lesson is done. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonGrading {
  private readonly reads = inject(AddonModLessonReads);
  private readonly combined = inject(AddonModLessonCombined);

  /** @param options The index of the pages is added to them, for the next call. */
  async lessonGrade(
    lesson: AddonModLessonLessonWSData,
    retake: number,
    options: AddonModLessonGradeOptions = {},
  ): Promise<AddonModLessonGrade> {
    const { password, readingStrategy, siteId, userId } = options;
    const cmId = lesson.coursemodule;
    const { online, offline } = await this.combined.getQuestionsAttempts(lesson.id, retake, {
      cmId,
      readingStrategy,
      siteId,
      userId,
    });
    // Without attempts, neither pages nor answers are fetched, and the options get no index.
    if (!online.length && !offline.length) return { ...NO_GRADE };

    options.pageIndex ??= createPagesIndex(
      await this.reads.getPages(lesson.id, {
        password,
        cmId,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      }),
    );
    const kept = keepCounted(lesson, [...online, ...offline]);
    // Only pages with attempts are asked for. No strategy is handed on, so the answers come from
    // the cache where possible.
    const answers = await this.combined.getPagesAnswers(lesson, [...kept.keys()], { password, cmId, siteId });
    const grade = { ...NO_GRADE, nquestions: kept.size };
    for (const [pageId, attempts] of kept) {
      const isEssay = options.pageIndex[pageId]?.qtype === Subtypes.ESSAY;
      grade.attempts += attempts.length;
      // Custom scoring takes the last kept attempt of a page, otherwise each correct one earns a
      // point. The list is never empty, as a page gets its entry with its first attempt and a
      // limit keeps at least one.
      if (lesson.custom) addScore(grade, attempts.at(-1)!, isEssay, answers);
      else grade.earned += attempts.filter(({ correct }) => correct).length;
      // Here an essay page is worth one manual point; with custom scoring, addScore has already
      // added the points of its answer.
      if (isEssay && !lesson.custom) grade.manualpoints++;
      if (isEssay) grade.nmanual++;
    }

    // Questions short of the minimum count as wrong ones: with a minimum of 5, 3 questions
    // answered in 4 attempts make a total of 4 + 2 = 6, so 3 correct attempts give 50 percent.
    const missing = Math.max(0, (lesson.minquestions ?? 0) - grade.nquestions);
    grade.total = lesson.custom ? getBestScore([...kept.keys()], answers) : grade.attempts + missing;
    // A total of 0 leaves the grade at 0 and avoids dividing by it.
    if (grade.total) grade.grade = CoreTextUtils.roundToDecimals((100 * grade.earned) / grade.total, 5);
    return grade;
  }

  async getOngoingScoreMessage(
    lesson: AddonModLessonLessonWSData,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
    options: AddonModLessonGradeOptions = {},
  ): Promise<string> {
    if (accessInfo.canmanage) return Translate.instant('addon.mod_lesson.teacherongoingwarning');

    // A review looks at the retake before: a count of 3 gives retake 2, and without review retake
    // 3.
    const retake = accessInfo.attemptscount - Number(!!options.review);
    const { earned, total, attempts } = await this.lessonGrade(lesson, retake, options);
    return lesson.custom
      ? Translate.instant('addon.mod_lesson.ongoingcustom', { $a: { score: earned, currenthigh: total } })
      : Translate.instant('addon.mod_lesson.ongoingnormal', { $a: { correct: earned, viewed: attempts } });
  }

  /** How many of the pages the user has seen, as a percentage. */
  async calculateProgress(
    lessonId: number,
    accessInfo: AddonModLessonGetAccessInformationWSResponse,
    options: AddonModLessonPasswordOptions & { review?: boolean } = {},
  ): Promise<number> {
    const { password, cmId, siteId, readingStrategy, review } = options;
    const retake = accessInfo.attemptscount - Number(!!review);
    const own = { cmId, siteId, readingStrategy };
    const [entries, contentPages, questionPages] = await Promise.all([
      this.reads.getPages(lessonId, { password, cmId, siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE }),
      this.combined.getContentPagesViewedIds(lessonId, retake, own),
      this.combined.getPagesIdsWithQuestionAttempts(lessonId, retake, own),
    ]);

    const pages = createPagesIndex(entries);
    // A new array on purpose, because validPageAndView changes it: if pages 11 and 12 of cluster
    // 10 were seen, [11, 12] becomes [0, 0, 10] and counts once.
    const viewed = [...contentPages, ...questionPages];
    const valid: Record<number, number> = {};
    let page = pages[accessInfo.firstpageid];
    // Ends where the chain leads to no page, or back to one that is already counted.
    while (page && !valid[page.id]) {
      // nobody sees a whole cluster, so it counts as one page
      const last =
        page.qtype === Subtypes.CLUSTER ? getSubpagesOf(pages, page.id, [Subtypes.END_OF_CLUSTER]).at(-1) : undefined;
      // Needed for clusters too, since it credits them with the pages seen inside. The page it
      // returns is then used only if the cluster has no pages; otherwise the walk goes on behind
      // the last of them.
      const next = validPageAndView(pages, page, valid, viewed);
      page = pages[last ? last.nextpageid : next];
    }
    const count = Object.keys(valid).length;
    // Ids that were replaced by 0 or don't count drop out here: 3 of 4 pages seen give 75. If no
    // page counts, the progress is 100.
    return count ? Math.round((100 * viewed.filter((id) => valid[id]).length) / count) : 100;
  }
}

/**
 * The attempts that count for the grade, by page: only the first ones if the lesson limits the attempts at a question.
 */
function keepCounted({ maxattempts = 0 }: AddonModLessonLessonWSData, attempts: Attempt[]): Map<number, Attempt[]> {
  const byPage = new Map<number, Attempt[]>();
  for (const attempt of attempts) byPage.set(attempt.pageid, [...(byPage.get(attempt.pageid) ?? []), attempt]);
  // A limit of 0 or less means no limit, and the attempts stay in the order they came in, the
  // site's before the device's.
  if (maxattempts <= 0) return byPage;
  // Sorting comes before the cut, so that the earliest attempts are kept whichever source they're
  // from: times 30, 10 and 20 with a limit of 2 leave 10 and 20.
  return new Map(
    [...byPage].map(([pageId, list]) => [
      pageId,
      list.sort((first, second) => timeOf(first) - timeOf(second)).slice(0, maxattempts),
    ]),
  );
}

function addScore(
  grade: AddonModLessonGrade,
  { answerid, useranswer }: Attempt,
  isEssay: boolean,
  answers: Record<number, AddonModLessonPageAnswer>,
): void {
  // An attempt without an answer id, or with one that isn't in the index, scores 0.
  const score = answerid ? Number(answers[answerid]?.score ?? 0) : 0;
  if (!isEssay) {
    grade.earned += score;
    return;
  }
  // An essay carries its own score inside the user's answer, which may be JSON text or already an
  // object. If there's no score in it, nothing is earned, while the answer's score still goes to
  // the manual points.
  const given = typeof useranswer === 'string' ? CoreTextUtils.parseJSON<unknown>(useranswer, undefined) : useranswer;
  grade.earned += Number((given as { score?: number } | null | undefined)?.score ?? 0);
  grade.manualpoints += score;
}

/** What one can get at most for some pages. */
function getBestScore(pageIds: number[], answers: Record<number, AddonModLessonPageAnswer>): number {
  const byPage = CoreUtils.arrayToObjectMultiple(Object.values(answers), 'pageid');
  // Adds up the best answer of each page: scores of 1 and 3 on one page and 0 and 2 on another
  // make 5. The fallback entry gives a page without answers 0, where Math.max of nothing would
  // give -Infinity.
  return pageIds.reduce(
    (sum, id) => sum + Math.max(...(byPage[id] ?? [{ id: 0 }]).map(({ score }) => Number(score ?? 0))),
    0,
  );
}
