import { Injectable, type Type } from '@angular/core';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** A text with fields of all kinds in it. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeMultiAnswerHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeMultiAnswer';
  type = 'qtype_multianswer';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/multianswer')).AddonQtypeMultiAnswerComponent;
  }

  /** The answers may lack fields, so those in the HTML count. */
  override isCompleteResponse({ html }: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    const names = Object.keys(CoreQuestionHelper.getAllInputNamesFromHtml(html)).filter(
      (name) => !CoreQuestion.isExtraAnswer(name),
    );
    return names.every((name) => answers[name]) ? 1 : 0;
  }

  override isGradableResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return Object.values(answers).some((answer) => !!answer || answer === false) ? 1 : 0;
  }

  /** The site counts once more when it prepares the fields of an untouched question. */
  validateSequenceCheck({ sequencecheck, state }: CoreQuestionRecord, offlineSequenceCheck: string): boolean {
    return (
      sequencecheck === Number(offlineSequenceCheck) ||
      (sequencecheck === 2 && state === 'todo' && offlineSequenceCheck === '1')
    );
  }
}

export const AddonQtypeMultiAnswerHandler = makeSingletonProxy(AddonQtypeMultiAnswerHandlerService);
