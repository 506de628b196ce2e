/*
 * Works out the grade of a retake and how much of the lesson was seen. `gradeRetake` keeps only
 * pages with counted attempts and adds up points by one of two schemes, depending on the lesson's
 * `custom` setting. `progressOf` looks at views and attempts instead, and ignores whether answers
 * were right.
 */
import type { SiteLesson } from './lessons';
import { isQuestion, type SiteLessonPage, Types } from './pages';
import type { SiteLessonAttempt, SiteRetake } from './retakes';

export interface SiteLessonGrade {
  questions: number;
  attempts: number;
  total: number;
  earned: number;
  /** Grade in per cent. */
  grade: number;
  essays: number;
  essayPoints: number;
}

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0);

/** The attempts that count. If a question was answered more often than allowed, only the first ones do. */
function countedAt(
  { maxattempts }: SiteLesson,
  page: SiteLessonPage,
  attempts: SiteLessonAttempt[],
): SiteLessonAttempt[] {
  const made = attempts.filter(({ pageid }) => pageid === page.id);
  return maxattempts ? made.slice(0, maxattempts) : made;
}

export function gradeRetake({ lesson, attempts }: Pick<SiteRetake, 'lesson' | 'attempts'>): SiteLessonGrade {
  const answered = lesson.pages
    .map((page) => ({ page, made: countedAt(lesson, page, attempts) }))
    .filter(({ made }) => made.length);
  const essays = answered.filter(({ page }) => page.qtype === Types.essay);
  const count = sum(answered.map(({ made }) => made.length));
  const pointsOf = (page: SiteLessonPage, made: SiteLessonAttempt[]): number => {
    if (!lesson.custom) return made.filter(({ correct }) => correct).length;
    // The last counted attempt decides. There is one, because pages without attempts were filtered
    // out above.
    return page.qtype === Types.essay ? 0 : (page.answers.find(({ id }) => id === made.at(-1)!.answerid)?.score ?? 0);
  };
  // With custom scoring, only answered pages add their best score. Otherwise each counted attempt
  // is worth one point, and so is each question missing to the minimum: 3 attempts at 2 questions
  // with a minimum of 5 give 3 + 3 = 6.
  const total = lesson.custom
    ? sum(answered.map(({ page }) => Math.max(...page.answers.map(({ score }) => score))))
    : count + Math.max(0, lesson.minquestions - answered.length);
  const earned = sum(answered.map(({ page, made }) => pointsOf(page, made)));
  // The grade keeps five decimals, so 2 of 3 gives 66.66667, and a total of zero gives 0 instead
  // of a division by zero.
  return {
    questions: answered.length,
    attempts: count,
    total,
    earned,
    grade: total ? Math.round((1e7 * earned) / total) / 1e5 : 0,
    essays: essays.length,
    essayPoints: lesson.custom ? sum(essays.map(({ page }) => page.answers[0].score)) : essays.length,
  };
}

/** How many per cent of the pages a user has seen. A cluster counts as one page, as nobody sees all of its pages. */
export function progressOf({ lesson: { pages }, views, attempts }: SiteRetake): number {
  const seen = new Set([...views, ...attempts].map(({ pageid }) => pageid));
  const stops: boolean[] = [];
  let cluster: number | undefined;
  for (const page of pages) {
    // Remembers the place of the cluster's single entry, which any seen page before its end turns
    // to true.
    if (page.qtype === Types.cluster) cluster = stops.push(false) - 1;
    else if (page.qtype === Types.endOfCluster) cluster = undefined;
    else if (cluster !== undefined) stops[cluster] ||= seen.has(page.id);
    else if (isQuestion(page) || page.qtype === Types.content) stops.push(seen.has(page.id));
  }
  // A lesson with nothing to count is complete.
  return stops.length ? Math.round((100 * stops.filter((isSeen) => isSeen).length) / stops.length) : 100;
}
