import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { continueFrom } from '@/core/singletons/dom/focus';
import { AddonModQuiz } from '../services/quiz';
import { AddonModQuizHelper } from '../services/quiz-helper';
import type { AddonModQuizAnswers } from '../types';

/** A question as the player and the review show it. */
export interface AddonModQuizQuestion extends CoreQuestionRecord {
  /** What the site says of its marks, as HTML. */
  readableMark?: string;
}

/** Takes out of questions what stands beside them on the page. */
export function prepareQuestions(questions: CoreQuestionRecord[]): AddonModQuizQuestion[] {
  return questions.map((question) => {
    const prepared: AddonModQuizQuestion = Object.assign(question, {
      readableMark: AddonModQuizHelper.getQuestionMarkFromHtml(question.html),
    });
    CoreQuestionHelper.extractQuestionInfoBox(prepared, '.info');
    // a blocked question only shows why it is blocked
    if (AddonModQuiz.isQuestionBlocked(prepared)) prepared.type = 'description';
    return prepared;
  });
}

/**
 * Whether a form has fields of a question. This includes fields without a value, such as radio buttons of which none is
 * chosen.
 */
export function isInForm({ html, slot }: CoreQuestionRecord, form?: HTMLFormElement): boolean {
  const fields = CoreDomUtils.convertToElement(html).querySelectorAll<HTMLInputElement>('input, select, textarea');
  const names = Array.from(fields, ({ name }) => name).filter(
    (name) => CoreQuestion.getQuestionSlotFromName(name) === slot && !CoreQuestion.isExtraAnswer(name),
  );
  return !names.length || names.some((name) => form?.elements.namedItem(name));
}

/** What the site says in the HTML of questions that their fields hold, as the page shows it. */
export function readAnswers(questions: CoreQuestionRecord[]): AddonModQuizAnswers {
  const url = CoreSites.getCurrentSite()?.getURL() ?? '';
  const answers: AddonModQuizAnswers = {};
  for (const question of questions) {
    const form = CoreDomUtils.convertToElement(`<form>${question.html}</form>`).querySelector('form')!;
    for (const radio of form.querySelectorAll<HTMLInputElement>('[type="radio"]')) {
      answers[radio.name] = '';
      if (radio.value === '-1') radio.remove(); // "Clear my choice"
    }
    const files = CoreQuestionHelper.getResponseFileAreaFiles(question, 'answer');
    for (const [name, value] of Object.entries(CoreQuestionHelper.getAnswersFromForm(form)))
      answers[name] = CoreTextUtils.replaceDraftfileUrls(url, String(value), files).text;
  }
  return answers;
}

/** Id of the element that shows a question. */
export const questionElementId = (slot: number): string => `addon-mod_quiz-question-${slot}`;

/** Waits until all questions of a page have their size, and goes to one. */
export async function scrollToQuestion(page: HTMLElement, slot: number): Promise<void> {
  await CoreUtils.nextTick();
  await CoreDirectivesRegistry.waitDirectivesReady(page, '.addon-mod-quiz-together');
  const selector = `#${questionElementId(slot)}`;
  void continueFrom(page.querySelector<HTMLElement>(selector));
  await CoreDom.scrollToElement(page, selector);
}
