import type { Type } from '@angular/core';
import { UNKNOWN_STATE } from '../constants';
import { CoreQuestion } from '../services/question';
import type { CoreQuestionRecord, CoreQuestionStateInfo } from '../types';
import type { CoreQuestionBehaviourHandler } from './behaviour-handler';

/** A behaviour under which the device can't tell what an answer leads to. */
export class CoreQuestionBehaviourBaseHandler implements CoreQuestionBehaviourHandler {
  name = 'CoreQuestionBehaviourBase';
  type = 'base';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  determineNewState(
    _component: string,
    _attemptId: number,
    { state }: CoreQuestionRecord,
  ): CoreQuestionStateInfo | Promise<CoreQuestionStateInfo> {
    return CoreQuestion.getState(state) ?? UNKNOWN_STATE;
  }

  handleQuestion(): undefined | Type<unknown>[] | Promise<Type<unknown>[] | undefined> {
    return undefined;
  }
}

/** Answers for behaviours that no handler knows, and for what handlers leave open. */
export class CoreQuestionBehaviourDefaultHandler extends CoreQuestionBehaviourBaseHandler {
  override name = 'CoreQuestionBehaviourDefault';
  override type = 'default';
}
