import { Injectable } from '@angular/core';
import type { CoreCourseModuleHandler } from '@/core/features/course/services/course-module-delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** A plugin that a site brings. */
export interface CoreSitePluginsPlugin {
  addon: string;
  component: string;
  version: string;
}

/** What others need to know of the plugins that a site brings to the app. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsProvider {
  /** Whether any was loaded in this run. Only a reload gets rid of them. */
  hasSitePluginsLoaded = false;
  /** Whether every plugin of the current site is loaded. */
  sitePluginsFinishedLoading = false;

  private readonly loading = new Map<string, Promise<void>>();
  private readonly moduleHandlerInstances = new Map<string, CoreCourseModuleHandler>();

  /** Resolves once it is known which plugins the site has. */
  async waitFetchPlugins(): Promise<void> {
    // no site is asked for plugins yet
  }

  /** The plugins of the current site that are loaded. */
  getCurrentSitePluginList(): CoreSitePluginsPlugin[] {
    return []; // no site is asked for plugins yet
  }

  /** Whether a plugin of the site brings a component, like "format_tiles". */
  sitePluginPromiseExists(component: string): boolean {
    return this.loading.has(component);
  }

  /** Resolves once that plugin is loaded; rejects when it can't be. */
  async sitePluginLoaded(component: string): Promise<void> {
    await this.loading.get(component);
  }

  /** What a plugin brings for a type of activities, such as "bigbluebuttonbn". The app's own handler may leave the type to it. */
  getModuleHandlerInstance(modName: string): CoreCourseModuleHandler | undefined {
    return this.moduleHandlerInstances.get(modName);
  }

  setModuleHandlerInstance(modName: string, handler: CoreCourseModuleHandler): void {
    this.moduleHandlerInstances.set(modName, handler);
  }
}

export const CoreSitePlugins = makeSingletonProxy(CoreSitePluginsProvider);
