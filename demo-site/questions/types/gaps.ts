/*
 * Turns texts with numbered gaps into questions with lists, draggable words or mixed fields. In
 * the first two types, the position of a gap gives the name of its answer field, while its number
 * tells the correct word. These two share their rules for marking and differ in how they are
 * rendered. With mixed fields, the number picks a field definition instead, which brings its own
 * correct answer.
 */
import {
  correctness,
  disabled,
  type Fields,
  icon,
  type QuestionView,
  shareOf,
  type SiteQuestion,
} from '../question-type';
import { renderSelect } from './select';
import { hiddenLabel, renderInput } from './short';

/** Gaps in the texts of these questions. The number refers to the correct word: "[[2]]" needs the second one. */
const GAP = /\[\[(\d+)\]\]/g;

/**
 * The numbers stay strings, in the order of the text, so that they can be compared directly with
 * submitted answers.
 */
const gapsOf = (text: string): string[] => [...text.matchAll(GAP)].map(([, number]) => number);

/**
 * The callback gets the number in the gap and the position of the gap, counted from 0. For "[[2]]
 * and [[1]]", it is called with "2" and 0, then with "1" and 1.
 */
const fillGaps = (text: string, fill: (right: string, index: number) => string): string => {
  let index = 0;
  return text.replace(GAP, (_, right: string) => fill(right, index++));
};

/**
 * The answer for a gap is the number of the chosen word. For "[[2]] and [[1]]", the correct
 * answers are p1 = "2" and p2 = "1".
 */
function rules(text: string, words: string[]): Pick<SiteQuestion, 'mark' | 'isAnswered' | 'isComplete' | 'solution'> {
  const gaps = gapsOf(text);
  // A missing answer and "0" both become an empty string, so that neither counts as a chosen word.
  // "10" is kept, as the pattern has to match the whole value.
  const value = (answers: Fields, index: number): string => (answers[`p${index + 1}`] ?? '').replace(/^0$/, '');
  return {
    mark: (answers) => shareOf(gaps.map((right, index) => value(answers, index) === right)),
    isAnswered: (answers) => gaps.some((_, index) => value(answers, index)),
    isComplete: (answers) => gaps.every((_, index) => value(answers, index)),
    solution: fillGaps(text, (right) => `<b>${words[Number(right) - 1]}</b>`),
  };
}

/** A text with a drop-down list for each gap. */
export const missingWords = (text: string, words: string[]): SiteQuestion => ({
  type: 'gapselect',
  ...rules(text, words),
  render: (view) =>
    `<div class="qtext"><p>${fillGaps(text, (right, index) =>
      renderSelect(view, {
        field: `p${index + 1}`,
        right,
        label: `Blank ${index + 1}`,
        options: [['', ' '], ...words.map((word, at): [string, string] => [String(at + 1), word])],
      }),
    )}</p></div>`,
});

/** A text with words to drag into its gaps. */
export const dragWords = (
  text: string,
  words: { text: string; group?: number; isUnlimited?: boolean }[],
): SiteQuestion => ({
  type: 'ddwtos',
  ...rules(
    text,
    words.map((word) => word.text),
  ),
  render: (view) => {
    const gaps = gapsOf(text);
    // A gap belongs to the group of its correct word. Its number must refer to an existing word,
    // counted from 1, as the lookup throws otherwise.
    const groupOf = (number: string): number => words[Number(number) - 1].group ?? 1;
    const texts = fillGaps(text, (right, index) => {
      const share = Number(view.answers[`p${index + 1}`] === right);
      return `<span class="drop place${index + 1} group${groupOf(right)} ${view.showsMarks ? correctness(share) : ''}"></span>${view.showsMarks ? icon(share) : ''}`;
    });
    const homes = words.map(
      (word, index) =>
        `<span class="draghome choice${index + 1} group${word.group ?? 1}${word.isUnlimited ? ' infinite' : ''}">${word.text}</span>`,
    );
    // The drop spans can't submit a value, so a hidden input for each gap holds the number of its
    // word. Both have the same place class.
    return (
      `<div class="qtext"><p>${texts}</p></div><div class="answercontainer ${view.isReadOnly ? 'readonly' : 'notreadonly'}">${homes.join(' ')}</div>` +
      gaps
        .map((_, index) => {
          const name = view.name(`p${index + 1}`);
          // The colon is replaced in the id only: the name "q1500:1_p1" gives the id "q1500_1_p1".
          return `<input type="hidden" id="${name.replace(':', '_')}" name="${name}" class="placeinput place${index + 1}" value="${view.answers[`p${index + 1}`] ?? ''}">`;
        })
        .join('')
    );
  },
});

/**
 * For a text, "right" is the answer itself in lower case. For the other kinds, it is the index of
 * the correct option, counted from 0.
 */
type Embedded = { kind: 'text'; right: string } | { kind: 'select' | 'radio'; options: string[]; right: number };

/** A text with different types of fields in its gaps. */
export const embedded = (text: string, fields: Embedded[]): SiteQuestion => {
  const field = (index: number): string => `sub${index + 1}_answer`;
  const isRight = (answers: Fields, index: number): boolean => {
    const { right } = fields[index];
    const value = answers[field(index)];
    // Indexes arrive as strings. Typed text is trimmed and put in lower case before it is
    // compared, but "right" is taken as it is.
    return typeof right === 'number' ? value === String(right) : value?.trim().toLowerCase() === right;
  };
  const render = (view: QuestionView, index: number): string => {
    const part = fields[index];
    const share = Number(isRight(view.answers, index));
    const feedback = view.showsMarks
      ? `<span class="feedbackspan accesshide">${share ? 'Correct' : `The correct answer is: ${solution(part)}`}</span>`
      : '';
    if (part.kind === 'text')
      return `<span class="subquestion">${hiddenLabel(view, field(index))}${renderInput(view, field(index), share, 12)}${feedback}</span>`;
    const options = part.options.map((option, at): [string, string] => [String(at), option]);
    if (part.kind === 'select')
      return `<span class="subquestion">${renderSelect(view, { field: field(index), right: String(part.right), label: `Answer ${index + 1}`, options: [['', ' '], ...options] })}${feedback}</span>`;
    // Radio buttons get their icon here, while renderInput and renderSelect add one themselves.
    const name = view.name(field(index));
    return `<span class="answer">${options
      .map(
        ([value, option]) =>
          `<span class="r0"><input type="radio" name="${name}" id="${name}${value}" value="${value}"` +
          `${view.answers[field(index)] === value ? ' checked="checked"' : ''}${disabled(view)}><label for="${name}${value}">${option}</label></span> `,
      )
      .join('')}</span>${view.showsMarks ? icon(share) : ''}${feedback}`;
  };
  // Can be declared after its use in render, because render isn't called before embedded has
  // returned.
  const solution = (part: Embedded): string => (part.kind === 'text' ? part.right : part.options[part.right]);
  return {
    type: 'multianswer',
    mark: (answers) => shareOf(fields.map((_, index) => isRight(answers, index))),
    isAnswered: (answers) => fields.some((_, index) => answers[field(index)]),
    // The first option has the value "0", which is a non-empty string and so counts as an answer.
    isComplete: (answers) => fields.every((_, index) => answers[field(index)]),
    // The number is that of the field: "[[2]]" shows fields[1], whose answer is stored as
    // sub2_answer.
    render: (view) => `<p>${fillGaps(text, (number) => render(view, Number(number) - 1))}</p>`,
  };
};
