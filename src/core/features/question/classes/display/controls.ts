import { CoreQuestionHelper } from '../../services/question-helper';
import type { CoreQuestionChoiceOption, CoreQuestionSelectModel } from '../../types';
import { QuestionParseError, required } from './parse-error';

/** The label of a field, by the field's id. */
export const findLabel = (element: HTMLElement, id: string): HTMLLabelElement | null =>
  id ? element.querySelector<HTMLLabelElement>(`label[for="${CSS.escape(id)}"]`) : null;

/** @param noValue What is wrong when an option has no value. */
export function readSelect(select: HTMLSelectElement, noValue: string): CoreQuestionSelectModel {
  const options = Array.from(select.options, (option) => {
    if (!option.hasAttribute('value')) throw new QuestionParseError(noValue);
    return { value: option.value, label: option.innerHTML, selected: option.hasAttribute('selected') };
  });
  return {
    id: select.id,
    name: select.name,
    disabled: select.disabled,
    options,
    selected: options.findLast(({ selected }) => selected)?.value,
  };
}

/** Reads a radio button or a checkbox. What its label says is read apart. */
export function readChoice({ id, name, value, checked, disabled }: HTMLInputElement): CoreQuestionChoiceOption {
  if (!name || !value) throw new QuestionParseError('Aborting because of an error parsing options.');
  return { id, class: '', name, value, checked, disabled, text: '' };
}

/** 1 for right, 0 for wrong, nothing when the site doesn't say. */
export function readCorrectness(element: Element | null): number | undefined {
  const classes = element?.className ?? '';
  if (classes.includes('incorrect')) return 0;
  return classes.includes('correct') ? 1 : undefined;
}

/** Reads a part of the HTML as it is to be shown inside the text, with its fields. */
export function readOriginalText(element: HTMLElement, selector: string): string {
  const content = required(element.querySelector(selector), 'Aborting because of an error parsing question.');
  content.querySelector('input[name*=sequencecheck]')?.remove();
  content.querySelector('.validationerror')?.remove();
  CoreQuestionHelper.replaceCorrectnessClasses(element);
  CoreQuestionHelper.replaceFeedbackClasses(element);
  CoreQuestionHelper.treatCorrectnessIcons(element);
  return content.innerHTML;
}
