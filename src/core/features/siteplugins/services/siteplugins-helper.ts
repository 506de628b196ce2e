import { Injectable } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCompile } from '@/core/features/compile/services/compile';
import { EVENT_MY_COURSES_CHANGED } from '@/core/features/courses/constants';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreSitePluginsCourseRestrictedHandler } from '../classes/handlers/course-restricted-handler';
import { CoreSitePluginsRegistrations } from '../classes/registrations';
import { CoreSitePluginsStyles } from '../classes/styles';
import { HANDLER_DISABLED } from '../constants';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../types';
import { CoreSitePlugins, readInTime } from './siteplugins';

/** A handler that is for certain courses only. */
interface CourseRestrictHandler {
  plugin: CoreSitePluginsPlugin;
  handlerSchema: CoreSitePluginsHandlerData;
  handler: CoreSitePluginsCourseRestrictedHandler;
}

/** Turns what the plugins of a site declare into handlers that work. Loaded with the first site that has plugins. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsHelperProvider {
  private readonly logger = CoreLogger.getInstance('CoreSitePluginsHelperProvider');
  private readonly styles = new CoreSitePluginsStyles();
  private readonly registrations = new CoreSitePluginsRegistrations(this);
  private courseRestrictHandlers: Record<string, CourseRestrictHandler> = {};

  constructor() {
    CoreEvents.on(EVENT_MY_COURSES_CHANGED, ({ added, siteId }) => {
      if (added.length && siteId === CoreSites.getCurrentSiteId()) void this.reloadCourseRestrictHandlers();
    });
  }

  // Plugins

  /** Rejects at the end when one of them could not be loaded completely. */
  async loadSitePlugins(plugins: CoreSitePluginsPlugin[]): Promise<void> {
    this.courseRestrictHandlers = {};
    await CoreUtils.allPromises(
      plugins.map((plugin) => {
        const loading = this.loadSitePlugin(plugin);
        CoreSitePlugins.registerSitePluginPromise(plugin.component, loading);
        return loading;
      }),
    );
  }

  async loadSitePlugin(plugin: CoreSitePluginsPlugin): Promise<void> {
    this.logger.debug('Load site plugin:', plugin);
    const handlers = CoreSitePlugins.parseHandlers(plugin) ?? {};
    CoreSitePlugins.setPluginsLoaded(true);
    this.loadLangStrings(plugin);
    await CoreUtils.allPromises(
      Object.entries(handlers).map(([name, schema]) => this.registerHandler(plugin, name, schema)),
    );
  }

  loadLangStrings(plugin: CoreSitePluginsPlugin): void {
    plugin.parsedLang ??= CoreTextUtils.parseJSON<CoreSitePluginsPlugin['parsedLang']>(
      plugin.lang || '{}',
      null,
      (error) => this.logger.error('Error parsing site plugin lang', error),
    );
    const prefix = this.getPrefixForStrings(plugin.addon);
    Object.entries(plugin.parsedLang ?? {}).forEach(([lang, texts]) => {
      if (texts) CoreLang.addSitePluginsStrings(lang, texts, prefix); // sites write null for no texts
    });
  }

  /** What stands before the ids of a plugin's texts. */
  getPrefixForStrings(addon: string): string {
    return addon ? `plugin.${addon}.` : '';
  }

  /** Key of one of a plugin's texts. */
  getPrefixedString(addon: string, id: string): string {
    return this.getPrefixForStrings(addon) + id;
  }

  // Handlers

  /** Makes one of a plugin's handlers work, unless the plugin changes its mind. */
  async registerHandler(
    plugin: CoreSitePluginsPlugin,
    handlerName: string,
    handlerSchema: CoreSitePluginsHandlerData,
  ): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const uniqueName = CoreSitePlugins.getHandlerUniqueName(plugin, handlerName);
    try {
      const [initResult, css] = await Promise.all([
        this.executeHandlerInit(plugin, handlerSchema, true),
        this.styles.downloadStyles(uniqueName, handlerSchema, siteId).catch((error: unknown) => {
          // the plugin works without them
          this.logger.error('Error getting styles for plugin', handlerName, handlerSchema, error);
          return '';
        }),
      ]);
      if (initResult?.disabled) {
        this.logger.warn('Handler disabled by init function', plugin, handlerSchema);
        return;
      }
      if (css && handlerSchema.styles?.url) this.styles.loadStyles(uniqueName, handlerSchema.styles, css, siteId);

      if (await this.registrations.register({ uniqueName, plugin, handlerSchema, initResult })) {
        CoreSitePlugins.setSitePluginHandler(uniqueName, { plugin, handlerName, handlerSchema, initResult });
      }
    } catch (error) {
      this.logger.error(`${plugin.component} can't add "${handlerName}"`, error);
      const message = CoreTextUtils.getErrorMessageFromError(error) ?? '';
      throw new Error(`Error executing init method ${handlerSchema.init}: ${message}`, { cause: error });
    }
  }

  /**
   * @param isStart Whether others wait for the plugin. Then its last answer will do until the new one comes, should
   * that take long.
   */
  async executeHandlerInit(
    plugin: CoreSitePluginsPlugin,
    { init }: CoreSitePluginsHandlerData,
    isStart = false,
  ): Promise<CoreSitePluginsContent | null> {
    return init ? this.executeMethodAndJS(plugin, init, true, isStart) : null;
  }

  /**
   * Asks a method of a plugin, and runs the script that it answers. The site is asked each time, as long as it can be
   * reached.
   */
  async executeMethodAndJS(
    plugin: CoreSitePluginsPlugin,
    method: string,
    isInit = false,
    isStart = false,
  ): Promise<CoreSitePluginsContent> {
    const siteId = CoreSites.getCurrentSiteId();
    const read = (preSets: CoreSiteWSPreSets): Promise<CoreSitePluginsContent> =>
      CoreSitePlugins.getContent(plugin.component, method, {}, { ...preSets, deleteCacheIfWSError: isInit });
    if (!isStart) return this.runScript(plugin, method, await read({ getFromCache: false }), siteId);

    const late = new CorePromisedValue<CoreSitePluginsContent>();
    const content = await this.runScript(plugin, method, await readInTime(read, late.resolve), siteId);
    void late
      .then(async (newest) => {
        // changes the old content in place, as the handlers hold it
        if (!isSameContent(content, newest))
          Object.assign(content, await this.runScript(plugin, method, newest, siteId));
      })
      .catch((error: unknown) => this.logger.error(`Error in the late answer of ${plugin.component}/${method}`, error));
    return content;
  }

  /** Runs what a method has answered, and adds the result to the answer. */
  private async runScript(
    plugin: CoreSitePluginsPlugin,
    method: string,
    content: CoreSitePluginsContent,
    siteId: string,
  ): Promise<CoreSitePluginsContent> {
    if (!content.javascript) return content;

    const libraries = await CoreCompile.getLazyLibraries();
    // the user has gone to another site, where this script must not run
    if (!CoreSites.isCurrentSite(siteId)) return content;
    const context = { HANDLER_DISABLED };
    CoreCompile.injectLibraries(context, libraries);
    Object.assign(context, CoreSitePlugins.createDataForJS(content));

    content.jsResult = CoreCompile.executeJavascript(context, content.javascript, `${plugin.component}/${method}`);
    if ((content.jsResult as unknown) === HANDLER_DISABLED) content.disabled = true;
    return content;
  }

  // Courses

  /** Whenever the user gets more courses, the handler's plugin is asked again for which courses the handler is. */
  addCourseRestrictHandler(uniqueName: string, restricted: CourseRestrictHandler): void {
    this.courseRestrictHandlers[uniqueName] = restricted;
  }

  async reloadCourseRestrictHandlers(): Promise<void> {
    const restricted = Object.values(this.courseRestrictHandlers);
    if (!restricted.length) return;

    await Promise.all(
      restricted.map(async ({ plugin, handlerSchema, handler }) => {
        handler.updatingInit();
        try {
          handler.setInitResult(await this.executeHandlerInit(plugin, handlerSchema));
        } catch (error) {
          this.logger.error('Error reloading course restrict handler', error, plugin);
          handler.setInitResult(); // the old result stays
        }
      }),
    );
    CoreEvents.trigger(CoreEvents.SITE_PLUGINS_COURSE_RESTRICT_UPDATED);
  }
}

/** Whether a method has answered the same twice. */
const isSameContent = (...contents: [CoreSitePluginsContent, CoreSitePluginsContent]): boolean => {
  const [first, second] = contents.map(({ templates, javascript, otherdata, restrict }) =>
    JSON.stringify([templates, javascript, otherdata, restrict]),
  );
  return first === second;
};

export const CoreSitePluginsHelper = makeSingletonProxy(CoreSitePluginsHelperProvider);
