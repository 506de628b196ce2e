import { InjectionToken, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '../types';

type MaybePromise<T> = T | Promise<T>;

/** Modules of question types provide their handler under this. */
export const CORE_QUESTION_TYPES = new InjectionToken<CoreQuestionHandler[]>('CORE_QUESTION_TYPES');

/**
 * Knows a type of question. Where nothing else is said, answers are those of one question, by names without prefix,
 * and the component and its id are those of the activity, with the id of its course module.
 */
export interface CoreQuestionHandler extends CoreDelegateHandler {
  /** "qtype_" and the type as the site calls it. */
  type: string;

  /** The behaviour that counts for the question instead of the one that the activity prefers, if any. */
  getBehaviour?(question: CoreQuestionRecord, behaviour: string): string | undefined;
  /** What shows the question; it extends `CoreQuestionBaseComponent`. */
  getComponent?(question: CoreQuestionRecord): MaybePromise<Type<unknown> | undefined>;
  /** Key of the reason why the app can't send the answer, if it can't. */
  getPreventSubmitMessage?(question: CoreQuestionRecord): string | undefined;
  /** 1 when everything is answered that has to be, 0 when not, -1 when nobody can tell. */
  isCompleteResponse?(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number;
  /** 1 when there is something to be graded, 0 when not, -1 when nobody can tell. */
  isGradableResponse?(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number;
  isSameResponse?(
    question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): boolean;
  /**
   * Changes answers before they are sent or stored.
   *
   * @param answers All of the page, by their full names.
   * @param offline Whether they are stored on the device.
   */
  prepareAnswers?(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    offline: boolean,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): MaybePromise<void>;
  /** Whether stored answers fit the question as the site has it now. */
  validateSequenceCheck?(question: CoreQuestionRecord, offlineSequenceCheck: string): boolean;
  /** Files that the question needs beside those in its HTML. */
  getAdditionalDownloadableFiles?(question: CoreQuestionRecord, usageId?: number): CoreWSFile[] | undefined;
  /** Forgets what was only needed while the question was on the screen. */
  clearTmpData?(question: CoreQuestionRecord, component: string, componentId: string | number): MaybePromise<void>;
  deleteOfflineData?(
    question: CoreQuestionRecord,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): MaybePromise<void>;
  /** Changes stored answers before they are sent. */
  prepareSyncData?(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): MaybePromise<void>;
  /** What is wrong with stored answers. The site has said `onlineError` of those that it knows. */
  getValidationError?(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    onlineError: string | undefined,
    component: string,
    componentId: string | number,
  ): string | undefined;
}
