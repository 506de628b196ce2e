import type { AddonModFeedbackItem } from '../../types';

// How a question with choices is written: "r>>>>>1####Bad|2####Good<<<<<1".

export const LINE_SEP = '|';
export const MULTICHOICE_TYPE_SEP = '>>>>>';
export const MULTICHOICE_ADJUST_SEP = '<<<<<';
/** Among the options of a question: there is no entry for "nothing selected". */
export const MULTICHOICE_HIDENOSELECT = 'h';
export const MULTICHOICERATED_VALUE_SEP = '####';

/** "r" for one answer of several, "c" for many, "d" for one from a list. */
export function getChoiceSubtype({ presentation }: Pick<AddonModFeedbackItem, 'presentation'>): string {
  return presentation.split(MULTICHOICE_TYPE_SEP)[0] || 'r';
}

/** What comes after the type: a line for each choice, and perhaps something about how they are arranged. */
export function getChoiceText({ presentation }: Pick<AddonModFeedbackItem, 'presentation'>): string {
  return presentation.split(MULTICHOICE_TYPE_SEP)[1] ?? '';
}

export const cutArrangement = (text: string): string => text.split(MULTICHOICE_ADJUST_SEP)[0];
