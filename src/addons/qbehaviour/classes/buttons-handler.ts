import type { Type } from '@angular/core';
import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';

/** A behaviour with buttons that ask the site to look at the answer. What it leads to is only known there. */
export abstract class AddonQbehaviourButtonsHandler implements CoreQuestionBehaviourHandler {
  abstract name: string;
  abstract type: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  handleQuestion(question: CoreQuestionRecord): undefined | Type<unknown>[] | Promise<Type<unknown>[] | undefined> {
    CoreQuestionHelper.extractQbehaviourButtons(question);
    return undefined;
  }
}
