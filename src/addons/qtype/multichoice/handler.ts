/*
 * Tells for a choice question which component shows it, whether something has been chosen and how
 * an empty choice is passed on. Complete and gradable mean the same here, so a change in
 * isCompleteResponse reaches both. prepareAnswers alters the given map in place and returns
 * nothing.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import { CoreQuestion } from '@/core/features/question/services/question';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { dropEmptyChoice, NO_CHOICE } from './drop-empty-choice';

/** Answers to choose from: one of them, or any number. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeMultichoiceHandlerService implements CoreQuestionHandler {
  name = 'AddonQtypeMultichoice';
  type = 'qtype_multichoice';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getComponent(): Promise<Type<unknown>> {
    // Imported on demand, so the component is not loaded together with the handler.
    return (await import('./component/multichoice')).AddonQtypeMultichoiceComponent;
  }

  /** Judged by the answers alone: whether there can be several is only known of a question that was shown. */
  isCompleteResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    // The text '0' is truthy and counts as a choice, while '', 'false' and '-1' do not: the values
    // 'false' and '0' give 1, 'false' and '-1' give 0.
    return Object.values(CoreQuestion.getBasicAnswers(answers)).some(
      (answer) => answer && answer !== 'false' && answer !== NO_CHOICE,
    )
      ? 1
      : 0;
  }

  isGradableResponse(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return this.isCompleteResponse(question, answers);
  }

  isSameResponse(
    _question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
  ): boolean {
    return CoreQuestion.compareAllAnswers(previous, current);
  }

  prepareAnswers(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): void {
    // dropEmptyChoice looks for a radio button, so it is left to questions with a single choice.
    if (!question.multi) dropEmptyChoice(question, answers);
  }
}

export const AddonQtypeMultichoiceHandler = makeSingletonProxy(AddonQtypeMultichoiceHandlerService);
