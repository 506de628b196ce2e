import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreQuestionAddonDelegate } from '../classes/addon-delegate';
import { CoreQuestionBehaviourDefaultHandler } from '../classes/base-behaviour-handler';
import { CORE_QUESTION_BEHAVIOURS, type CoreQuestionBehaviourHandler } from '../classes/behaviour-handler';
import { CORE_QUESTION_BEHAVIOURS_LOADER } from '../classes/loaders';
import type { CoreQuestionRecord, CoreQuestionStateInfo } from '../types';
import { CoreQuestionDelegate } from './question-delegate';

export type { CoreQuestionBehaviourHandler } from '../classes/behaviour-handler';

/** Answers for the behaviours of questions. The type of a question may insist on a behaviour of its own. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionBehaviourDelegateService extends CoreQuestionAddonDelegate<CoreQuestionBehaviourHandler> {
  protected override defaultHandler: CoreQuestionBehaviourHandler = new CoreQuestionBehaviourDefaultHandler();
  protected override featurePrefix = 'CoreQuestionBehaviourDelegate_';

  constructor() {
    super('CoreQuestionBehaviourDelegate', CORE_QUESTION_BEHAVIOURS_LOADER, CORE_QUESTION_BEHAVIOURS);
  }

  /** The name of the enabled handler for a behaviour; empty when the app doesn't know it. */
  getHandlerName(behaviour: string): string {
    return this.getHandler(behaviour, true)?.name ?? '';
  }

  /** The state that a question reaches with its new `answers`. */
  async determineNewState(
    behaviour: string,
    component: string,
    attemptId: number,
    question: CoreQuestionRecord,
    componentId: string | number,
    siteId?: string,
  ): Promise<CoreQuestionStateInfo | undefined> {
    return this.ask<CoreQuestionStateInfo>('determineNewState', behaviour, question, [
      component,
      attemptId,
      question,
      componentId,
      siteId,
    ]);
  }

  /**
   * Takes what belongs to the behaviour out of the question's HTML. Answers the components to show below the question.
   */
  async handleQuestion(behaviour: string, question: CoreQuestionRecord): Promise<Type<unknown>[] | undefined> {
    return this.ask<Type<unknown>[]>('handleQuestion', behaviour, question, [question]);
  }

  isBehaviourSupported(behaviour: string): boolean {
    return this.hasHandler(behaviour, true);
  }

  private async ask<Result>(
    operation: 'determineNewState' | 'handleQuestion',
    preferred: string,
    question: CoreQuestionRecord,
    params: unknown[],
  ): Promise<Result | undefined> {
    await Promise.all([this.whenHandlersUpdated(), CoreQuestionDelegate.whenHandlersUpdated()]);
    const behaviour = CoreQuestionDelegate.getBehaviourForQuestion(question, preferred);
    return this.executeFunctionOnEnabled<Promise<Result | undefined>>(
      this.hasFunction(behaviour, operation) ? behaviour : '',
      operation,
      params,
    );
  }
}

export const CoreQuestionBehaviourDelegate = makeSingletonProxy(CoreQuestionBehaviourDelegateService);
