import type { Type } from '@angular/core';
import { CoreQuestionBehaviourDelegateService } from './services/behaviour-delegate';
import { CoreQuestionProvider } from './services/question';
import { CoreQuestionDelegateService } from './services/question-delegate';
import { CoreQuestionHelperProvider } from './services/question-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_QUESTION_SERVICES: Type<unknown>[] = [
  CoreQuestionProvider,
  CoreQuestionDelegateService,
  CoreQuestionBehaviourDelegateService,
  CoreQuestionHelperProvider,
];
