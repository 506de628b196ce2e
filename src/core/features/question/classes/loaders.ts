import { InjectionToken, type Type } from '@angular/core';

/** Loads the module that gathers the handlers of a delegate. */
export type CoreQuestionHandlersLoader = () => Promise<Type<unknown>>;

/** What brings the types and the behaviours of questions to the app. */
export const CORE_QUESTION_TYPES_LOADER = new InjectionToken<CoreQuestionHandlersLoader>('CORE_QUESTION_TYPES_LOADER');
export const CORE_QUESTION_BEHAVIOURS_LOADER = new InjectionToken<CoreQuestionHandlersLoader>(
  'CORE_QUESTION_BEHAVIOURS_LOADER',
);
