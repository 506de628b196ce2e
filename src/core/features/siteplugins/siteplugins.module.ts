import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import {
  CoreMainMenuHomeRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSitePreferencesRoutingModule } from '@/core/features/settings/settings-site-routing.module';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { SITE_PLUGINS_PAGE } from './constants';
import { CoreSitePlugins } from './services/siteplugins';

const pluginPage = async () => (await import('./plugin-lazy.module')).CoreSitePluginsPluginLazyModule;
const CONTENT_ROUTES: Routes = [
  { path: `${SITE_PLUGINS_PAGE}/content/:component/:method/:hash`, loadChildren: pluginPage },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: `${SITE_PLUGINS_PAGE}/module/:courseId/:cmId`,
        loadChildren: async () => (await import('./module-lazy.module')).CoreSitePluginsModuleLazyModule,
      },
      ...CONTENT_ROUTES,
    ]),
    CoreSitePreferencesRoutingModule.forChild(CONTENT_ROUTES),
    CoreMainMenuHomeRoutingModule.forChild([
      { path: `${SITE_PLUGINS_PAGE}/homecontent/:component/:method`, loadChildren: pluginPage },
    ]),
    CoreCourseIndexRoutingModule.forChild([
      {
        path: `${SITE_PLUGINS_PAGE}/:handlerUniqueName`,
        loadChildren: async () => (await import('./course-option-lazy.module')).CoreSitePluginsCourseOptionLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreSitePlugins.expectPlugins();
      CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => void loadPluginsOf(siteId));
    }),
  ],
})
export class CoreSitePluginsModule {}

/** Brings the plugins of a site to the app. What that takes is loaded only when the site has some. */
async function loadPluginsOf(siteId: string): Promise<void> {
  try {
    const plugins = await CoreSitePlugins.getPlugins(siteId).catch(() => []); // a site that can't tell has none
    if (!plugins.length || !CoreSites.isCurrentSite(siteId)) return;

    const { CoreSitePluginsHelper } = await import('./services/siteplugins-helper');
    if (!CoreSites.isCurrentSite(siteId)) return; // another account has been opened meanwhile
    try {
      await CoreSitePluginsHelper.loadSitePlugins(plugins);
    } finally {
      // also after an error, as the other plugins have been loaded
      CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, siteId);
    }
  } catch (error) {
    CoreLogger.getInstance('CoreSitePluginsHelperProvider').error('Error loading site plugins', error);
  } finally {
    // otherwise, another site is open by now, whose own plugins are awaited
    if (CoreSites.isCurrentSite(siteId)) CoreSitePlugins.setPluginsFetched();
  }
}
