import { CoreTextFormat, CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import {
  ADDON_MOD_LESSON_MULTIANSWER_DELIMITER,
  ADDON_MOD_LESSON_OTHER_ANSWERS,
  ADDON_MOD_LESSON_PLAIN_TEXT,
  AddonModLessonPageSubtypes as Subtypes,
} from '../../constants';
import type {
  AddonModLessonAnswerCheck,
  AddonModLessonFormData,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPageAnswer,
  AddonModLessonPageIndex,
  AddonModLessonPossibleJumps,
} from '../../types';
import { isAnswerCorrect, resolveJump } from './jumps';

const CHOICE = /^answer\[(\d+)\]$/;
const MATCH = /^response\[(\d+)\]$/;

const NOTHING: AddonModLessonAnswerCheck = {
  inmediatejump: false,
  newpageid: 0,
  answerid: 0,
  userresponse: null,
  noanswer: false,
  correctanswer: false,
  isessayquestion: false,
  response: '',
  studentanswer: '',
};

interface Question {
  /** Those that can be given. */
  answers: AddonModLessonPageAnswer[];
  data: AddonModLessonFormData;
  isCorrect(answer: AddonModLessonPageAnswer): boolean;
}

type Checked = Partial<AddonModLessonAnswerCheck>;

/** The answers that a question with choices offers; sites keep empty ones. */
export function getUsedAnswersMultichoice({
  answers,
}: AddonModLessonGetPageDataWSResponse): AddonModLessonPageAnswer[] {
  return answers.filter(({ answer }) => !!answer);
}

/** The ids of the choices that the user has ticked. */
export function getUserResponseMultichoice(data: AddonModLessonFormData): number[] | undefined {
  const { answer } = data;
  if (answer) return Array.isArray(answer) ? answer.map((id) => parseInt(String(id), 10)) : undefined;
  return Object.keys(data)
    .flatMap((name) => CHOICE.exec(name)?.[1] ?? [])
    .map(Number);
}

/** What the user has chosen for each item, by the id of its answer. */
export function getUserResponseMatching(data: AddonModLessonFormData): Record<string, string> {
  if (data['response']) return data['response'] as Record<string, string>;
  return Object.fromEntries(
    Object.entries(data).flatMap(([name, value]) => {
      const id = MATCH.exec(name)?.[1];
      return id ? [[id, String(value ?? '')]] : [];
    }),
  );
}

/** Judges what was done at a page, as the site will do it again. */
export function checkAnswer(
  lesson: AddonModLessonLessonWSData,
  pageData: AddonModLessonGetPageDataWSResponse,
  data: AddonModLessonFormData,
  jumps: AddonModLessonPossibleJumps,
  pages: AddonModLessonPageIndex,
): AddonModLessonAnswerCheck {
  const page = pageData.page!;
  const check = CHECKS[page.qtype];
  if (!check) {
    const jump = Number(data['jumpto'] ?? 0);
    const pressed = pageData.answers.find(({ jumpto = 0 }) => jumpto === jump);
    return {
      ...NOTHING,
      inmediatejump: true,
      newpageid: resolveJump(page.id, jump, jumps, pages),
      answerid: pressed?.id ?? 0,
    };
  }

  const question: Question = {
    answers: page.qtype === Subtypes.MULTICHOICE ? getUsedAnswersMultichoice(pageData) : pageData.answers,
    data,
    isCorrect: (answer) => isAnswerCorrect(lesson, page.id, answer, pages),
  };
  return {
    ...NOTHING,
    ...(page.qtype === Subtypes.MULTICHOICE && page.qoption ? checkSeveralChoices(question) : check(question)),
  };
}

const CHECKS: Record<number, ((question: Question) => Checked) | undefined> = {
  [Subtypes.TRUE_FALSE]: checkChoice,
  [Subtypes.MULTICHOICE]: checkChoice,
  [Subtypes.SHORT_ANSWER]: (question) => checkText(question, (text) => text.toLowerCase()),
  [Subtypes.NUMERICAL]: (question) =>
    checkText(question, (text) =>
      String(CoreUtils.unformatFloat(text, true) === false ? text : CoreUtils.unformatFloat(text)),
    ),
  [Subtypes.MATCHING]: checkMatching,
  [Subtypes.ESSAY]: checkEssay,
};

/** What follows from an answer that the user has given. */
const outcomeOf = ({ id, jumpto = 0, response = '' }: AddonModLessonPageAnswer): Checked => ({
  answerid: id,
  newpageid: jumpto,
  response: response.trim(),
});

function checkChoice({ answers, data, isCorrect }: Question): Checked {
  const chosen = answers.find(({ id }) => id === Number(data['answerid']));
  if (!chosen) return { noanswer: true };
  return {
    ...outcomeOf(chosen),
    correctanswer: isCorrect(chosen),
    userresponse: chosen.id,
    studentanswer: chosen.answer ?? '',
  };
}

/** An answer is right if all right choices are ticked, and no others. */
function checkSeveralChoices({ answers, data, isCorrect }: Question): Checked {
  const ids = getUserResponseMultichoice(data) ?? [];
  const chosen = answers.filter(({ id }) => ids.includes(id));
  if (!chosen.length) return { noanswer: true };

  const correctanswer = answers.every((answer) => isCorrect(answer) === chosen.includes(answer));
  const decisive = answers.find((answer) => isCorrect(answer) === correctanswer);
  const responses = chosen.map(({ response = '' }) => response.trim());
  return {
    ...(decisive && outcomeOf(decisive)),
    correctanswer,
    userresponse: chosen.map(({ id }) => id),
    studentanswer: chosen.map(({ answer }) => answer).join(ADDON_MOD_LESSON_MULTIANSWER_DELIMITER),
    response: responses.some((text) => text) ? responses.join(ADDON_MOD_LESSON_MULTIANSWER_DELIMITER) : '',
  };
}

/** @param normalize Makes texts equal that mean the same. */
function checkText({ answers, data, isCorrect }: Question, normalize: (text: string) => string): Checked {
  const given = String(data['answer'] ?? '').trim();
  if (!given) return { noanswer: true };

  const isGiven = ({ answer = '' }: AddonModLessonPageAnswer): boolean =>
    normalize(CoreTextUtils.decodeHTML(answer).trim()) === normalize(given);
  const matched = answers.find(isGiven) ?? answers.find(({ answer }) => answer === ADDON_MOD_LESSON_OTHER_ANSWERS);
  return {
    ...(matched && outcomeOf(matched)),
    correctanswer: !!matched && isCorrect(matched),
    userresponse: given,
    studentanswer: given,
    studentanswerformat: ADDON_MOD_LESSON_PLAIN_TEXT,
  };
}

/**
 * Two answers of such a question are no pairs, but say what follows: the first one if all pairs are right, the second
 * one if not.
 */
function checkMatching({ answers, data }: Question): Checked {
  const chosen = getUserResponseMatching(data);
  const pairs = answers.filter(({ id }) => id in chosen);
  if (!pairs.length || pairs.some(({ id }) => !chosen[id])) return { noanswer: true };

  const isRight = ({ id, response = '' }: AddonModLessonPageAnswer): boolean => sameText(chosen[id], response);
  const correctanswer = pairs.every(isRight);
  const others = answers.filter((answer) => !pairs.includes(answer));
  const decisive = others.length
    ? others[correctanswer ? 0 : 1]
    : pairs.find((pair) => isRight(pair) === correctanswer);
  return {
    ...(decisive && outcomeOf({ ...decisive, response: others.length ? decisive.answer : '' })),
    correctanswer,
    userresponse: chosen,
    studentanswer: pairs
      .map(({ id, answer = '' }) => `${answer} = ${CoreTextUtils.escapeHTML(chosen[id], false)}`)
      .join('<br>'),
  };
}

function checkEssay({ answers, data }: Question): Checked {
  const text = String(data['answer[text]'] ?? data['answer'] ?? '');
  if (CoreTextUtils.htmlIsBlank(text)) return { noanswer: true };

  const [answer] = answers as (AddonModLessonPageAnswer | undefined)[];
  return {
    ...(answer && { answerid: answer.id, newpageid: answer.jumpto ?? 0 }),
    isessayquestion: true,
    studentanswer: text,
    userresponse: {
      sent: 0,
      graded: 0,
      score: 0,
      answer: text,
      answerformat: CoreTextFormat.FORMAT_HTML,
      response: '',
    },
  };
}

const sameText = (first: string, second: string): boolean =>
  CoreTextUtils.decodeHTML(first).trim() === CoreTextUtils.decodeHTML(second).trim();
