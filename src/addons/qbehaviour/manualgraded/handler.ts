/*
 * Treats answers that a person grades like those of deferred feedback, whose handler determines
 * the new state. There is no `handleQuestion`, so this behaviour adds nothing below a question.
 */
import { Injectable } from '@angular/core';
import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import type { CoreQuestionRecord, CoreQuestionStateInfo } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourDeferredFeedbackHandler } from '../deferredfeedback/handler';

/** Somebody grades the answer. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourManualGradedHandlerService implements CoreQuestionBehaviourHandler {
  name = 'AddonQbehaviourManualGraded';
  type = 'manualgraded';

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
    // No tests are passed along, so the question type alone decides, by the basic answers, whether
    // a response is complete or unchanged.
    return AddonQbehaviourDeferredFeedbackHandler.determineNewStateDeferred(
      component,
      attemptId,
      question,
      componentId,
      siteId,
    );
  }
}

export const AddonQbehaviourManualGradedHandler = makeSingletonProxy(AddonQbehaviourManualGradedHandlerService);
