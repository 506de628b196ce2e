import type { CoreQuestionResponseFileArea, CoreQuestionSettings } from '@/core/features/question/types';

/** Values of a form by field name. */
export type Fields = Record<string, string | undefined>;

/** What the code for a question type needs for showing a question. */
export interface QuestionView {
  /** The user's answers by field name, without the prefix. */
  answers: Fields;
  /** The full name of a field, which is also its id. */
  name(field: string): string;
  /** Whether the answer can't be changed any more. */
  isReadOnly: boolean;
  /** Whether to show which answers are correct. */
  showsMarks: boolean;
  /** The address of a file of the site. */
  fileUrl(path: string): string;
  /** Id that all questions of the attempt share, and the number of the question in it. */
  usage: number;
  slot: number;
}

/** A question: its HTML, and how answers are marked. */
export interface SiteQuestion {
  /** Name of the question type in the app. */
  type: string;
  maxMark?: number;
  /** Name of the behaviour, if the question doesn't use that of the quiz. */
  behaviour?: string;
  settings?: CoreQuestionSettings;
  /** Creates the HTML for the question. */
  render(view: QuestionView): string;
  /** How good an answer is, from 0 to 1. Null if a teacher has to grade it. */
  mark(answers: Fields): number | null;
  isAnswered(answers: Fields): boolean;
  isComplete(answers: Fields): boolean;
  /** The right answer, as HTML. */
  solution?: string;
  /** Whether users can attach files. */
  hasFiles?: boolean;
}

export type ResponseFiles = CoreQuestionResponseFileArea[];

export const checked = (isChecked: boolean): string => (isChecked ? ' checked' : '');
export const disabled = ({ isReadOnly }: QuestionView): string => (isReadOnly ? ' disabled' : '');

/** CSS class for the quality of an answer. */
export function correctness(share: number): 'correct' | 'partiallycorrect' | 'incorrect' {
  if (share <= 0) return 'incorrect';
  return share < 1 ? 'partiallycorrect' : 'correct';
}

const ICONS = {
  correct: { name: 'check', color: 'success', title: 'Correct' },
  partiallycorrect: { name: 'square-check', color: 'warning', title: 'Partially correct' },
  incorrect: { name: 'remove', color: 'danger', title: 'Incorrect' },
};

/** Icon for a correct or wrong answer. */
export function icon(share: number): string {
  const { name, color, title } = ICONS[correctness(share)];
  return `<i class="icon fa fa-${name} text-${color} fa-fw" title="${title}" role="img" aria-label="${title}"></i>`;
}

/** The share of correct results in a list. */
export const shareOf = (results: boolean[]): number => results.filter((isRight) => isRight).length / results.length;
