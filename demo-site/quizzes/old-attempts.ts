import type { Fields } from '../questions/question-type';
import type { DemoSite } from '../site';
import { now, processAnswers, startAttempt } from './attempts';
import { findQuiz } from './quizzes';

/** "Ten questions on beams" */
const BEAMS = 213;
const DAYS_AGO = 3 * 86400;
const TIME_TAKEN = 17 * 60;

/** The right answers, question by question. */
const RIGHT: Fields[] = [
  { answer: 'bottom' }, { answer: 'pulling' }, { answer: 'suspension' }, { answer: 'keystone' }, { answer: '2' }, { answer: 'voussoirs' },
  { answer: '12', unit: 'kN' }, { answer: '16' }, { answer: '10', unit: 'm' }, { answer: '1' },
];

/** How many questions people knew. Half a point is for a number with a wrong unit. */
const KNOWN: Record<string, number> = { student: 8.5, mei: 4, samuel: 7 };

/** What stands in the gradebook was earned in these attempts. */
export function addOldAttempts(site: DemoSite): void {
  const quiz = findQuiz(site, ({ id }) => id === BEAMS);
  for (const [username, known] of Object.entries(KNOWN)) {
    const attempt = startAttempt(site, quiz, site.user(username), false);
    const isHalf = known % 1 > 0;
    const fields = RIGHT.flatMap((answers, index) => {
      const isGiven = index < Math.ceil(known);
      const given = isHalf && index === 6 ? { ...answers, unit: 'kg' } : isGiven ? answers : { answer: '0' };
      return Object.entries(given).map(([name, value]) => [attempt.questions[index].prefix + name, value]);
    });
    processAnswers(attempt, Object.fromEntries(fields) as Fields, true, false);
    Object.assign(attempt, { started: now() - DAYS_AGO, finished: now() - DAYS_AGO + TIME_TAKEN });
  }
}
