/*
 * Connects books to the app at startup: it adds the route of the book screens, contributes a
 * database schema, and registers handlers for course modules, links, prefetching and tags. The
 * screens and the prefetch handler sit behind dynamic imports, so this module does not pull them
 * in itself.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { ADDON_MOD_BOOK_PAGE_NAME, ADDON_MOD_BOOK_PREFETCH } from './constants';
import { ADDON_MOD_BOOK_SCHEMA } from './services/database';
import { AddonModBookIndexLinkHandler } from './services/handlers/index-link';
import { AddonModBookListLinkHandler } from './services/handlers/list-link';
import { AddonModBookModuleHandler } from './services/handlers/module';
import { AddonModBookTagAreaHandler } from './services/handlers/tag-area';

/**
 * The schema is provided with `multi`, which adds it to the list under that token instead of
 * claiming the token for this feature.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_BOOK_PAGE_NAME,
        // The import resolves to the whole file, so the module class has to be picked out for the
        // router.
        loadChildren: async () => (await import('./book-lazy.module')).AddonModBookLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_BOOK_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModBookModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBookIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBookListLinkHandler);
      // Only the settings are handed over directly; the handler class comes from a function that
      // imports it. `isEnabled` is a function too, so `canDownloadFiles` is evaluated when it is
      // asked and not at registration.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          { ...ADDON_MOD_BOOK_PREFETCH, isEnabled: () => canDownloadFiles() },
          async () => (await import('./services/handlers/prefetch')).AddonModBookPrefetchHandler,
        ),
      );
      CoreTagAreaDelegate.registerHandler(AddonModBookTagAreaHandler);
    }),
  ],
})
export class AddonModBookModule {}
