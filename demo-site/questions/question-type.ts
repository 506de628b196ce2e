import type { CoreQuestionResponseFileArea, CoreQuestionSettings } from '@/core/features/question/types';

/** Values of a form by the names of its fields. */
export type Fields = Record<string, string | undefined>;

/** What a type knows while it draws a question. */
export interface QuestionView {
  /** What the user has answered, by names without prefix. */
  answers: Fields;
  /** Full name of a field, which is also its id. */
  name(field: string): string;
  /** Whether nothing can be changed. */
  isReadOnly: boolean;
  /** Whether to say what is right and what is wrong. */
  showsMarks: boolean;
  /** Address of a file of the site by its path. */
  fileUrl(path: string): string;
  /** Id of the use of the attempt's questions, and the slot in it. */
  usage: number;
  slot: number;
}

/** A question in the bank: how it looks in an attempt and in a review, and how answers are marked. */
export interface SiteQuestion {
  /** As the app knows the type. */
  type: string;
  maxMark?: number;
  /** The behaviour that counts instead of that of the quiz. */
  behaviour?: string;
  settings?: CoreQuestionSettings;
  /** What stands in the question's box. */
  render(view: QuestionView): string;
  /** From 0 for wrong to 1 for right; null when a person has to look at it. */
  mark(answers: Fields): number | null;
  isAnswered(answers: Fields): boolean;
  isComplete(answers: Fields): boolean;
  /** The right answer, as HTML. */
  solution?: string;
  /** Whether the answer can have files. */
  hasFiles?: boolean;
}

export type ResponseFiles = CoreQuestionResponseFileArea[];

/** Text that becomes part of some HTML. */
export const escape = (text = ''): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');

export const checked = (isChecked: boolean): string => isChecked ? ' checked' : '';
export const disabled = ({ isReadOnly }: QuestionView): string => isReadOnly ? ' disabled' : '';

/** The class that says how good an answer was. */
export function correctness(share: number): 'correct' | 'partiallycorrect' | 'incorrect' {
  if (share <= 0) return 'incorrect';
  return share < 1 ? 'partiallycorrect' : 'correct';
}

const ICONS = {
  correct: { name: 'check', color: 'success', title: 'Correct' },
  partiallycorrect: { name: 'square-check', color: 'warning', title: 'Partially correct' },
  incorrect: { name: 'remove', color: 'danger', title: 'Incorrect' },
};

/** The site's picture for right and wrong. */
export function icon(share: number): string {
  const { name, color, title } = ICONS[correctness(share)];
  return `<i class="icon fa fa-${name} text-${color} fa-fw" title="${title}" role="img" aria-label="${title}"></i>`;
}

/** The part of a list that is right. */
export const shareOf = (results: boolean[]): number => results.filter((isRight) => isRight).length / results.length;
