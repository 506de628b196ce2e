/*
 * Hooks folders into the app at startup: it adds their route to the tabs of the main menu and
 * registers their handlers with the delegates for activities, links, downloads and files. The
 * screens and the download code stay behind dynamic imports, so they don't load together with this
 * module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { ADDON_MOD_FOLDER_PAGE_NAME, ADDON_MOD_FOLDER_PREFETCH } from './constants';
import { AddonModFolderIndexLinkHandler } from './services/handlers/index-link';
import { AddonModFolderListLinkHandler } from './services/handlers/list-link';
import { AddonModFolderModuleHandler } from './services/handlers/module';
import { AddonModFolderPluginFileHandler } from './services/handlers/plugin-file';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_FOLDER_PAGE_NAME,
        // Runs when a path below this one is opened. A static import would pull the page and its
        // components into the startup code.
        loadChildren: async () => (await import('./folder-lazy.module')).AddonModFolderLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModFolderModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModFolderIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModFolderListLinkHandler);
      // The settings are passed at once, the handler through a function that imports it. That
      // handler assigns the same constant to itself, so the two agree on name, component and
      // updates pattern.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_FOLDER_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModFolderPrefetchHandler,
        ),
      );
      CorePluginFileDelegate.registerHandler(AddonModFolderPluginFileHandler);
    }),
  ],
})
export class AddonModFolderModule {}
