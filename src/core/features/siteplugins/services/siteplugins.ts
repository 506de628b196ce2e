import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';

/** What others need to know of the plugins that a site brings to the app. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsProvider {
  /** Whether any was loaded in this run. Only a reload gets rid of them. */
  hasSitePluginsLoaded = false;
  /** Whether every plugin of the current site is loaded. */
  sitePluginsFinishedLoading = false;

  private readonly loading = new Map<string, Promise<void>>();

  /** Resolves once it is known which plugins the site has. */
  async waitFetchPlugins(): Promise<void> {
    // no site is asked for plugins yet
  }

  /** Whether a plugin of the site brings a component, like "format_tiles". */
  sitePluginPromiseExists(component: string): boolean {
    return this.loading.has(component);
  }

  /** Resolves once that plugin is loaded; rejects when it can't be. */
  async sitePluginLoaded(component: string): Promise<void> {
    await this.loading.get(component);
  }
}

export const CoreSitePlugins = makeSingletonProxy(CoreSitePluginsProvider);
