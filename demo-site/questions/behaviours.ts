import type { Fields } from './question-type';

/** How users can answer a question. */
export interface Behaviour {
  /** Whether users can check an answer before they submit the attempt. */
  isChecked?: boolean;
  tries: number;
  /** Part of the mark that is lost with each wrong answer that was checked. */
  penalty: number;
  /** Whether users can answer again right after a wrong answer, without pressing "Try again". */
  isAdaptive?: boolean;
  hasCertainty?: boolean;
}

const ONCE = { isChecked: true, tries: 1, penalty: 0 };
const INTERACTIVE = { isChecked: true, tries: 3, penalty: 1 / 3 };

export const BEHAVIOURS: Record<string, Behaviour | undefined> = {
  deferredfeedback: { tries: 1, penalty: 0 },
  deferredcbm: { tries: 1, penalty: 0, hasCertainty: true },
  immediatefeedback: ONCE,
  immediatecbm: { ...ONCE, hasCertainty: true },
  interactive: INTERACTIVE,
  interactivecountback: INTERACTIVE,
  adaptive: { isChecked: true, tries: Infinity, penalty: 1 / 3, isAdaptive: true },
  adaptivenopenalty: { isChecked: true, tries: Infinity, penalty: 0, isAdaptive: true },
  manualgraded: { tries: 1, penalty: 0 },
  informationitem: { tries: 1, penalty: 0 },
};

const CERTAINTIES = ['Not very (less than 67%)', 'Fairly (more than 67%)', 'Very (more than 80%)'];

/** The mark for correct and wrong answers, depending on how certain the user was. */
const BY_CERTAINTY = [
  { right: 1 / 3, wrong: 0 },
  { right: 2 / 3, wrong: -2 / 3 },
  { right: 1, wrong: -2 },
];

/** @param share How good the answer was, from 0 to 1. */
export function countCertainty(share: number, answers: Fields): number {
  const { right, wrong } = BY_CERTAINTY[Number(answers['-certainty'] || 1) - 1];
  return wrong + (right - wrong) * share;
}

export function renderCertainty(name: string, chosen: string | undefined, isReadOnly: boolean): string {
  return `<div class="certaintychoices">Certainty: ${CERTAINTIES.map((text, index) => {
    const value = String(index + 1);
    return (
      `<label for="${name}${value}"><input type="radio" name="${name}" id="${name}${value}" value="${value}"` +
      `${chosen === value ? ' checked="checked"' : ''}${isReadOnly ? ' disabled="disabled"' : ''}>${text}</label>`
    );
  }).join(' ')}</div>`;
}

export const renderButton = (name: string, text: string): string =>
  `<input type="submit" id="${name}" name="${name}" value="${text}" class="submit btn btn-secondary">`;
