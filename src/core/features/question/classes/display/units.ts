/*
 * Reads the units of a numerical answer from a select or from radio buttons, and finds out whether
 * they go before the answer field. Both readers return false and leave the record alone when their
 * kind of control is missing, so a caller can try one after the other.
 */
import type { CoreQuestionRecord } from '../../types';
import { findLabel, readChoice, readSelect } from './controls';
import { required } from './parse-error';

const ANSWER = 'input[type="text"][name*=answer]';

/** Reads a list of units. Answers whether there is one. */
export function readUnitSelect(question: CoreQuestionRecord, element: HTMLElement): boolean {
  const select = element.querySelector<HTMLSelectElement>('select[name*=unit]');
  if (!select?.options.length) return false;

  const model = readSelect(select, "Aborting because couldn't find input.");
  // Only a missing selection falls back to the first option; a selected empty value is kept. The
  // check above guarantees that a first option exists.
  model.selected ??= model.options[0].value;
  model.accessibilityLabel = findLabel(element, select.id)?.innerHTML;
  question.select = model;
  question.selectFirst = areUnitsFirst(question, element, select);
  return true;
}

/** Reads units to choose with radio buttons. Answers whether there are any. */
export function readUnitRadios(question: CoreQuestionRecord, element: HTMLElement): boolean {
  const radios = Array.from(element.querySelectorAll<HTMLInputElement>('input[type="radio"]'));
  if (!radios.length) return false;

  question.options = [];
  for (const radio of radios) {
    const label = required(findLabel(element, radio.id), 'Aborting because of an error parsing options.');
    const option = readChoice(radio);
    question.optionsName = option.name;
    if (option.checked) question.unit = option.value;
    question.options.push({ ...option, text: label.innerText });
  }
  // The first radio button stands for the whole group when positions are compared.
  question.optionsFirst = areUnitsFirst(question, element, radios[0]);
  return true;
}

function areUnitsFirst({ parsedSettings }: CoreQuestionRecord, element: HTMLElement, units: HTMLElement): boolean {
  // The setting decides unless it is null: '1' puts units first, other values don't. Otherwise the
  // order in the document counts.
  if (parsedSettings && parsedSettings['unitsleft'] !== null) return parsedSettings['unitsleft'] === '1';
  const answer = element.querySelector(ANSWER);
  // The result is a bit mask; the FOLLOWING bit is set when the answer comes after the units.
  // Without an answer field this gives false.
  return !!answer && !!(units.compareDocumentPosition(answer) & Node.DOCUMENT_POSITION_FOLLOWING);
}
