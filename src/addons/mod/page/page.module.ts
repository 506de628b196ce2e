/*
 * Makes page activities known to the app. It adds their route to the tabs of the main menu and,
 * while the app initialises, registers handlers for the module, its links, its downloads and its
 * files. The screen and the code that downloads pages are imported on demand, so neither has to be
 * loaded at the start.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { ADDON_MOD_PAGE_PAGE_NAME, ADDON_MOD_PAGE_PREFETCH } from './constants';
import { AddonModPageIndexLinkHandler } from './services/handlers/index-link';
import { AddonModPageListLinkHandler } from './services/handlers/list-link';
import { AddonModPageModuleHandler } from './services/handlers/module';
import { AddonModPagePluginFileHandler } from './services/handlers/plugin-file';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_PAGE_PAGE_NAME,
        loadChildren: async () => (await import('./page-lazy.module')).AddonModPageLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModPageModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModPageIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModPageListLinkHandler);
      // The settings and the check are available at once, while the handler itself is imported
      // later. The spread makes a copy, so `isEnabled` isn't added to the shared constant, which
      // the real handler assigns to itself.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          { ...ADDON_MOD_PAGE_PREFETCH, isEnabled: () => canDownloadFiles() },
          async () => (await import('./services/handlers/prefetch')).AddonModPagePrefetchHandler,
        ),
      );
      CorePluginFileDelegate.registerHandler(AddonModPagePluginFileHandler);
    }),
  ],
})
export class AddonModPageModule {}
