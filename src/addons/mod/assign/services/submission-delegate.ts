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
   * Whether the site has a version from `getSavedPlugin`. The texts of `plugin`, which is what the site has now, are
   * unfiltered, as they were written.
   */
  isOnSite?(plugin: AddonModAssignPlugin, version: AddonModAssignPlugin): MaybePromise<boolean>;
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
   * The plugin as the site will answer it, once it has the data that are stored on the device. By default, as it is now.
   */
  getSavedPlugin?(
    assign: AddonModAssignAssign,
    submission: AddonModAssignSubmission,
    plugin: AddonModAssignPlugin,
    offlineData: AddonModAssignOfflineSubmission,
    siteId?: string,
  ): MaybePromise<AddonModAssignPlugin>;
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
    'getSavedPlugin',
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

  async getSavedPlugin(...params: ParametersOf<'getSavedPlugin'>): Promise<AddonModAssignPlugin> {
    return (await this.ask<AddonModAssignPlugin>(params[2].type, 'getSavedPlugin', params)) ?? params[2];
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
    return !!(await this.ask<boolean>(params[0].type, 'isOnSite', params));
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
