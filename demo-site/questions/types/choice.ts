/*
 * Builds the questions that are answered by picking from given choices. Each factory returns an
 * object whose functions share the list of choices and receive the user's answers as an argument.
 * A choice is identified by its index alone: `oneOf` stores that index in the field `answer`,
 * while `anyOf` has a field for each choice, such as `choice0`. Reordering the choices therefore
 * changes what stored answers mean. `trueFalse` is a case of `oneOf` in which "0" stands for false
 * and "1" for true.
 */
import {
  checked,
  correctness,
  disabled,
  type Fields,
  type QuestionView,
  shareOf,
  type SiteQuestion,
} from '../question-type';

interface Choice {
  /**
   * HTML, which is put into the page as it is.
   */
  text: string;
  isRight?: boolean;
  /**
   * Shown only if the user has picked this choice and marks are visible.
   */
  feedback?: string;
}

function renderChoice(
  view: QuestionView,
  { text, isRight, feedback }: Choice,
  field: string,
  value: string,
  type: 'radio' | 'checkbox',
): string {
  const name = view.name(field);
  // Radio buttons of a question share one name, so the value has to make the id unique. A checkbox
  // has a name of its own.
  const id = type === 'radio' ? name + value : name;
  const isChosen = type === 'radio' ? view.answers[field] === value : isTicked(view.answers[field]);
  const mark = view.showsMarks && isChosen ? correctness(Number(!!isRight)) : '';
  return (
    `<div class="r${Number(value) % 2} ${mark}">` +
    `<input type="${type}" name="${name}" value="${type === 'radio' ? value : '1'}" id="${id}" aria-labelledby="${id}_label"${checked(isChosen)}${disabled(view)}>` +
    `<div class="d-flex w-auto" id="${id}_label" data-region="answer-label"><div class="flex-fill ml-1">${text}</div></div>` +
    `${view.showsMarks && isChosen && feedback ? `<div class="specificfeedback">${feedback}</div>` : ''}</div>`
  );
}

const isTicked = (value?: string): boolean => value === '1' || value === 'true';

const box = (text: string, prompt: string, answers: string): string =>
  `<div class="qtext">${text}</div><fieldset class="ablock"><legend class="prompt">${prompt}</legend><div class="answer">${answers}</div></fieldset>`;

/** A question with one correct answer. */
export const oneOf = (text: string, choices: Choice[], type = 'multichoice'): SiteQuestion => {
  // "-1" is the value of "Clear my choice", so it counts as no answer.
  const isAnswered = ({ answer }: Fields): boolean => !!answer && answer !== '-1';
  return {
    type,
    isAnswered,
    isComplete: isAnswered,
    // Without an answer the index is -1, where the list has no choice, and the mark is 0.
    mark: ({ answer }) => Number(!!choices[Number(answer ?? -1)]?.isRight),
    solution: choices.find(({ isRight }) => isRight)?.text,
    render: (view) =>
      box(
        text,
        'Select one:',
        choices.map((choice, index) => renderChoice(view, choice, 'answer', String(index), 'radio')).join('') +
          (view.isReadOnly
            ? ''
            : `<div class="sr-only"><input type="radio" name="${view.name('answer')}" value="-1" id="${view.name('answer-1')}"` +
              ` aria-labelledby="${view.name('answer-1')}_label"><label id="${view.name('answer-1')}_label" for="${view.name('answer-1')}">Clear my choice</label></div>`),
      ),
  };
};

/** A question with the answers "True" and "False". */
export const trueFalse = (text: string, isTrue: boolean, feedback: string): SiteQuestion =>
  oneOf(
    text,
    [
      { text: 'False', isRight: !isTrue, feedback },
      { text: 'True', isRight: isTrue, feedback },
    ],
    'truefalse',
  );

/** A question with several correct answers. */
export const anyOf = (text: string, choices: Choice[]): SiteQuestion => {
  // One ticked box is enough, for a complete answer too, as nothing tells the user how many are
  // right.
  const isAnswered = (answers: Fields): boolean => choices.some((_, index) => isTicked(answers[`choice${index}`]));
  return {
    type: 'multichoice',
    isAnswered,
    isComplete: isAnswered,
    // Boxes left empty correctly count as well, so the share is stretched to give 0 for half of
    // them. With four choices of which two are right, ticking just one right one gives 3 of 4, and
    // 0.75 * 2 - 1 = 0.5. Ticking none gives 2 of 4, thus 0. Anything worse would be negative and
    // is raised to 0.
    mark: (answers) =>
      Math.max(
        0,
        shareOf(choices.map(({ isRight }, index) => isTicked(answers[`choice${index}`]) === !!isRight)) * 2 - 1,
      ),
    solution: choices
      .filter(({ isRight }) => isRight)
      .map((choice) => choice.text)
      .join(', '),
    render: (view) =>
      box(
        text,
        'Select one or more:',
        choices
          .map((choice, index) => renderChoice(view, choice, `choice${index}`, String(index), 'checkbox'))
          .join(''),
      ),
  };
};
