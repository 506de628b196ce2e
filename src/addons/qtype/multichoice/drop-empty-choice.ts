import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';

/** What the site's own form sends when somebody has taken a choice back. */
export const NO_CHOICE = '-1';

/**
 * When nothing is chosen, the answer becomes what the site's own form sends in that case. If the form has no such
 * value, the answer is left out: the site would take an empty text for a choice.
 */
export function dropEmptyChoice({ optionsName, html }: CoreQuestionRecord, answers: CoreQuestionAnswerMap): void {
  if (!optionsName || answers[optionsName] !== '') return;
  const clears = CoreDomUtils.convertToElement(html).querySelector(
    `input[type="radio"][name="${CSS.escape(optionsName)}"][value="${NO_CHOICE}"]`,
  );
  if (clears) answers[optionsName] = NO_CHOICE;
  else delete answers[optionsName];
}
