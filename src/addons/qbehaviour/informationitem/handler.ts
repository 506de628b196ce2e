/*
 * Handles questions without anything to answer, where being seen is all that counts. Showing one
 * extracts the field for this from the HTML and returns a component that renders it again; once
 * its value is among the answers, the state becomes complete.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import { UNKNOWN_STATE } from '@/core/features/question/constants';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord, CoreQuestionStateInfo } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';

/** There is only something to be seen. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourInformationItemHandlerService implements CoreQuestionBehaviourHandler {
  name = 'AddonQbehaviourInformationItem';
  type = 'informationitem';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  determineNewState(
    _component: string,
    _attemptId: number,
    { answers, state }: CoreQuestionRecord,
  ): CoreQuestionStateInfo {
    return CoreQuestion.getState(answers?.['-seen'] ? 'complete' : state || 'todo') ?? UNKNOWN_STATE;
  }

  async handleQuestion(question: CoreQuestionRecord): Promise<Type<unknown>[] | undefined> {
    if (!CoreQuestionHelper.extractQbehaviourSeenInput(question)) return undefined;
    return [(await import('./components.module')).AddonQbehaviourInformationItemComponent];
  }
}

export const AddonQbehaviourInformationItemHandler = makeSingletonProxy(AddonQbehaviourInformationItemHandlerService);
