/*
 * Turns lessons and retakes into the records and HTML that the app shows: a single page, the
 * answers of one user, and statistics about all users. For a user's answers, each question or
 * content page is matched with the last attempt of that user and with the attempts of everybody,
 * and drawAnswers makes rows of HTML and percentages from them. Grades come from gradeRetake both
 * here and in the overview, so the two agree. The functions only read the retakes that they are
 * given, and the caller decides which ones count as everybody.
 */
import { toHtml } from '../escape';
import type { SiteLesson } from './lessons';
import { gradeRetake } from './grades';
import { isQuestion, type SiteLessonPage, Types } from './pages';
import type { SiteLessonAttempt, SiteRetake } from './retakes';

const TYPE_NAMES: Record<number, string> = {
  [Types.text]: 'Short answer',
  [Types.trueFalse]: 'True/false',
  [Types.choice]: 'Multiple choice',
  [Types.matching]: 'Matching',
  [Types.number]: 'Numerical',
  [Types.essay]: 'Essay',
  [Types.content]: 'Content',
  [Types.endOfBranch]: 'End of branch',
  [Types.cluster]: 'Cluster',
  [Types.endOfCluster]: 'End of cluster',
};

/** A page in the form that the app gets. */
export function describePage({ pages, id: lessonid }: SiteLesson, page: SiteLessonPage) {
  // The page is found by identity, so it must be the object from the lesson itself. A copy would
  // give -1, and the first page would be reported as the next one.
  const index = pages.indexOf(page);
  const isContent = page.qtype === Types.content;
  return {
    id: page.id,
    lessonid,
    prevpageid: pages[index - 1]?.id ?? 0,
    nextpageid: pages[index + 1]?.id ?? 0,
    qtype: page.qtype,
    qoption: page.several,
    layout: true,
    display: isContent,
    displayinmenublock: isContent,
    timecreated: 0,
    timemodified: 0,
    title: toHtml(page.title),
    contents: page.contents,
    contentsformat: 1,
    type: isQuestion(page) ? 0 : 1,
    typeid: page.qtype,
    typestring: TYPE_NAMES[page.qtype],
  };
}

/** Describes what a user has answered on each page, together with the answers of all users. */
export function describeRetake(retake: SiteRetake, all: SiteRetake[]) {
  const { lesson, attempts, views, started, finished } = retake;
  const { earned, total, grade } = gradeRetake(retake);
  // Attempts are pooled over all retakes, so someone who has answered a page twice counts twice in
  // the percentages.
  const everybody = all.flatMap((other) => other.attempts);
  // While a retake is running, finished is 0, and spreading that adds nothing, so gradeinfo is
  // left out.
  return {
    answerpages: lesson.pages
      .filter((page) => isQuestion(page) || page.qtype === Types.content)
      .map((page) => {
        // A page can be answered more than once in a retake; the last attempt is the one that is
        // shown.
        const attempt = attempts.findLast(({ pageid }) => pageid === page.id);
        // Content pages are recorded as views and not as attempts, so both have to be checked
        // before a page is greyed out.
        const isSeen = !!attempt || views.some(({ pageid }) => pageid === page.id);
        const answers = drawAnswers(
          page,
          attempt,
          everybody.filter(({ pageid }) => pageid === page.id),
        );
        // An attempt without a matching answer has the answerid 0, which no page uses, so the
        // response ends up empty.
        const response = attempt && page.answers.find(({ id }) => id === attempt.answerid)?.response;
        // The key answers is missing for a question without an attempt, because spreading
        // undefined adds nothing. Content pages have it in any case.
        return {
          page: describePage(lesson, page),
          title: toHtml(page.title),
          contents: page.contents,
          qtype: TYPE_NAMES[page.qtype],
          grayout: isSeen ? 0 : 1,
          answerdata: {
            score: attempt && page.qtype !== Types.essay ? `Points earned: ${attempt.correct ? 1 : 0}` : '',
            response: response ?? '',
            responseformat: 1,
            ...((isQuestion(page) ? attempt : true) && { answers }),
          },
        };
      }),
    userstats: {
      grade,
      completed: finished,
      timetotake: finished - started,
      ...(finished && {
        gradeinfo: { nquestions: 0, attempts: attempts.length, total, earned, grade, nmanual: 0, manualpoints: 0 },
      }),
    },
    warnings: [],
  };
}

