import { Translate } from '@/core/singletons';

/** A question with its answer in one line: "How was it?: Good" would be one mark too many. */
export function toAnswerText(question: string, answer: string): string {
  const text = question.trim().replace(/\.$/, '');
  return `${text}${/[?!:]$/.test(text) ? '' : Translate.instant('core.labelsep')} ${answer}`;
}
