/*
 * Makes content packages known to the app when it starts. It adds the route of their screens to
 * the tabs of the main menu and registers handlers for the module, its links, its downloads and
 * its files. The screens and the prefetch handler are imported later, when they are needed, while
 * the other handlers are loaded with this module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { ADDON_MOD_IMSCP_PAGE_NAME, ADDON_MOD_IMSCP_PREFETCH } from './constants';
import { AddonModImscpIndexLinkHandler } from './services/handlers/index-link';
import { AddonModImscpListLinkHandler } from './services/handlers/list-link';
import { AddonModImscpModuleHandler } from './services/handlers/module';
import { AddonModImscpPluginFileHandler } from './services/handlers/plugin-file';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_IMSCP_PAGE_NAME,
        // The router calls this when a path under mod_imscp is first visited.
        loadChildren: async () => (await import('./imscp-lazy.module')).AddonModImscpLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      // Registered in an initializer, so that the delegates have the handlers before the first
      // screen appears.
      CoreCourseModuleDelegate.registerHandler(AddonModImscpModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModImscpIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModImscpListLinkHandler);
      // The delegate gets the settings and the check for downloads at once. The real handler is
      // behind the second argument, a function that imports it on demand.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          { ...ADDON_MOD_IMSCP_PREFETCH, isEnabled: () => canDownloadFiles() },
          async () => (await import('./services/handlers/prefetch')).AddonModImscpPrefetchHandler,
        ),
      );
      CorePluginFileDelegate.registerHandler(AddonModImscpPluginFileHandler);
    }),
  ],
})
export class AddonModImscpModule {}
