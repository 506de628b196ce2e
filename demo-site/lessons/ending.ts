/*
 * Puts together the summary after a lesson as a list of named values with messages. `describeEnd`
 * grades the retake first, and the result decides between scores, a note for a user who answered
 * nothing, and a bare message when too few questions were answered. Teachers get a fixed list that
 * depends only on the settings of the lesson.
 */
import { toHtml } from '../escape';
import type { CallContext } from '../function';
import { type SiteLessonGrade, gradeRetake, progressOf } from './grades';
import type { SiteLesson } from './lessons';
import type { SiteRetake } from './retakes';

interface EndItem {
  name: string;
  value: string;
  message: string;
}

/** One value of the summary at the end. All values are sent as text, and objects as JSON. */
const item = (name: string, value: unknown, message = ''): EndItem => ({
  name,
  value: typeof value === 'string' ? value : JSON.stringify(value),
  message,
});

/** What users see at the end of a lesson. */
export function describeEnd(
  retake: SiteRetake,
  outOfTime: boolean,
  isReview: boolean,
  { site }: CallContext,
): { data: EndItem[]; messages: { message: string }[] } {
  const { lesson } = retake;
  const { custom, minquestions, timelimit, modattempts, activitylink, cmid, pages } = lesson;
  const grade = gradeRetake(retake);
  const link = activitylink ? site.module(activitylink).module : undefined;
  const onwards = link
    ? [
        item(
          'activitylink',
          `<a href="${site.url}/mod/${link.modname}/view.php?id=${link.id}" class="btn">Go to ${toHtml(link.name)}</a>`,
        ),
      ]
    : [];
  // Counts different questions, not attempts: with a minimum of 3, answering one question three
  // times is not enough. Scores, progress and the review link are then left out.
  if (custom && grade.questions < minquestions) {
    return {
      data: onwards,
      messages: [{ message: `You have answered ${grade.questions} questions. You should answer ${minquestions}.` }],
    };
  }

  const noScore = timelimit ? [] : [item('welldone', '1', 'Well done!')];
  // Used only if nothing was answered. Without a time limit the user is praised, after the time is
  // over the message says so, and within a running limit nothing is added.
  const late =
    timelimit && outOfTime
      ? [item('eolstudentoutoftimenoanswers', '1', 'Your time is over, and nothing was answered.')]
      : noScore;
  // The review link opens the first page, so a lesson that allows reviews needs at least one.
  return {
    data: [
      item('progresscompleted', progressOf(retake)),
      ...(grade.attempts ? describeScores(lesson, grade) : late),
      ...(modattempts && !isReview
        ? [item('reviewlesson', `${site.url}/mod/lesson/view.php?id=${cmid}&pageid=${pages[0].id}`)]
        : []),
      ...onwards,
      item('gradelesson', '1'),
    ],
    messages: [],
  };
}

function describeScores(
  { custom, minquestions, grade: best }: SiteLesson,
  { questions, earned, total, essays, essayPoints, grade }: SiteLessonGrade,
): EndItem[] {
  // Here `grade` is the number of points that can be reached, not a percentage.
  const score = { score: earned, grade: total };
  // Turns per cent into the lesson's own scale, rounded to one decimal: 66.66667 per cent of 5
  // gives 33.3, rounded to 33, and so 3.3.
  const graded = { grade: Math.round((grade * best) / 10) / 10, total: best };
  // Points of essays are taken off the maximum until a teacher grades them: 5 earned of 10, with 4
  // for an essay, reads "5 of 6 points so far".
  return [
    ...(custom
      ? []
      : [
          item('numberofpagesviewed', questions, `Questions answered: ${questions}`),
          ...(questions < minquestions
            ? [item('youshouldview', minquestions, `You should answer at least ${minquestions}`)]
            : []),
          item('numberofcorrectanswers', earned, `Correct answers: ${earned}`),
        ]),
    essays
      ? item(
          'displayscorewithessays',
          { ...score, tempmaxgrade: total - essayPoints, essayquestions: essays },
          `You have ${earned} of ${total - essayPoints} points so far.<br>Your teacher will grade ${essays} essay${essays > 1 ? 's' : ''}, and add to that.`,
        )
      : item('displayscorewithoutessays', score, `Your score is ${earned} of ${total}.`),
    ...(best
      ? [item('yourcurrentgradeisoutof', graded, `Your current grade is ${graded.grade} out of ${graded.total}`)]
      : []),
  ];
}

/** What teachers see, whose attempts don't count. */
export function describeTeachersEnd({ grade, modattempts }: SiteLesson): EndItem[] {
  return [
    ...(grade ? [item('displayofgrade', '1', 'Students see their grade here.')] : []),
    ...(modattempts ? [item('modattemptsnoteacher', '1', 'Only students can go through their answers again.')] : []),
    item('gradelesson', '1'),
  ];
}
