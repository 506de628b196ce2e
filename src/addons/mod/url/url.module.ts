/*
 * Connects URL activities to the app at startup. The initializer registers handlers for the
 * activity itself, for two kinds of links and for prefetching, so that the delegates know them
 * before any screen asks. The page and the prefetch service are behind dynamic imports and load
 * later.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { ADDON_MOD_URL_PAGE_NAME, ADDON_MOD_URL_PREFETCH } from './constants';
import { AddonModUrlIndexLinkHandler } from './services/handlers/index-link';
import { AddonModUrlListLinkHandler } from './services/handlers/list-link';
import { AddonModUrlModuleHandler } from './services/handlers/module';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_URL_PAGE_NAME,
        // Keeps the page and its components out of the code that is loaded at startup.
        loadChildren: async () => (await import('./url-lazy.module')).AddonModUrlLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModUrlModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModUrlIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModUrlListLinkHandler);
      // The constants are passed at once and the class only as a function that imports it. The
      // loaded service copies the same constants onto itself, so both agree.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_URL_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModUrlPrefetchHandler,
        ),
      );
    }),
  ],
})
export class AddonModUrlModule {}
