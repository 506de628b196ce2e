/*
 * Holds the questions of the feedbacks in a short form, which `itemsOf` completes with defaults,
 * ids and numbers. Choices are packed into `presentation`: `choicesOf` takes what lies between
 * ">>>>>" and "<<<<<" and drops a rating in front of "####".
 */
import type { AddonModFeedbackItem } from '@/addons/mod/feedback/types';

type Question = Partial<AddonModFeedbackItem> & Pick<AddonModFeedbackItem, 'typ'>;

/**
 * Takes up a position in the list, and so an id, but no question number.
 */
const PAGE_BREAK: Question = { typ: 'pagebreak', hasvalue: false };

/** A feedback with three pages. Some questions are only shown after certain answers. */
const TOUR: Question[] = [
  { typ: 'label', hasvalue: false, presentation: '<p>It takes three minutes. Thank you!</p>' },
  { typ: 'multichoice', name: 'Would you come again?', presentation: 'r>>>>>Yes|No|Only by boat', required: true },
  { typ: 'numeric', name: 'How many bridges did you count?', presentation: '0|10', required: true },
  PAGE_BREAK,
  { typ: 'textarea', name: 'What went wrong?', dependitem: 1, dependvalue: 'No' },
  { typ: 'multichoice', name: 'What did you like?', presentation: 'c>>>>>The steel|The stone|The sandwiches' },
  { typ: 'multichoice', name: 'How did you get there?', presentation: 'd>>>>>On foot|By train|By bicycle' },
  PAGE_BREAK,
  {
    typ: 'multichoicerated',
    name: 'How good was the guide?',
    presentation: 'r>>>>>1####Could be better|3####Good|5####Very good<<<<<1',
    options: 'h',
  },
  { typ: 'textfield', name: 'In one word?', presentation: '30|40' },
];

const BOX: Question[] = [
  { typ: 'textarea', name: 'What should we know?' },
  { typ: 'multichoice', name: 'How urgent is it?', presentation: 'r>>>>>Not at all|A little|Very' },
];

/** The fourth part of the security question's data is its public key. */
const GUARDED: Question[] = [
  ...BOX,
  { typ: 'captcha', name: 'Are you a person?', otherdata: '["", "", "", "key"]', required: true },
];

/**
 * An id that isn't listed gets the questions of `BOX`. The empty list of 10249 stays empty,
 * because `??` only replaces null and undefined.
 */
const QUESTIONS: Record<number, Question[] | undefined> = {
  10246: TOUR,
  10247: BOX,
  10248: BOX,
  10249: [],
  10251: GUARDED,
};

/** The items of a feedback. Their ids begin with the id of the feedback. */
export function itemsOf(feedbackId: number): AddonModFeedbackItem[] {
  let number = 0;
  return (QUESTIONS[feedbackId] ?? BOX).map(({ dependitem = 0, ...question }, index) => {
    const hasvalue = question.hasvalue ?? true;
    // The position is added to a hundredfold id: position 1 of 10246 becomes 1024601. More than
    // 100 items would run into the ids of the next feedback. `dependitem` is a position too and is
    // converted likewise, but 0 means none, so no question can depend on the first item.
    return {
      id: feedbackId * 100 + index,
      name: '',
      label: '',
      presentation: '',
      options: '',
      otherdata: '',
      required: false,
      dependvalue: '',
      itemfiles: [],
      ...question,
      hasvalue,
      dependitem: dependitem && feedbackId * 100 + dependitem,
      itemnumber: hasvalue ? ++number : false,
    };
  });
}

/** The texts of an item's choices. */
export const choicesOf = ({ presentation }: AddonModFeedbackItem): string[] =>
  (presentation.split('>>>>>')[1] ?? '')
    .split('<<<<<')[0]
    .split('|')
    .map((line) => line.split('####').at(-1)!);
