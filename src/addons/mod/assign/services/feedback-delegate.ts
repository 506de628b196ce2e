/*
 * Passes questions about a feedback plugin to the handler registered for its type. The constructor
 * registers the handlers; after that, most public methods take the type from the plugin they are
 * given and go through `ask`, which waits for the handlers to be updated before it calls one.
 * Where callers need a definite value, a missing answer becomes an empty list or false. The
 * methods that answer without a promise skip that wait, so their callers have to do it.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreDelegateWithDefaults } from '@/core/features/course/classes/delegate-with-defaults';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { feedbackHandlers } from '../feedback/handlers';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../types';
import { AddonModAssignDefaultFeedbackHandler } from './handlers/default-feedback';

/**
 * Handlers may answer directly or with a promise; the async `ask` turns both into a promise.
 */
type MaybePromise<T> = T | Promise<T>;

/** Knows one kind of feedback that teachers give. */
export interface AddonModAssignFeedbackHandler extends CoreDelegateHandler {
  /** As the site calls the plugin, such as "comments". */
  type: string;

  /** The component that shows the feedback, and lets teachers edit it. Without one, its text and files are shown. */
  getComponent?(plugin: AddonModAssignPlugin): MaybePromise<Type<unknown> | undefined>;
  /**
   * No answer counts as no files.
   */
  getPluginFiles?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): MaybePromise<CoreWSFile[]>;
  /**
   * Has to answer at once, because the delegate's getPluginName returns the result without
   * awaiting it.
   */
  getPluginName?(plugin: AddonModAssignPlugin): string;
  /**
   * Without this method, the delegate reports the data as unchanged.
   */
  hasDataChanged?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
    userId: number,
  ): MaybePromise<boolean>;
  /**
   * Whether the site already has what is in `pluginData`. That happens when a grade was sent and the answer got lost.
   */
  isOnSite?(plugin: AddonModAssignPlugin, pluginData: AddonModAssignPluginData): MaybePromise<boolean>;
  prefetch?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): MaybePromise<void>;
  /** Adds what the teacher has written to `pluginData`. */
  prepareFeedbackData?(
    assignId: number,
    userId: number,
    plugin: AddonModAssignPlugin,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
  ): MaybePromise<void>;
  /** Keeps what the teacher has written until the grade is saved. */
  saveDraft?(
    assignId: number,
    userId: number,
    plugin: AddonModAssignPlugin,
    data: unknown,
    siteId?: string,
  ): MaybePromise<void>;
  /**
   * The answer is untyped; whoever reads the draft has to know the shape that saveDraft was given.
   */
  getDraft?(assignId: number, userId: number, siteId?: string): MaybePromise<unknown>;
  discardDraft?(assignId: number, userId: number, siteId?: string): MaybePromise<void>;
}

/**
 * The handler methods that the delegate may call by name. A new member of the interface that isn't
 * a function has to be excluded here too, or ParametersOf no longer compiles.
 */
type HandlerFunction = Exclude<keyof AddonModAssignFeedbackHandler, 'name' | 'type' | 'priority' | 'isEnabled'>;
/**
 * The arguments of a handler method as a tuple, so that the delegate's methods follow the
 * interface. NonNullable is needed because the methods are optional.
 */
type ParametersOf<Name extends HandlerFunction> = Parameters<NonNullable<AddonModAssignFeedbackHandler[Name]>>;

/**
 * Calls the handlers of feedback plugins. Before the methods that don't answer a promise, await
 * `whenHandlersUpdated()`.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDelegateService extends CoreDelegateWithDefaults<AddonModAssignFeedbackHandler> {
  protected override featurePrefix = 'AddonModAssignFeedbackDelegate_';
  /**
   * Handlers are found by this property, which is why the calls below pass `plugin.type` and not a
   * handler's name.
   */
  protected override handlerNameProperty = 'type';
  protected override defaultHandler: AddonModAssignFeedbackHandler = AddonModAssignDefaultFeedbackHandler;
  protected override readonly workMethods = ['isOnSite'] as const;

  constructor() {
    super('AddonModAssignFeedbackDelegate');
    feedbackHandlers().forEach((handler) => this.registerHandler(handler));
  }

  isPluginSupported(type: string): boolean {
    // The second argument limits the search to enabled handlers, as in getHandlerName.
    return this.hasHandler(type, true);
  }

  /** Name of the enabled handler for a type. */
  getHandlerName(type: string): string | undefined {
    return this.getHandler(type, true)?.name;
  }

  getComponentForPlugin(plugin: AddonModAssignPlugin): Promise<Type<unknown> | undefined> {
    return this.ask(plugin.type, 'getComponent', [plugin]);
  }

  getPluginName(plugin: AddonModAssignPlugin): string | undefined {
    // Calls the handler directly instead of through `ask`, which would make the answer a promise.
    // It can be undefined, so callers need a fallback.
    return this.executeFunctionOnEnabled(plugin.type, 'getPluginName', [plugin]);
  }

  async getPluginFiles(...params: ParametersOf<'getPluginFiles'>): Promise<CoreWSFile[]> {
    // Index 2 is the plugin in the handler's parameters. If their order changes in the interface,
    // the index has to change with it, here and in the methods below.
    return (await this.ask<CoreWSFile[]>(params[2].type, 'getPluginFiles', params)) ?? [];
  }

  async prefetch(...params: ParametersOf<'prefetch'>): Promise<void> {
    await this.ask(params[2].type, 'prefetch', params);
  }

  async hasPluginDataChanged(...params: ParametersOf<'hasDataChanged'>): Promise<boolean> {
    return !!(await this.ask<boolean>(params[2].type, 'hasDataChanged', params));
  }

  async isPluginDataOnSite(...params: ParametersOf<'isOnSite'>): Promise<boolean> {
    // The plugin comes first in isOnSite, hence index 0. Without an answer the data counts as not
    // on the site.
    return !!(await this.ask<boolean>(params[0].type, 'isOnSite', params));
  }

  async preparePluginFeedbackData(...params: ParametersOf<'prepareFeedbackData'>): Promise<void> {
    // The result arrives as changes to the `pluginData` object in `params`, so callers have to
    // await this before they read or send it.
    await this.ask(params[2].type, 'prepareFeedbackData', params);
  }

  async saveFeedbackDraft(...params: ParametersOf<'saveDraft'>): Promise<void> {
    await this.ask(params[2].type, 'saveDraft', params);
  }

  getPluginDraftData<T>(
    assignId: number,
    userId: number,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): Promise<T | undefined> {
    // The plugin only selects the handler, which itself gets just the ids. T is the caller's claim
    // and isn't checked.
    return this.ask(plugin.type, 'getDraft', [assignId, userId, siteId]);
  }

  async discardPluginFeedbackData(
    assignId: number,
    userId: number,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): Promise<void> {
    await this.ask(plugin.type, 'discardDraft', [assignId, userId, siteId]);
  }

  /**
   * The types don't tie `params` to `name`, so each caller has to pass the arguments in the order
   * of that handler method.
   */
  private async ask<T>(type: string, name: HandlerFunction, params: readonly unknown[]): Promise<T | undefined> {
    // Has to come first: the lookup below only considers enabled handlers, and which ones are
    // enabled is settled by the update.
    await this.whenHandlersUpdated();
    return this.executeFunctionOnEnabled<MaybePromise<T>>(type, name, params);
  }
}

export const AddonModAssignFeedbackDelegate = makeSingletonProxy(AddonModAssignFeedbackDelegateService);
