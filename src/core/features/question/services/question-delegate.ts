/*
 * Passes requests about a question on to the handler for its type, with the default handler
 * filling in for whatever that handler doesn't implement. The public methods go through `ask`,
 * which adds the type's prefix and puts the question first among the parameters. Some methods wait
 * until the handlers are up to date; the synchronous ones answer from the handlers known at that
 * moment. Where a handler gives no answer, several methods supply a fixed one. Components are
 * shared between questions through a map of promises.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreQuestionAddonDelegate } from '../classes/addon-delegate';
import { CoreQuestionDefaultHandler } from '../classes/base-question-handler';
import { CORE_QUESTION_TYPES, type CoreQuestionHandler } from '../classes/question-handler';
import { CORE_QUESTION_TYPES_LOADER } from '../classes/loaders';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '../types';

export type { CoreQuestionHandler } from '../classes/question-handler';

/**
 * Leaves out the fields that `ask` must not call, as they hold data about a handler and not an
 * operation.
 */
type HandlerFunction = Exclude<keyof CoreQuestionHandler, 'name' | 'type' | 'priority'>;

/** Answers for the types of questions. What the functions mean is told in `CoreQuestionHandler`. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionDelegateService extends CoreQuestionAddonDelegate<CoreQuestionHandler> {
  protected override defaultHandler: CoreQuestionHandler = new CoreQuestionDefaultHandler();
  protected override featurePrefix = 'CoreQuestionDelegate_';
  protected override readonly workMethods = ['deleteOfflineData', 'prepareSyncData', 'validateSequenceCheck'] as const;

  /** Questions of one type wait together: each that waits by itself would have the whole app checked for changes. */
  private readonly components = new Map<CoreQuestionHandler, Promise<Type<unknown> | undefined>>();

  constructor() {
    super('CoreQuestionDelegate', CORE_QUESTION_TYPES_LOADER, CORE_QUESTION_TYPES);
  }

  getFullTypeName(type: string): string {
    // Handlers are registered under this form: a question of type `slider` is looked up as
    // `qtype_slider`.
    return `qtype_${type}`;
  }

  getTypeName({ type }: CoreQuestionRecord): string {
    return this.getFullTypeName(type);
  }

  /** Name of the handler for a type with its prefix; empty when there is none. */
  getHandlerName(type: string): string {
    return this.getHandler(type, true)?.name ?? '';
  }

  /** @param type Without prefix. */
  isQuestionSupported(type: string): boolean {
    return this.hasHandler(this.getFullTypeName(type), true);
  }

  /** The behaviour that counts for a question of an activity that prefers `behaviour`. */
  getBehaviourForQuestion(question: CoreQuestionRecord, behaviour: string): string {
    // An empty string counts as no answer too, so the preferred behaviour stays in force unless
    // the handler names another.
    return this.ask<string>('getBehaviour', question, behaviour) || behaviour;
  }

  /**
   * Gets the component from the handler, shared between questions where the handler's function
   * declares no parameters. Without a handler nothing is stored, so a type that gets its handler
   * later is looked up afresh.
   */
  async getComponentForQuestion(question: CoreQuestionRecord): Promise<Type<unknown> | undefined> {
    await this.whenHandlersUpdated();
    const getComponent = (): Promise<Type<unknown> | undefined> | undefined => this.ask('getComponent', question);
    const handler = this.getHandler(this.getTypeName(question), true);
    // what depends on the question can't be shared
    if (!handler || handler.getComponent?.length) return getComponent();

    // The key is the handler itself and not the type, so a handler that replaces another never
    // gets the component of the old one.
    let component = this.components.get(handler);
    if (!component) {
      component = Promise.resolve(getComponent());
      // Stored before it settles: if five questions of a type ask at once, the first calls the
      // handler and the other four get the same promise.
      this.components.set(handler, component);
      // Callers still see the failure, since they get `component` itself and not the promise that
      // `catch` returns.
      component.catch(() => this.components.delete(handler)); // the next question tries again
    }
    return component;
  }

  getPreventSubmitMessage(question: CoreQuestionRecord): string | undefined {
    return this.ask('getPreventSubmitMessage', question);
  }

  isCompleteResponse(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number {
    // -1 stands for no answer. A 0 from the handler is kept, because `??` replaces only null and
    // undefined.
    return this.ask<number>('isCompleteResponse', question, answers, component, componentId) ?? -1;
  }

  isGradableResponse(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number {
    return this.ask<number>('isGradableResponse', question, answers, component, componentId) ?? -1;
  }

  isSameResponse(
    question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): boolean {
    // Without an answer the responses count as different.
    return !!this.ask<boolean>('isSameResponse', question, previous, current, component, componentId);
  }

  /**
   * Handlers change `answers` in place; what they return is dropped. Callers must wait for the
   * promise before they use the map.
   */
  async prepareAnswersForQuestion(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    offline: boolean,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    await this.whenHandlersUpdated();
    await this.ask('prepareAnswers', question, answers, offline, component, componentId, siteId);
  }

  validateSequenceCheck(question: CoreQuestionRecord, offlineSequenceCheck: string): boolean {
    // No answer counts as a failed check.
    return !!this.ask<boolean>('validateSequenceCheck', question, offlineSequenceCheck);
  }

  getAdditionalDownloadableFiles(question: CoreQuestionRecord, usageId?: number): CoreWSFile[] {
    return this.ask<CoreWSFile[]>('getAdditionalDownloadableFiles', question, usageId) ?? [];
  }

  /**
   * Doesn't wait for the handlers to be updated, and hands back the handler's promise if there is
   * one.
   */
  clearTmpData(question: CoreQuestionRecord, component: string, componentId: string | number): void | Promise<void> {
    return this.ask('clearTmpData', question, component, componentId);
  }

  async deleteOfflineData(
    question: CoreQuestionRecord,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    await this.whenHandlersUpdated();
    await this.ask('deleteOfflineData', question, component, componentId, siteId);
  }

  async prepareSyncData(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    // As in `prepareAnswersForQuestion`, the result is whatever the handler has done to `answers`
    // by the time this resolves.
    await this.whenHandlersUpdated();
    await this.ask('prepareSyncData', question, answers, component, componentId, siteId);
  }

  getValidationError(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    onlineError: string | undefined,
    component: string,
    componentId: string | number,
  ): string | undefined {
    return this.ask('getValidationError', question, answers, onlineError, component, componentId);
  }

  /** Calls a function of the handler for the question's type, or else the default one. */
  private ask<Result>(
    operation: HandlerFunction,
    question: CoreQuestionRecord,
    ...params: unknown[]
  ): Result | undefined {
    const type = this.getTypeName(question);
    const params_ = [question, ...params];
    // Decided for each function: a handler with only `getComponent` still gets the default answer
    // to `isGradableResponse`. The empty type below stands for no handler of its own.
    if (this.hasFunction(type, operation)) return this.executeFunctionOnEnabled<Result>(type, operation, params_);
    return this.executeFunctionOnEnabled<Result>('', operation, params_);
  }
}

export const CoreQuestionDelegate = makeSingletonProxy(CoreQuestionDelegateService);