/** HTML with all answers of a page and the share of users who have chosen them. */
function drawAnswers(
  page: SiteLessonPage,
  attempt: SiteLessonAttempt | undefined,
  everybody: SiteLessonAttempt[],
): [string, string][] {
  const { qtype, answers } = page;
  const given = attempt?.useranswer ?? '';
  // Two of three attempts give 67%. Without attempts the share is 0, as the division would give
  // NaN.
  const shareOf = (isMeant: (other: SiteLessonAttempt) => boolean): string => {
    const share = everybody.length ? Math.round((100 * everybody.filter(isMeant).length) / everybody.length) : 0;
    return `${share}% answered this`;
  };
  if (qtype === Types.content)
    return answers.map(({ answer }) => [
      `<input type="button" class="btn" name="${page.id}" value="${answer}" disabled>`,
      '',
    ]);
  // The stored answer of an essay is JSON, from which only the text is shown. An empty string
  // cannot be parsed, so it has to be caught first.
  if (qtype === Types.essay) return given ? [[(JSON.parse(given) as { answer: string }).answer, '']] : [];
  if (qtype === Types.matching) {
    // The first two answers hold the responses for right and wrong solutions, so the pairs start
    // at the third.
    return answers.slice(2).map(({ id, answer, response }, index) => {
      // The stored answer lists the chosen matches in the order of the pairs, separated by commas:
      // with "a,b", the second pair shows "b". A match that contains a comma would shift the ones
      // after it.
      const chosen = given.split(',')[index] ?? '';
      const isSame = ({ useranswer }: SiteLessonAttempt): boolean => useranswer.split(',')[index] === response;
      return [
        `<label for="select-${id}">${answer}</label> <select id="select-${id}" disabled><option selected>${chosen}</option></select>`,
        shareOf(isSame),
      ];
    });
  }
  if (qtype === Types.choice || qtype === Types.trueFalse) {
    return answers.map(({ id, answer, jumpto }) => {
      // The stored ids are split and compared whole, so that 12 is not found within 9120012.
      const isChosen = ({ useranswer }: SiteLessonAttempt): boolean => useranswer.split(',').includes(String(id));
      const isTicked = !!attempt && isChosen(attempt);
      // A jump of 0 stays on the same page. An answer that leads anywhere else is highlighted, and
      // gets the badge if the user has ticked it.
      const text = jumpto ? `<div class="highlight">${answer}</div>` : answer;
      const badge = isTicked && jumpto ? ' <span class="badge badge-success">Correct answer</span>' : '';
      return [
        `<input type="checkbox" name="answer[${id}]" disabled${isTicked ? ' checked' : ''}> ${text}${badge}`,
        shareOf(isChosen),
      ];
    });
  }
  // The remaining types have a text field. Answers are compared exactly, so a different spelling
  // or case counts as another answer.
  return [[`<input type="text" readonly value="${given}">`, shareOf(({ useranswer }) => useranswer === given)]];
}

/** Statistics of all users in the list. `undefined` if nobody has finished the lesson. */
export function describeOverview(retakes: SiteRetake[], nameOf: (retake: SiteRetake) => string) {
  // Only an empty list gives undefined. If all retakes are still running, the result has 0
  // attempts, and its scores and times are null.
  if (!retakes.length) return undefined;
  const done = retakes.filter(({ finished }) => finished);
  const grades = done.map((retake) => gradeRetake(retake).grade);
  const times = done.map(({ started, finished }) => finished - started);
  const sum = (numbers: number[]): number => numbers.reduce((all, number) => all + number, 0);
  // Guards the empty list, for which Math.max would give -Infinity and an average NaN.
  const of = (numbers: number[], choose: (numbers: number[]) => number): number | null =>
    numbers.length ? choose(numbers) : null;
  // The map keeps one entry for each user id, in the order in which the users first appear.
  const students = [...new Map(retakes.map((retake) => [retake.user.id, nameOf(retake)]))].map(([id, fullname]) => {
    const own = retakes.filter(({ user }) => user.id === id);
    const attempts = own.map((retake) => ({
      try: retake.number,
      grade: retake.finished ? gradeRetake(retake).grade : null,
      timestart: retake.started,
      timeend: retake.finished,
      end: retake.finished,
    }));
    // A running retake has no grade and counts as 0 here: grades of 70 and null give 70.
    return { id, fullname, bestgrade: Math.max(0, ...attempts.map(({ grade }) => grade ?? 0)), attempts };
  });
  // The first retake speaks for the whole list, so all of them must belong to the same lesson.
  return {
    lessonscored: retakes[0].lesson.grade > 0,
    numofattempts: done.length,
    avescore: of(grades, (all) => sum(all) / all.length),
    highscore: of(grades, (all) => Math.max(...all)),
    lowscore: of(grades, (all) => Math.min(...all)),
    avetime: of(times, sum),
    hightime: of(times, (all) => Math.max(...all)),
    lowtime: of(times, (all) => Math.min(...all)),
    students,
  };
}
