import type { Fields } from '../questions/question-type';
import type { DemoSite } from '../site';
import { now, processAnswers, startAttempt } from './attempts';
import { findQuiz } from './quizzes';

/** Course module id of the quiz "Ten questions on beams". */
const BEAMS = 213;
const DAYS_AGO = 3 * 86400;
const TIME_TAKEN = 17 * 60;

/** The correct answers in the order of the questions. */
const RIGHT: Fields[] = [
  { answer: 'bottom' },
  { answer: 'pulling' },
  { answer: 'suspension' },
  { answer: 'keystone' },
  { answer: '2' },
  { answer: 'voussoirs' },
  { answer: '12', unit: 'kN' },
  { answer: '16' },
  { answer: '10', unit: 'm' },
  { answer: '1' },
];

/** How many answers of each user are correct. A number with a wrong unit counts as a half. */
const KNOWN: Record<string, number> = { student: 8.5, mei: 4, samuel: 7 };

/** Adds the attempts that belong to the grades that exist from the start. */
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
