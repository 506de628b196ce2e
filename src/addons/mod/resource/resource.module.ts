/*
 * Connects file resources to the rest of the app at start-up. The main menu tabs get a route whose
 * page code is imported when the route is first visited. An app initializer hands the handlers for
 * course modules, links, prefetching and plugin files to their delegates. The prefetch handler is
 * the one that is registered through a lazy wrapper, so its class is fetched by a dynamic import.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { ADDON_MOD_RESOURCE_PAGE_NAME, ADDON_MOD_RESOURCE_PREFETCH } from './constants';
import { determineStatus } from './services/handlers/determine-status';
import { AddonModResourceIndexLinkHandler } from './services/handlers/index-link';
import { AddonModResourceListLinkHandler } from './services/handlers/list-link';
import { AddonModResourceModuleHandler } from './services/handlers/module';
import { AddonModResourcePluginFileHandler } from './services/handlers/plugin-file';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_RESOURCE_PAGE_NAME,
        loadChildren: async () => (await import('./resource-lazy.module')).AddonModResourceLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModResourceModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModResourceIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModResourceListLinkHandler);
      // The first argument holds what can be answered without the code of the handler. The handler
      // class takes the same `ADDON_MOD_RESOURCE_PREFETCH` and the same `determineStatus`, so a
      // change to either belongs in the shared source and not here, or the two would disagree.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          { ...ADDON_MOD_RESOURCE_PREFETCH, determineStatus, isEnabled: () => canDownloadFiles() },
          async () => (await import('./services/handlers/prefetch')).AddonModResourcePrefetchHandler,
        ),
      );
      CorePluginFileDelegate.registerHandler(AddonModResourcePluginFileHandler);
    }),
  ],
})
export class AddonModResourceModule {}
