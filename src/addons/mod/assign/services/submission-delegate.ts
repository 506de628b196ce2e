import { Injectable, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreDelegateWithDefaults } from '@/core/features/course/classes/delegate-with-defaults';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { submissionHandlers } from '../submission/handlers';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
  AddonModAssignSubmission,
} from '../types';
import type { AddonModAssignOfflineSubmission } from './assign-offline';
import { AddonModAssignDefaultSubmissionHandler } from './handlers/default-submission';

type MaybePromise<T> = T | Promise<T>;

/**
 * Knows one kind of work that people hand in. For methods that a handler doesn't have, the default handler is called.
 */
export interface AddonModAssignSubmissionHandler extends CoreDelegateHandler {
  /** As the site calls the plugin, such as "onlinetext". */
  type: string;

  canEditOffline?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
  ): MaybePromise<boolean>;
  /** Whether the user has not entered anything. */
  isEmpty?(assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): boolean;
  /** Deletes what an edit has left in memory or on the device when it is over. */
  clearTmpData?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
  ): void;
  /** Adds a copy of the content of an earlier attempt to `pluginData`. */
  copySubmissionData?(
    assign: AddonModAssignAssign,
    plugin: AddonModAssignPlugin,
    pluginData: AddonModAssignPluginData,
    userId?: number,
    siteId?: string,
  ): MaybePromise<void>;
  /** Deletes files and the like that are stored beside the offline record. */
  deleteOfflineData?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): MaybePromise<void>;
  /** The component that shows the work, or lets the user edit it. Without one, its text and files are shown. */
  getComponent?(plugin: AddonModAssignPlugin, edit?: boolean): MaybePromise<Type<unknown> | undefined>;
  getPluginFiles?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): MaybePromise<CoreWSFile[]>;
  getPluginName?(plugin: AddonModAssignPlugin): string;
  /** How many bytes have to be sent to copy an earlier attempt. */
  getSizeForCopy?(assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): MaybePromise<number>;
  /** How many bytes have to be sent to save an edit. */
  getSizeForEdit?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
  ): MaybePromise<number>;
  hasDataChanged?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
  ): MaybePromise<boolean>;
  isEnabledForEdit?(): MaybePromise<boolean>;
  /**
   * Whether the site already has what is stored on the device. That happens when work was sent and the answer got lost.
   * The texts of `plugin` are unfiltered, as they were written.
   */
  isOnSite?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): MaybePromise<boolean>;
  prefetch?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    siteId?: string,
  ): MaybePromise<void>;
  /** Adds an edit to `pluginData`. Its files are uploaded or, with `offline`, stored on the device. */
  prepareSubmissionData?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    inputData: AddonModAssignInputData,
    pluginData: AddonModAssignPluginData,
    offline?: boolean,
    userId?: number,
    siteId?: string,
  ): MaybePromise<void>;
  /** Uploads the files that are stored on the device, and adds them and the stored data to `pluginData`. */
  prepareSyncData?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    pluginData: AddonModAssignPluginData,
    siteId?: string,
  ): MaybePromise<void>;
  /**
   * Adds to `sentData`, a copy of the stored data, what is needed to recognise this version on the site later. By then,
   * the user may have changed the work and deleted files.
   */
  describeSentData?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    sentData: AddonModAssignPluginData,
    siteId?: string,
  ): MaybePromise<void>;
}

type HandlerFunction = Exclude<keyof AddonModAssignSubmissionHandler, 'name' | 'type' | 'priority' | 'isEnabled'>;
type ParametersOf<Name extends HandlerFunction> = Parameters<NonNullable<AddonModAssignSubmissionHandler[Name]>>;

