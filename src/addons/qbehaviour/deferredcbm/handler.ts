/*
 * Handles questions that want a certainty besides the answer. For a new state it hands over to
 * deferred feedback, which calls back into the two tests given here; they let the question type
 * judge the basic answers and look at the certainty themselves. To show a question, the choices
 * are extracted first, and the component is loaded if there are some.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord, CoreQuestionStateInfo } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourDeferredFeedbackHandler } from '../deferredfeedback/handler';

const CERTAINTY = '-certainty';

/** Graded at the end; an answer counts by how sure one was. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourDeferredCBMHandlerService implements CoreQuestionBehaviourHandler {
  name = 'AddonQbehaviourDeferredCBM';
  type = 'deferredcbm';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  determineNewState(
    component: string,
    attemptId: number,
    question: CoreQuestionRecord,
    componentId: string | number,
    siteId?: string,
  ): Promise<CoreQuestionStateInfo> {
    // The two tests replace the default ones, which only see basic answers and would miss a
    // certainty that is absent or has changed.
    return AddonQbehaviourDeferredFeedbackHandler.determineNewStateDeferred(
      component,
      attemptId,
      question,
      componentId,
      siteId,
      (...params) => this.isCompleteResponse(...params),
      (...params) => this.isSameResponse(...params),
    );
  }

  async handleQuestion(question: CoreQuestionRecord): Promise<Type<unknown>[] | undefined> {
    // This also puts the options and the selected certainty on the question, where the component
    // finds them.
    if (!CoreQuestionHelper.extractQbehaviourCBM(question)) return undefined;
    return [(await import('./components.module')).AddonQbehaviourDeferredCBMComponent];
  }

  /** An answer needs a certainty. */
  isCompleteResponse(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number {
    // The certainty is left out here, so that it can't pass for an answer while the real field is
    // blank.
    const complete = CoreQuestionDelegate.isCompleteResponse(
      question,
      CoreQuestion.getBasicAnswers(answers),
      component,
      componentId,
    );
    // A complete 'x' without a certainty drops from 1 to 0, which makes it 'invalid' if it is
    // gradable; with '2' it stays 1. A negative result, for what can't be told, passes unchanged.
    return complete > 0 && !answers[CERTAINTY] ? 0 : complete;
  }

  isSameResponse(
    question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    previousBasic: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
    currentBasic: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): boolean {
    // Going from certainty '1' to '2' with the same answer counts as a change, so the state is
    // determined anew.
    return (
      CoreQuestionDelegate.isSameResponse(question, previousBasic, currentBasic, component, componentId) &&
      previous[CERTAINTY] === current[CERTAINTY]
    );
  }
}

export const AddonQbehaviourDeferredCBMHandler = makeSingletonProxy(AddonQbehaviourDeferredCBMHandlerService);
