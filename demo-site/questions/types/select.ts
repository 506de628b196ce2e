/*
 * Renders the labelled list that gap, matching and numerical questions share, reading the stored
 * answer from the view.
 */
import { escape } from '../../escape';
import { correctness, disabled, icon, type QuestionView } from '../question-type';

export interface SelectOptions {
  field: string;
  /** Value and text of each option. */
  options: [string, string][];
  label: string;
  /**
   * Has to be the value of an option, not its text.
   */
  right: string;
  className?: string;
}

/** A drop-down list. In a review, it also shows whether the answer is correct. */
export function renderSelect(
  view: QuestionView,
  { field, options, label, right, className = '' }: SelectOptions,
): string {
  const name = view.name(field);
  // Without a stored answer, the first option is selected and also compared with the correct
  // value. The options therefore mustn't be empty.
  const value = view.answers[field] ?? options[0][0];
  // Either 1 or 0, as a list has no partly correct choice.
  const share = Number(value === right);
  const mark = view.showsMarks ? correctness(share) : '';
  return (
    `<label class="accesshide" for="${name}">${label}</label>` +
    `<select class="select custom-select ${className} ${mark}" id="${name}" name="${name}"${disabled(view)}>` +
    options
      .map(
        ([each, text]) =>
          `<option value="${each}"${each === value ? ' selected="selected"' : ''}>${escape(text)}</option>`,
      )
      .join('') +
    `</select>${view.showsMarks ? icon(share) : ''}`
  );
}
