/*
 * Treats a true/false question as a choice with one answer: it borrows the multichoice component
 * and the rule for empty choices, and takes the rest from the handler for single answers.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypeSingleAnswerHandler } from '../classes/single-answer-handler';
import { dropEmptyChoice, NO_CHOICE } from '../multichoice/drop-empty-choice';

/** A statement that is right or wrong. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeTrueFalseHandlerService extends AddonQtypeSingleAnswerHandler {
  name = 'AddonQtypeTrueFalse';
  type = 'qtype_truefalse';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../multichoice/component/multichoice')).AddonQtypeMultichoiceComponent;
  }

  override isCompleteResponse(_question: CoreQuestionRecord, { answer }: CoreQuestionAnswerMap): number {
    // The text '0' is truthy, so it counts as an answer and gives 1; '', undefined and '-1' give
    // 0.
    return answer && answer !== NO_CHOICE ? 1 : 0;
  }

  prepareAnswers(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): void {
    dropEmptyChoice(question, answers);
  }
}

export const AddonQtypeTrueFalseHandler = makeSingletonProxy(AddonQtypeTrueFalseHandlerService);
