/*
 * Builds questions with a typed answer, which is either a short text or a number with an optional
 * unit. Both compute the mark from the current answers while rendering and pass it to the shared
 * text input, which shows it if the view allows this. Units can be chosen in a separate field or
 * typed together with the number, and this decides where the marking looks for them.
 */
import type { CoreQuestionSettings } from '@/core/features/question/types';
import { escape } from '../../escape';
import { correctness, type Fields, icon, type QuestionView, type SiteQuestion } from '../question-type';
import { renderSelect } from './select';

/**
 * A share of null leaves out the class and the icon even when the view shows marks, whereas 0 is
 * shown as wrong.
 */
export function renderInput(view: QuestionView, field: string, share: number | null, size = 30): string {
  const name = view.name(field);
  const mark = view.showsMarks && share !== null;
  return (
    `<input type="text" name="${name}" id="${name}" size="${size}" class="form-control d-inline ${mark ? correctness(share) : ''}"` +
    ` value="${escape(view.answers[field])}"${view.isReadOnly ? ' readonly="readonly"' : ''}>${mark ? icon(share) : ''}`
  );
}

/** A label for a field inside of a text, which only screen readers read. */
export const hiddenLabel = (view: QuestionView, field: string): string =>
  `<label class="accesshide" for="${view.name(field)}">Answer</label>`;

/**
 * Spaces alone are no answer, but "0" is one.
 */
const isAnswered = ({ answer }: Fields): boolean => !!answer?.trim();

/** A question for a short text. If the question contains "_____", the field is shown there. */
export const shortAnswer = (text: string, right: string, nearly?: string): SiteQuestion => {
  // The answer is put in lower case but the expected texts aren't, so these must be given in lower
  // case. Without a "nearly" text, no answer gets 0.5.
  const mark = ({ answer = '' }: Fields): number => {
    const given = answer.trim().toLowerCase();
    return given === right ? 1 : given === nearly ? 0.5 : 0;
  };
  return {
    type: 'shortanswer',
    isAnswered,
    isComplete: isAnswered,
    mark,
    solution: right,
    render: (view) => {
      const input = renderInput(view, 'answer', mark(view.answers));
      // The field replaces the first "_____" only, with a hidden label, as there is no room for a
      // visible one inside the sentence.
      return text.includes('_____')
        ? `<div class="qtext"><p>${text.replace('_____', hiddenLabel(view, 'answer') + input)}</p></div>`
        : `<div class="qtext"><p>${text}</p></div><div class="ablock"><label for="${view.name('answer')}">Answer:</label><span class="answer">${input}</span></div>`;
    },
  };
};

interface Units {
  display: 'select' | 'radio' | 'typed' | 'none';
  /** Names of the units. The first one is correct. */
  names: string[];
  isLeft?: boolean;
}

const DISPLAYS = { typed: '0', radio: '1', select: '2', none: '3' };

/** A question for a number, with or without a unit. */
export const numerical = (
  text: string,
  right: number,
  units: Units = { display: 'none', names: [] },
  type = 'numerical',
): SiteQuestion => {
  const { display, names, isLeft } = units;
  // True if the unit has its own field, so that it isn't read from the typed answer.
  const isSeparate = display === 'select' || display === 'radio';
  const settings: CoreQuestionSettings = {
    unitdisplay: DISPLAYS[display],
    unitgradingtype: display === 'none' ? '0' : '1',
    unitsleft: isLeft ? '1' : '0',
    unitpenalty: '0.1',
  };
  const mark = ({ answer = '', unit }: Fields): number => {
    // The first comma is read as a decimal point: "12,5 kN" becomes "12.5" and then 12.5.
    const number = parseFloat(answer.replace(/[^\d.,+-]/g, '').replace(',', '.'));
    // What is left without digits, spaces, signs and separators is the unit: "12,5 kN" gives "kN".
    const typed = answer.replace(/[\d\s.,+-]/g, '');
    // One percent of deviation is accepted: for 12, 12.1 is correct and 12.2 isn't. The test for
    // NaN is needed because comparisons with NaN are false, so an answer without a number would
    // pass.
    if (Math.abs(number - right) > Math.abs(right) * 0.01 || Number.isNaN(number)) return 0;
    // A correct number with a wrong or missing unit gets half: for 12 kN, "12 kg" gives 0.5.
    // Without units, other text after the number is ignored.
    return display === 'none' || (isSeparate ? unit : typed) === names[0] ? 1 : 0.5;
  };
  const renderUnits = (view: QuestionView): string => {
    // Shown without a mark of its own, as the mark at the number already includes the unit.
    if (display === 'select')
      return renderSelect(
        { ...view, showsMarks: false },
        { field: 'unit', label: 'Select one unit', right: names[0], options: names.map((name) => [name, name]) },
      );
    return display !== 'radio'
      ? ''
      : names
          .map(
            (name, index) =>
              `<input type="radio" id="${view.name('unit')}${index}" name="${view.name('unit')}" value="${name}"` +
              `${view.answers['unit'] === name ? ' checked' : ''}${view.isReadOnly ? ' disabled' : ''}><label for="${view.name('unit')}${index}">${name}</label>`,
          )
          .join('');
  };
  return {
    type,
    settings,
    isAnswered,
    mark,
    solution: `${right} ${names[0] ?? ''}`,
    // A unit with its own field must be chosen too. A missing typed unit doesn't make the answer
    // incomplete.
    isComplete: (answers) => isAnswered(answers) && (!isSeparate || !!answers['unit']),
    render: (view) => {
      const input = renderInput(view, 'answer', mark(view.answers));
      const parts = isLeft ? [renderUnits(view), input] : [input, renderUnits(view)];
      return `<div class="qtext"><p>${text}</p></div><div class="ablock"><label for="${view.name('answer')}">Answer:</label><span class="answer">${parts.join(' ')}</span></div>`;
    },
  };
};
