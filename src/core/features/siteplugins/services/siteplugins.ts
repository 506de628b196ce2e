import { Injectable } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreApp } from '@/core/services/app';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreLang } from '@/core/services/lang';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { SITE_PLUGINS_COMPONENT, UPDATE_COURSE_CONTENT } from '../constants';
import type {
  CoreSitePluginsArgs,
  CoreSitePluginsContent,
  CoreSitePluginsHandlerData,
  CoreSitePluginsLoadedHandler,
  CoreSitePluginsPlugin,
  CoreSitePluginsRestrict,
  CoreSitePluginsUseOtherData,
  CoreSitePluginsWSContent,
} from '../types';

export type * from '../types';

const CACHE_PREFIX = 'CoreSitePlugins:';

/** How long a new answer is waited for when there is an older one, in milliseconds. */
const ANSWER_PATIENCE = 1500;

/** How long plugins are waited for where the app can go on without them, in milliseconds. */
const PLUGINS_PATIENCE = 3000;

/** Finds what is stored, and leaves the site alone. */
const STORED: CoreSiteWSPreSets = {
  getFromCache: true,
  omitExpires: true,
  forceOffline: true,
  getCacheUsingCacheKey: true,
};

/**
 * Asks the site. When it takes long, its last answer will do for now.
 *
 * @param onLate Gets the new answer, should it come after that.
 */
export function readInTime<T>(
  read: (preSets: CoreSiteWSPreSets) => Promise<T>,
  onLate?: (answer: T) => void,
): Promise<T> {
  const answer = read({ getFromCache: false });
  const readStored = async (): Promise<T> => {
    const stored = await read(STORED);
    if (onLate) answer.then(onLate, () => undefined); // without a connection, no late answer comes
    return stored;
  };
  const lastAnswer = CoreUtils.timeoutPromise(answer, ANSWER_PATIENCE)
    .catch(readStored)
    .catch(() => answer);
  return Promise.race([answer, lastAnswer]);
}

