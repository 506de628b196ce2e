import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';

/** What others need to know of the plugins that a site brings to the app. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsProvider {
  /** Whether any was loaded in this run. Only a reload gets rid of them. */
  hasSitePluginsLoaded = false;
}

export const CoreSitePlugins = makeSingletonProxy(CoreSitePluginsProvider);
