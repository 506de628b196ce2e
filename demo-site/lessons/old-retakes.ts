/*
 * Fills the site with finished runs through three lessons, which retakesOf triggers the first time
 * that it is called. For each listed user it launches a retake, walks through the pages of the
 * lesson in order, lets judge rate a made-up answer to each question, and then stamps the retake
 * as finished. Nothing is random: times and mistakes follow from the position of the user, the
 * page and the retake, and from the clock of the site. Since launchRetake itself calls retakesOf,
 * that function sets its flag before it comes here, which prevents endless recursion.
 */
import { CLASS } from '../data/users';
import type { DemoSite } from '../site';
import { judge } from './judge';
import { findLesson } from './lessons';
import { isQuestion, type SiteLessonPage, Types } from './pages';
import { launchRetake, secondsOf } from './retakes';

const DAY = 86400;

/** Users who have finished a lesson, by course module id. */
const TAKEN: Record<number, readonly string[]> = {
  231: ['mei', 'samuel', 'student'],
  9120: CLASS.slice(3, 16),
  9121: CLASS.slice(3, 9),
};

/**
 * The retakes that exist from the start. The later users are in the list of their class, the more mistakes they have
 * made.
 */
export function addOldRetakes(site: DemoSite): void {
  for (const [cmid, usernames] of Object.entries(TAKEN)) {
    const lesson = findLesson(site, ({ id }) => id === Number(cmid));
    usernames.forEach((username, person) => {
      // The first user in a list started one day ago, the second two days ago, and so on.
      const started = secondsOf(site) - (person + 1) * DAY;
      // The users at positions 1, 5, 9 and so on get a second retake, two hours after their first.
      const retakes = person % 4 === 1 ? 2 : 1;
      for (let number = 0; number < retakes; number++) {
        const retake = launchRetake(site, lesson, site.user(username));
        lesson.pages.forEach((page, index) => {
          const timeseen = started + number * 7200 + index * 40;
          if (page.qtype === Types.content) retake.views.push({ pageid: page.id, timeseen });
          if (!isQuestion(page)) return;
          // Person 2 at page 1 of the first retake gives (6 + 1 + 0) % 7 = 0, so the answer is
          // right; person 1 at page 2 gives 5, so it is wrong.
          const {
            answer,
            isCorrect: correct,
            useranswer,
          } = judge(lesson, page, answersTo(page, (person * 3 + index + number) % 7 < 5));
          retake.attempts.push({ pageid: page.id, answerid: answer?.id ?? 0, correct, useranswer, timeseen });
        });
        // This has to come before the next pass, because launchRetake returns the unfinished
        // retake of a user if there is one, and a second retake would be merged into the first.
        Object.assign(retake, {
          started: started + number * 7200,
          finished: started + number * 7200 + lesson.pages.length * 40 + person * 17,
        });
      }
    });
  }
}

function answersTo({ qtype, several, answers }: SiteLessonPage, isRight: boolean): Record<string, string> {
  // Falls back to the first answer if the page has none of the wanted kind.
  const answer = answers.find(({ score }) => score > 0 === isRight) ?? answers[0];
  if (qtype === Types.essay) return { 'answer[text]': '<p>Because its sides would have to change their length.</p>' };
  // The pairs start at the third answer.
  if (qtype === Types.matching)
    return Object.fromEntries(
      answers.slice(2).map(({ id, response }) => [`response[${id}]`, isRight ? response : 'pulls']),
    );
  if (several)
    return Object.fromEntries(
      (isRight ? answers.filter(({ score }) => score > 0) : [answer]).map(({ id }) => [`answer[${id}]`, '1']),
    );
  // An answer text that starts with "@", such as ANYTHING_ELSE, is a marker and nothing that a
  // user would type, so a word stands in for it.
  return { answerid: String(answer.id), answer: answer.answer.startsWith('@') ? 'rope' : answer.answer };
}
