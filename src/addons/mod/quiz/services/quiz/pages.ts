import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import type { AddonModQuizQuizWSData } from '../../types';

/** Whether one can only go forward through the quiz. */
export function isNavigationSequential({ navmethod }: Pick<AddonModQuizQuizWSData, 'navmethod'>): boolean {
  return navmethod === 'sequential';
}

/** Whether attempts can be made without a connection. */
export function isQuizOffline(quiz: AddonModQuizQuizWSData): boolean {
  return (
    !!quiz.allowofflineattempts && !isNavigationSequential(quiz) && !CoreSites.getCurrentSite()?.isOfflineDisabled()
  );
}

/** The numbers of an attempt's pages. */
export function getPagesFromLayout(layout?: string): number[] {
  return (layout ?? '')
    .split(',')
    .filter((slot) => parseInt(slot, 10) === 0)
    .map((_, page) => page);
}

/** The pages on which at least one of the given slots stands. */
export function getPagesFromLayoutAndQuestions(
  layout: string | undefined,
  questions: Record<number, unknown>,
): number[] {
  const pages = new Set<number>();
  let page = 0;
  for (const slot of (layout ?? '').split(',').map(Number)) {
    if (slot === 0) page++;
    else if (slot in questions) pages.add(page);
  }
  return [...pages];
}

/** Whether the site keeps the question back until another one is answered. */
export function isQuestionBlocked({ html }: CoreQuestionRecord): boolean {
  return !!CoreDomUtils.convertToElement(html).querySelector('.mod_quiz-blocked_question_warning');
}
