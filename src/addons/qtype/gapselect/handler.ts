/*
 * Ties `qtype_gapselect` to its component, which is imported on demand, and leaves other
 * judgements to `AddonQtypePartsHandler`.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** A text in which words are missing, each with a list to choose from. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeGapSelectHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeGapSelect';
  type = 'qtype_gapselect';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/gapselect')).AddonQtypeGapSelectComponent;
  }

  /**
   * One answer that isn't an empty string is enough, and `'0'` counts as one: `{ p1: '0', p2: ''
   * }` gives 1, an empty map 0.
   */
  override isGradableResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return Object.values(answers).some((answer) => !!answer) ? 1 : 0;
  }
}

export const AddonQtypeGapSelectHandler = makeSingletonProxy(AddonQtypeGapSelectHandlerService);
