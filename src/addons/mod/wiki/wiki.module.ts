/*
 * Connects the wiki activity to the app: its routes, its database schema, and the handlers through
 * which courses, downloads, background sync, links and tags reach it. The routes are added as
 * children of the main menu tabs, the schema joins a multi provider, and the handlers are
 * registered while the app starts. The pages and the prefetch handler sit behind dynamic imports,
 * whereas the other handlers are imported together with this module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_MOD_WIKI_COMPONENT, ADDON_MOD_WIKI_PAGE_NAME, ADDON_MOD_WIKI_PREFETCH } from './constants';
import { ADDON_MOD_WIKI_SCHEMA } from './services/database';
import { AddonModWikiCreateLinkHandler } from './services/handlers/create-link';
import { AddonModWikiEditLinkHandler } from './services/handlers/edit-link';
import { AddonModWikiIndexLinkHandler } from './services/handlers/index-link';
import { AddonModWikiListLinkHandler } from './services/handlers/list-link';
import { AddonModWikiModuleHandler } from './services/handlers/module';
import { AddonModWikiPageOrMapLinkHandler } from './services/handlers/page-or-map-link';
import { AddonModWikiSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModWikiTagAreaHandler } from './services/handlers/tag-area';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_WIKI_PAGE_NAME,
        // A static import of the lazy module anywhere in the start-up code would pull the wiki
        // pages in with it and undo this.
        loadChildren: async () => (await import('./wiki-lazy.module')).AddonModWikiLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_WIKI_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModWikiModuleHandler);
      // The class of the prefetch handler is named only inside `import()`, so registering it here
      // does not load it.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_WIKI_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModWikiPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModWikiSyncCronHandler);
      // The delegate learns of these handlers only through this list, so a new kind of wiki link
      // needs an entry here.
      [
        AddonModWikiIndexLinkHandler,
        AddonModWikiListLinkHandler,
        AddonModWikiCreateLinkHandler,
        AddonModWikiEditLinkHandler,
        AddonModWikiPageOrMapLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CoreTagAreaDelegate.registerHandler(AddonModWikiTagAreaHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_WIKI_COMPONENT);
    }),
  ],
})
export class AddonModWikiModule {}
