/*
 * Builds the options of a choice question from its radio buttons or, if there are none, its
 * checkboxes. An input without name, value or label makes the whole question fail.
 */
import type { CoreQuestionRecord } from '../../types';
import { findLabel, readChoice, readCorrectness } from './controls';
import { required } from './parse-error';

/** The radio button that only takes a choice back. */
const NO_CHOICE = '-1';

/** Reads a question with answers to choose from. */
export function readMultichoice(question: CoreQuestionRecord, element: HTMLElement): void {
  question.prompt = element.querySelector('.prompt')?.innerHTML;

  // Radio buttons are looked for first, since their absence is what marks the question as multi.
  // The flag checkbox is left out by the end of its name, or it would become an answer.
  let inputs = Array.from(element.querySelectorAll<HTMLInputElement>('input[type="radio"]'));
  question.multi = !inputs.length;
  if (question.multi)
    inputs = Array.from(element.querySelectorAll<HTMLInputElement>('input[type="checkbox"]:not([name$=":flagged"])'));
  required(inputs.length, 'Aborting because of no radio and checkbox found.');

  question.options = [];
  // Starts as true and is narrowed down in the loop: a single enabled option makes the whole
  // question enabled.
  question.disabled = true;
  for (const input of inputs) {
    if (!question.multi && input.value === NO_CHOICE) continue;

    const labelId = input.getAttribute('aria-labelledby');
    const option = readChoice(input);
    // The element named by aria-labelledby wins; a label tied to the input's id is the fallback.
    const label = required(
      (labelId && element.querySelector(`#${CSS.escape(labelId)}`)) || findLabel(element, input.id),
      'Aborting because of an error parsing options.',
    );
    question.optionsName = option.name;
    question.disabled &&= option.disabled;
    option.class = label.getAttribute('class') ?? '';
    option.text = label.innerHTML;
    if (option.checked) {
      if (!question.multi) question.singleChoiceModel = option.value;
      option.isCorrect = readCorrectness(input.parentElement);
      option.feedback = input.parentElement?.querySelector('.specificfeedback')?.innerHTML;
    }
    question.options.push(option);
  }
}
