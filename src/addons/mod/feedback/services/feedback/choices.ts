import type { AddonModFeedbackItem } from '../../types';

// The site writes a question with choices like this: "r>>>>>1####Bad|2####Good<<<<<1".

export const LINE_SEP = '|';
export const MULTICHOICE_TYPE_SEP = '>>>>>';
export const MULTICHOICE_ADJUST_SEP = '<<<<<';
/** Found among the options of a question that doesn't offer the choice "Not selected". */
export const MULTICHOICE_HIDENOSELECT = 'h';
export const MULTICHOICERATED_VALUE_SEP = '####';

/** "r" for one answer of several, "c" for many, "d" for one from a list. */
export function getChoiceSubtype({ presentation }: Pick<AddonModFeedbackItem, 'presentation'>): string {
  return presentation.split(MULTICHOICE_TYPE_SEP)[0] || 'r';
}

/** The part after the type: a line for each choice, and sometimes a last part about how they are arranged. */
export function getChoiceText({ presentation }: Pick<AddonModFeedbackItem, 'presentation'>): string {
  return presentation.split(MULTICHOICE_TYPE_SEP)[1] ?? '';
}

export const cutArrangement = (text: string): string => text.split(MULTICHOICE_ADJUST_SEP)[0];