/**
 * The plugins that a site brings to the app: what they are, what they answer, and which of their handlers are at work.
 */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsProvider {
  static readonly COMPONENT = SITE_PLUGINS_COMPONENT;
  static readonly UPDATE_COURSE_CONTENT = UPDATE_COURSE_CONTENT;

  /** Whether any was loaded in this run. Only a reload gets rid of them. */
  hasSitePluginsLoaded = false;
  /** Whether the plugins of a site have been loaded in this run. */
  sitePluginsFinishedLoading = false;

  private readonly logger = CoreLogger.getInstance('CoreSitePluginsProvider');
  private readonly sitePlugins = new Map<string, CoreSitePluginsLoadedHandler>();
  private readonly sitePluginPromises = new Map<string, Promise<void>>();
  private readonly moduleHandlerInstances = new Map<string, CoreCourseModuleHandler>();
  /** Resolved once the plugins of the current site are there. Absent while nobody looks for them. */
  private fetchPluginsDeferred?: CorePromisedValue<void>;
  /** The plugins for which the app has already waited as long as it should. */
  private latePlugins?: CorePromisedValue<void>;

  constructor() {
    CoreEvents.once(CoreEvents.SITE_PLUGINS_LOADED, () => {
      this.sitePluginsFinishedLoading = true;
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      if (!this.fetchPluginsDeferred) return;
      // otherwise, those who wait for the plugins would do so for ever
      this.fetchPluginsDeferred.resolve();
      this.fetchPluginsDeferred = new CorePromisedValue();
    });
  }

  // The plugins of a site.

  /** Those that are switched on. The site is asked each time, as long as it can be reached. */
  async getPlugins(siteId?: string): Promise<CoreSitePluginsPlugin[]> {
    const site = await CoreSites.getSite(siteId);
    const { plugins } = await readInTime((preSets) =>
      site.read<{ plugins: CoreSitePluginsPlugin[] }>(
        'tool_mobile_get_plugins_supporting_mobile',
        {},
        { ...preSets, cacheKey: this.getPluginsCacheKey() },
      ),
    );
    return plugins.filter((plugin) => this.isSitePluginEnabled(plugin, site));
  }

  isSitePluginEnabled(plugin: CoreSitePluginsPlugin, site: CoreSite): boolean {
    if (site.isFeatureDisabled(`sitePlugin_${plugin.component}_${plugin.addon}`) || !plugin.handlers) return false;
    const handlers = this.parseHandlers(plugin);
    return typeof handlers === 'object' && !!handlers && Object.keys(handlers).length > 0;
  }

  /** Reads once what a plugin adds to the app. */
  parseHandlers(plugin: CoreSitePluginsPlugin): CoreSitePluginsPlugin['parsedHandlers'] {
    plugin.parsedHandlers ??= CoreTextUtils.parseJSON<CoreSitePluginsPlugin['parsedHandlers']>(
      plugin.handlers ?? '',
      null,
      (error) => this.logger.error('Error parsing site plugin handlers', error),
    );
    return plugin.parsedHandlers;
  }

  getPluginsCacheKey(): string {
    return `${CACHE_PREFIX}plugins`;
  }

  // What plugins answer.

  /** Asks a method of a plugin. */
  async getContent(
    component: string,
    method: string,
    args: CoreSitePluginsArgs = {},
    preSets: CoreSiteWSPreSets = {},
    siteId?: string,
  ): Promise<CoreSitePluginsContent> {
    this.logger.debug(`Get content for component '${component}' and method '${method}'`);
    const site = await CoreSites.getSite(siteId);
    const allArgs = await this.addDefaultArgs(args, site);

    const pairs = CoreUtils.objectToArrayOfObjects<{ name: string; value: unknown }>(allArgs, 'name', 'value', true);
    const content = await site.read<CoreSitePluginsWSContent>(
      'tool_mobile_get_content',
      {
        component,
        method,
        args: pairs
          .filter(({ value }) => value !== undefined && value !== null)
          .map(({ name, value }) => ({ name, value: encode(value) })),
      },
      {
        updateFrequency: CoreSiteUpdateFrequency.OFTEN,
        ...preSets,
        cacheKey: this.getContentCacheKey(component, method, args),
        // The arguments contain the version of the app, and whether the screen is wide. After an update, or when the
        // device was turned, downloaded answers still have to be found offline.
        getEmergencyCacheUsingCacheKey: true,
      },
    );
    const otherdata = (content.otherdata ?? []).map(({ name, value }) => [name, decode(value)]);
    return { ...content, otherdata: Object.fromEntries(otherdata) as Record<string, unknown> };
  }

  /** Adds what every method is told about the app. Only the user may be another one. */
  async addDefaultArgs(args: CoreSitePluginsArgs, site: CoreSite): Promise<CoreSitePluginsArgs> {
    const { app_id: appid, versioncode, versionname, customurlscheme } = CoreConstants.CONFIG;
    const appismobile = CorePlatform.isMobile();
    return {
      ...args,
      userid: args['userid'] ?? site.getUserId(),
      appid,
      appversioncode: versioncode,
      appversionname: versionname,
      applang: await CoreLang.getCurrentLanguage('lms'),
      appcustomurlscheme: customurlscheme,
      appisdesktop: false,
      appismobile,
      appiswide: CoreApp.isWide(),
      appplatform: appismobile ? (CorePlatform.isIOS() ? 'ios' : 'android') : 'browser',
    };
  }

  getContentCacheKey(component: string, method: string, args: CoreSitePluginsArgs = {}): string {
    return `${CACHE_PREFIX}content:${component}:${method}:${CoreUtils.sortAndStringify(args)}`;
  }

  /** Has a method asked again the next time. */
  async invalidateContent(
    component: string,
    method: string,
    args?: CoreSitePluginsArgs,
    siteId?: string,
  ): Promise<void> {
    await invalidate(this.getContentCacheKey(component, method, args), siteId);
  }

  /** Whether sites can have plugins: all that the app supports. */
  isGetContentAvailable(): boolean {
    return true;
  }

  /**
   * Calls a web service that a template names. The key of the stored answer is written into `preSets`, so that it can
   * be read again later.
   */
  async callWS<T = unknown>(
    method: string,
    data: object = {},
    preSets: CoreSiteWSPreSets = {},
    siteId?: string,
  ): Promise<T> {
    preSets.cacheKey ||= this.getCallWSCacheKey(method, data);
    return (await CoreSites.getSite(siteId)).read<T>(method, data, preSets);
  }

  getCallWSCacheKey(method: string, data: object = {}): string {
    return `${this.getCallWSCommonCacheKey(method)}:${CoreUtils.sortAndStringify(data)}`;
  }

  getCallWSCommonCacheKey(method: string): string {
    return `${CACHE_PREFIX}ws:${method}`;
  }

  /**
   * Makes the answers to all calls of the function old, and not only this one: a download stores the same answers under
   * keys of its own.
   */
  async invalidateCallWS(
    method: string,
    _data?: object,
    { cacheKey }: CoreSiteWSPreSets = {},
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (cacheKey) await site.invalidateWsCacheForKey(cacheKey);
    else await site.invalidateWsCacheForKeyStartingWith(`${this.getCallWSCommonCacheKey(method)}:`);
  }

  /** Also reaches functions whose names begin with this one. */
  async invalidateAllCallWSForMethod(method: string, siteId?: string): Promise<void> {
    await invalidateStartingWith(this.getCallWSCommonCacheKey(method), siteId);
  }

  // What templates and scripts are given.

  /**
   * A copy of arguments, with data that the shown content came with.
   *
   * @param useOtherData Names of the data to add. None when it is not given, all with anything else.
   */
  loadOtherDataInArgs(
    args: CoreSitePluginsArgs = {},
    otherData: Record<string, unknown> = {},
    useOtherData?: CoreSitePluginsUseOtherData,
  ): CoreSitePluginsArgs {
    const copy = CoreUtils.clone(args);
    if (useOtherData === undefined) return copy;

    for (const name of Array.isArray(useOtherData) ? (useOtherData as string[]) : Object.keys(otherData)) {
      const value = otherData[name];
      copy[name] = typeof value === 'object' && value !== null ? JSON.stringify(value) : value;
    }
    return copy;
  }

  createDataForJS(
    initResult?: CoreSitePluginsContent | null,
    contentResult?: CoreSitePluginsContent | null,
  ): Record<string, unknown> {
    const describe = ({ templates, otherdata }: CoreSitePluginsContent, prefix: string): Record<string, unknown> => ({
      [`${prefix}_TEMPLATES`]: CoreUtils.objectToKeyValueMap(templates, 'id', 'html'),
      [`${prefix}_OTHERDATA`]: otherdata,
    });
    return {
      ...initResult?.jsResult,
      ...(initResult && describe(initResult, 'INIT')),
      ...(contentResult && describe(contentResult, 'CONTENT')),
    };
  }

  // Handlers that are at work.

  getHandlerUniqueName({ addon }: CoreSitePluginsPlugin, handlerName: string): string {
    return `${addon}_${handlerName}`;
  }

  setSitePluginHandler(name: string, handler: CoreSitePluginsLoadedHandler): void {
    this.sitePlugins.set(name, handler);
  }

  getSitePluginHandler(name: string): CoreSitePluginsLoadedHandler | undefined {
    return this.sitePlugins.get(name);
  }

  /**
   * What the init method behind a page has answered; of a page that no handler names, that of the plugin's first one.
   */
  findInitResult(component: string, method: string): CoreSitePluginsContent | undefined {
    const handlers = [...this.sitePlugins.values()].filter(
      ({ plugin, initResult }) => plugin.component === component && initResult,
    );
    return (
      (handlers.find(({ handlerSchema }) => handlerSchema.method === method) ?? handlers[0])?.initResult ?? undefined
    );
  }

  /** The plugins behind the handlers; one with several handlers comes several times. */
  getCurrentSitePluginList(): CoreSitePluginsPlugin[] {
    return [...this.sitePlugins.values()].map(({ plugin }) => plugin);
  }

  /**
   * What a plugin brings for a type of activities, such as "bigbluebuttonbn". The app's own handler may leave the type
   * to it.
   */
  getModuleHandlerInstance(modName: string): CoreCourseModuleHandler | undefined {
    return this.moduleHandlerInstances.get(modName);
  }

  setModuleHandlerInstance(modName: string, handler: CoreCourseModuleHandler): void {
    this.moduleHandlerInstances.set(modName, handler);
  }

  // How far the loading is.

  registerSitePluginPromise(component: string, promise: Promise<void>): void {
    this.sitePluginPromises.set(component, promise);
  }

  /** Whether a plugin of the site brings a component, like "format_tiles". */
  sitePluginPromiseExists(component: string): boolean {
    return this.sitePluginPromises.has(component);
  }

  /** Resolves once that plugin is loaded; rejects when it can't be. */
  async sitePluginLoaded(component: string): Promise<void> {
    await this.sitePluginPromises.get(component);
  }

  setPluginsLoaded(loaded = true): void {
    this.hasSitePluginsLoaded = loaded;
  }

  /** Tells that plugins are looked for at each login, from now on. */
  expectPlugins(): void {
    this.fetchPluginsDeferred ??= new CorePromisedValue();
  }

  setPluginsFetched(): void {
    this.fetchPluginsDeferred?.resolve();
  }

  /** Resolves once the plugins of the current site are there, if it has any. */
  async waitFetchPlugins(): Promise<void> {
    await this.fetchPluginsDeferred;
  }

  /**
   * Waits for them, but not long, and only once: a slow plugin keeps nobody from what the app has without it.
   *
   * @returns Whether they are there. If not, `SITE_PLUGINS_LOADED` tells when they are.
   */
  async giveTimeToFetchPlugins(): Promise<boolean> {
    const { fetchPluginsDeferred: plugins } = this;
    if (!plugins) return true;
    if (plugins !== this.latePlugins) await Promise.race([plugins, CoreUtils.wait(PLUGINS_PATIENCE)]);
    if (!plugins.isResolved()) this.latePlugins = plugins;
    return plugins.isResolved();
  }

  // For whom they are.

  /** @param restrictEnrolled Whether it is only for courses of the user. It is when absent. */
  async isHandlerEnabledForCourse(
    courseId: number,
    restrictEnrolled = true,
    restrict?: CoreSitePluginsRestrict,
  ): Promise<boolean> {
    if (restrict?.courses && !restrict.courses.includes(courseId)) return false;
    return !restrictEnrolled || CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId, true));
  }

  isHandlerEnabledForUser(userId: number, restrictCurrent = false, restrict?: CoreSitePluginsRestrict): boolean {
    if (restrictCurrent && userId !== CoreSites.getCurrentSite()?.getUserId()) return false;
    return !restrict?.users || restrict.users.includes(userId);
  }

  // Downloads.

  /** Brings to the device what a plugin wants to have there offline. */
  async prefetchFunctions(
    component: string,
    args: CoreSitePluginsArgs,
    { offlinefunctions }: CoreSitePluginsHandlerData,
    courseId?: number,
    module?: CoreCourseModuleData,
    prefetch = false,
    dirPath?: string,
    site: CoreSite | undefined = CoreSites.getCurrentSite(),
  ): Promise<void> {
    if (!site || !offlinefunctions) return;
    const siteId = site.getId();

    await Promise.all(
      Object.entries(offlinefunctions).map(async ([name, paramNames]) => {
        if (site.wsAvailable(name)) {
          const values = paramNames.map(
            (param) => [param, args[param] ?? this.getDownloadParam(component, param, courseId, module)] as const,
          );
          const params = paramNames.length
            ? Object.fromEntries(values.filter(([, value]) => value !== undefined))
            : args;
          await this.callWS(name, params, { cacheKey: this.getCallWSCacheKey(name, args) }, siteId);
          return;
        }

        const { files } = await this.getContent(
          component,
          name,
          getMethodArgs(args, site),
          { component, componentId: module?.id },
          siteId,
        );
        if (files?.length)
          await CoreFilepool.downloadOrPrefetchFiles(siteId, files, prefetch, false, component, module?.id, dirPath);
      }),
    );
  }

  /** Has all of that read again the next time. */
  async invalidateFunctions(
    component: string,
    args: CoreSitePluginsArgs,
    { offlinefunctions = {} }: CoreSitePluginsHandlerData,
    site: CoreSite,
  ): Promise<void> {
    await Promise.all(
      Object.keys(offlinefunctions).map((name) =>
        site.wsAvailable(name)
          ? this.invalidateCallWS(name, args, {}, site.getId())
          : this.invalidateContent(component, name, getMethodArgs(args, site), site.getId()),
      ),
    );
  }

  /** What the app knows of a parameter that a template names. */
  getDownloadParam(component: string, param: string, courseId = 0, module?: CoreCourseModuleData): unknown {
    if (param === 'courseids') return [courseId];
    return param === `${component}id` ? module?.instance : undefined;
  }
}

export const CoreSitePlugins = makeSingletonProxy(CoreSitePluginsProvider);

/**
 * Arguments for the key of a stored answer. The current user is left out, as every method gets it anyway: so a download
 * and the page with the same content share what is stored.
 */
function getMethodArgs({ userid, ...others }: CoreSitePluginsArgs, site: CoreSite): CoreSitePluginsArgs {
  return userid === undefined || userid === site.getUserId() ? others : { ...others, userid };
}

/** Methods take texts only, and the answer of a web service may be among their arguments. */
const encode = (value: unknown): unknown => (typeof value === 'object' ? JSON.stringify(value) : value);

/** Values of other data are texts, of which some hold JSON. */
function decode(value: unknown): unknown {
  return typeof value === 'string' && /^[{[]/.test(value) ? CoreTextUtils.parseJSON(value, value) : value;
}
