import { Injectable } from '@angular/core';
import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import { UNKNOWN_STATE } from '@/core/features/question/constants';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { CoreQuestionAnswerMap, CoreQuestionRecord, CoreQuestionStateInfo } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Tells whether answers are complete, in the way of `isCompleteResponse` of the types. */
export type AddonQbehaviourCompletenessTest = (
  question: CoreQuestionRecord,
  answers: CoreQuestionAnswerMap,
  component: string,
  componentId: string | number,
) => number;

/** Tells whether nothing has changed. Basic answers are those without the certainty and the like. */
export type AddonQbehaviourSameResponseTest = (
  question: CoreQuestionRecord,
  previous: CoreQuestionAnswerMap,
  previousBasic: CoreQuestionAnswerMap,
  current: CoreQuestionAnswerMap,
  currentBasic: CoreQuestionAnswerMap,
  component: string,
  componentId: string | number,
) => boolean;

/** Nothing is graded before the whole attempt is submitted. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourDeferredFeedbackHandlerService implements CoreQuestionBehaviourHandler {
  name = 'AddonQbehaviourDeferredFeedback';
  type = 'deferredfeedback';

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
    return this.determineNewStateDeferred(component, attemptId, question, componentId, siteId);
  }

  /** Determines the new state for other behaviours as well, which may bring tests of their own. */
  async determineNewStateDeferred(
    component: string,
    attemptId: number,
    question: CoreQuestionRecord,
    componentId: string | number,
    siteId?: string,
    isComplete?: AddonQbehaviourCompletenessTest,
    isSame?: AddonQbehaviourSameResponseTest,
  ): Promise<CoreQuestionStateInfo> {
    // without a record, the site's state counts
    const { state } = await CoreQuestion.getQuestion(component, attemptId, question.slot, siteId).catch(() => question);
    const current = CoreQuestion.getState(state) ?? UNKNOWN_STATE;
    if (current.finished || !current.active) return current;

    const answers = question.answers ?? {};
    const basic = CoreQuestion.getBasicAnswers(answers);
    if (state) {
      const rows = await CoreQuestion.getQuestionAnswers(component, attemptId, question.slot, false, siteId);
      const previous = CoreQuestion.convertAnswersArrayToObject(rows, true);
      const previousBasic = CoreQuestion.getBasicAnswers(previous);
      const isUnchanged = isSame
        ? isSame(question, previous, previousBasic, answers, basic, component, componentId)
        : CoreQuestionDelegate.isSameResponse(question, previousBasic, basic, component, componentId);
      // If nothing is stored, an answer that the user has just removed also looks unchanged, though the site still has
      // it. So a complete question is only left as it is if there are stored answers.
      if (isUnchanged && (rows.length || current.name !== 'complete')) return current;
    }

    const complete = isComplete
      ? isComplete(question, answers, component, componentId)
      : CoreQuestionDelegate.isCompleteResponse(question, basic, component, componentId);
    if (complete) return complete > 0 ? this.getState('complete') : UNKNOWN_STATE;

    const gradable = CoreQuestionDelegate.isGradableResponse(question, basic, component, componentId);
    if (gradable < 0) return UNKNOWN_STATE;
    return this.getState(gradable ? 'invalid' : 'todo');
  }

  private getState(name: string): CoreQuestionStateInfo {
    return CoreQuestion.getState(name)!;
  }
}

export const AddonQbehaviourDeferredFeedbackHandler = makeSingletonProxy(AddonQbehaviourDeferredFeedbackHandlerService);
