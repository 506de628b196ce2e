import { InjectionToken, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreQuestionRecord, CoreQuestionStateInfo } from '../types';

type MaybePromise<T> = T | Promise<T>;

/** Modules of behaviours provide their handler under this. */
export const CORE_QUESTION_BEHAVIOURS = new InjectionToken<CoreQuestionBehaviourHandler[]>('CORE_QUESTION_BEHAVIOURS');

/** Knows the rules by which questions are attempted: when they are graded, and what they show beside the answer. */
export interface CoreQuestionBehaviourHandler extends CoreDelegateHandler {
  /** The behaviour as the site calls it. */
  type: string;

  /** The state that a question reaches with its new `answers` on the device. */
  determineNewState?(
    component: string,
    attemptId: number,
    question: CoreQuestionRecord,
    componentId: string | number,
    siteId?: string,
  ): MaybePromise<CoreQuestionStateInfo | undefined>;
  /**
   * Takes what belongs to the behaviour out of the question's HTML. Answers the components to show below the question.
   */
  handleQuestion?(question: CoreQuestionRecord): MaybePromise<Type<unknown>[] | undefined>;
}
