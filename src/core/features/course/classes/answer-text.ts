import { Translate } from '@/core/singletons';

/** What ends a question or a headline. The Greek question mark looks like a semicolon. */
const ENDING = /[?!:;\u037e؟！？：]$/;

/**
 * A question and its answer in one line. A colon is only added when the question doesn't end with a punctuation mark:
 * not "How was it?: Good".
 */
export function toAnswerText(question: string, answer: string): string {
  const text = question.trim().replace(/[.。।։។]$/, '');
  return `${text}${ENDING.test(text) ? '' : Translate.instant('core.labelsep')} ${answer}`;
}