/**
 * Calls the handlers of submission plugins. Before the methods that don't answer a promise, await
 * `whenHandlersUpdated()`.
 */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionDelegateService extends CoreDelegateWithDefaults<AddonModAssignSubmissionHandler> {
  protected override featurePrefix = 'AddonModAssignSubmissionDelegate_';
  protected override handlerNameProperty = 'type';
  protected override defaultHandler: AddonModAssignSubmissionHandler = AddonModAssignDefaultSubmissionHandler;
  protected override readonly workMethods = [
    'deleteOfflineData',
    'describeSentData',
    'isOnSite',
    'prepareSyncData',
  ] as const;

  constructor() {
    super('AddonModAssignSubmissionDelegate');
    submissionHandlers().forEach((handler) => this.registerHandler(handler));
  }

  /** The name of the enabled handler for a type; empty when the app doesn't know it. */
  getHandlerName(type: string): string {
    return this.getHandler(type, true)?.name ?? '';
  }

  async canPluginEditOffline(...params: ParametersOf<'canEditOffline'>): Promise<boolean> {
    return !!(await this.ask<boolean>(params[2].type, 'canEditOffline', params));
  }

  clearTmpData(...params: ParametersOf<'clearTmpData'>): void {
    this.executeFunctionOnEnabled(params[2].type, 'clearTmpData', params);
  }

  async copyPluginSubmissionData(...params: ParametersOf<'copySubmissionData'>): Promise<void> {
    await this.ask(params[1].type, 'copySubmissionData', params);
  }

  async deletePluginOfflineData(...params: ParametersOf<'deleteOfflineData'>): Promise<void> {
    await this.ask(params[2].type, 'deleteOfflineData', params);
  }

  async describePluginSentData(...params: ParametersOf<'describeSentData'>): Promise<void> {
    await this.ask(params[2].type, 'describeSentData', params);
  }

  getComponentForPlugin(plugin: AddonModAssignPlugin, edit?: boolean): Promise<Type<unknown> | undefined> {
    return this.ask(plugin.type, 'getComponent', [plugin, edit]);
  }

  async getPluginFiles(...params: ParametersOf<'getPluginFiles'>): Promise<CoreWSFile[]> {
    return (await this.ask<CoreWSFile[]>(params[2].type, 'getPluginFiles', params)) ?? [];
  }

  getPluginName(plugin: AddonModAssignPlugin): string | undefined {
    return this.executeFunctionOnEnabled(plugin.type, 'getPluginName', [plugin]);
  }

  async getPluginSizeForCopy(...params: ParametersOf<'getSizeForCopy'>): Promise<number> {
    return (await this.ask<number>(params[1].type, 'getSizeForCopy', params)) ?? 0;
  }

  async getPluginSizeForEdit(...params: ParametersOf<'getSizeForEdit'>): Promise<number> {
    return (await this.ask<number>(params[2].type, 'getSizeForEdit', params)) ?? 0;
  }

  async hasPluginDataChanged(...params: ParametersOf<'hasDataChanged'>): Promise<boolean> {
    return !!(await this.ask<boolean>(params[2].type, 'hasDataChanged', params));
  }

  isPluginSupported(type: string): boolean {
    return this.hasHandler(type, true);
  }

  async isPluginSupportedForEdit(type: string): Promise<boolean> {
    return !!(await this.ask<boolean>(type, 'isEnabledForEdit', []));
  }

  async isPluginDataOnSite(...params: ParametersOf<'isOnSite'>): Promise<boolean> {
    return !!(await this.ask<boolean>(params[2].type, 'isOnSite', params));
  }

  isPluginEmpty(assign: AddonModAssignAssign, plugin: AddonModAssignPlugin): boolean {
    return !!this.executeFunctionOnEnabled(plugin.type, 'isEmpty', [assign, plugin]);
  }

  async prefetch(...params: ParametersOf<'prefetch'>): Promise<void> {
    await this.ask(params[2].type, 'prefetch', params);
  }

  async preparePluginSubmissionData(...params: ParametersOf<'prepareSubmissionData'>): Promise<void> {
    await this.ask(params[2].type, 'prepareSubmissionData', params);
  }

  async preparePluginSyncData(...params: ParametersOf<'prepareSyncData'>): Promise<void> {
    await this.ask(params[2].type, 'prepareSyncData', params);
  }

  private async ask<T>(type: string, name: HandlerFunction, params: readonly unknown[]): Promise<T | undefined> {
    await this.whenHandlersUpdated();
    return this.executeFunctionOnEnabled<MaybePromise<T>>(type, name, params);
  }
}

export const AddonModAssignSubmissionDelegate = makeSingletonProxy(AddonModAssignSubmissionDelegateService);
