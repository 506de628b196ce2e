import { escape } from '../escape';
import { ANYTHING_ELSE, Jumps, type SiteLessonAnswer, type SiteLessonPage, Types } from './pages';
import type { SiteLesson } from './lessons';

export type Fields = Record<string, string>;

/** The result of checking an answer. */
export interface Verdict {
  isGiven: boolean;
  isCorrect: boolean;
  /** Whether a teacher has to grade the answer. */
  isEssay: boolean;
  /** The answer of the lesson that was chosen or matches. It decides about the points and the next page. */
  answer?: SiteLessonAnswer;
  /** For each part of the user's answer, the part itself and the response of the lesson, as HTML. */
  told: { given: string; response: string }[];
  /** The user's answer in the form in which it is stored. */
  useranswer: string;
}

const NOT_GIVEN: Verdict = { isGiven: false, isCorrect: false, isEssay: false, told: [], useranswer: '' };

/** The values of all fields such as "name[12]", by the number in brackets. */
const indexed = (fields: Fields, name: string): Map<number, string> =>
  new Map(
    Object.entries(fields).flatMap(([field, value]) =>
      field.startsWith(`${name}[`) ? [[parseInt(field.slice(name.length + 1), 10), value]] : [],
    ),
  );

/** Whether an answer is correct: either it gives points, or it leads to a later page. */
function isRight({ custom, pages }: SiteLesson, page: SiteLessonPage, { score, jumpto }: SiteLessonAnswer): boolean {
  if (custom) return score > 0;
  if (jumpto <= 0) return jumpto !== Jumps.same && jumpto !== Jumps.randomBranch;
  return pages.findIndex(({ id }) => id === jumpto) > pages.indexOf(page);
}

export function judge(lesson: SiteLesson, page: SiteLessonPage, fields: Fields): Verdict {
  const { answers, qtype } = page;
  const right = (answer?: SiteLessonAnswer): boolean => !!answer && isRight(lesson, page, answer);
  const single = (given: string, answer: SiteLessonAnswer | undefined, useranswer: string): Verdict => ({
    isGiven: true,
    isCorrect: right(answer),
    isEssay: false,
    answer,
    useranswer,
    told: [{ given, response: answer?.response ?? '' }],
  });

  if (qtype === Types.essay) {
    const text = fields['answer[text]'];
    if (!text) return NOT_GIVEN;
    return {
      isGiven: true,
      isCorrect: false,
      isEssay: true,
      answer: answers[0],
      told: [{ given: text, response: '' }],
      useranswer: JSON.stringify({ sent: 0, graded: 0, score: 0, answer: text, response: '' }),
    };
  }
  if (qtype === Types.matching) return judgePairs(page, indexed(fields, 'response'));
  if (qtype === Types.choice && page.several) {
    const ticked = indexed(fields, 'answer');
    const chosen = answers.filter(({ id }) => ticked.has(id));
    if (!chosen.length) return NOT_GIVEN;
    const isCorrect = answers.every((answer) => right(answer) === chosen.includes(answer));
    return {
      isGiven: true,
      isCorrect,
      isEssay: false,
      answer: answers.find((answer) => right(answer) === isCorrect),
      told: chosen.map(({ answer, response }) => ({ given: answer, response })),
      useranswer: chosen.map(({ id }) => id).join(','),
    };
  }
  if (qtype === Types.choice || qtype === Types.trueFalse) {
    const chosen = answers.find(({ id }) => id === Number(fields['answerid']));
    return chosen ? single(chosen.answer, chosen, String(chosen.id)) : NOT_GIVEN;
  }

  const given = (fields['answer'] ?? '').trim();
  const number = (text: string): number => Number(text.replace(',', '.'));
  if (!given) return NOT_GIVEN;
  const isSame = ({ answer }: SiteLessonAnswer): boolean =>
    qtype === Types.number ? number(answer) === number(given) : answer.toLowerCase() === given.toLowerCase();
  return single(escape(given), answers.find(isSame) ?? answers.find(({ answer }) => answer === ANYTHING_ELSE), given);
}

function judgePairs({ answers: [right, wrong, ...pairs] }: SiteLessonPage, chosen: Map<number, string>): Verdict {
  if (pairs.some(({ id }) => !chosen.get(id))) return NOT_GIVEN;
  const isCorrect = pairs.every(({ id, response }) => chosen.get(id) === response);
  const answer = isCorrect ? right : wrong;
  return {
    isGiven: true,
    isCorrect,
    isEssay: false,
    answer,
    useranswer: pairs.map(({ id }) => chosen.get(id)).join(','),
    told: [
      {
        given: pairs.map(({ id, answer: item }) => `${item} = ${escape(chosen.get(id))}`).join('<br>'),
        response: answer.answer,
      },
    ],
  };
}
