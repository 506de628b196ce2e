/*
 * Makes packages known to the app while it starts: it adds the database tables to those of other
 * features and registers handlers with the delegates for modules, downloads, links, files and
 * background work. The pages and the real prefetch handler are behind dynamic imports, and load
 * when they are first needed. A static import of either one in this place would pull it into the
 * code that the app loads at the start.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { ADDON_MOD_SCORM_COMPONENT, ADDON_MOD_SCORM_PAGE_NAME, ADDON_MOD_SCORM_PREFETCH } from './constants';
import { ADDON_MOD_SCORM_SCHEMA } from './services/database';
import { AddonModScormGradeLinkHandler } from './services/handlers/grade-link';
import { AddonModScormIndexLinkHandler } from './services/handlers/index-link';
import { AddonModScormListLinkHandler } from './services/handlers/list-link';
import { AddonModScormModuleHandler } from './services/handlers/module';
import { AddonModScormPlayerLinkHandler } from './services/handlers/player-link';
import { AddonModScormPluginFileHandler } from './services/handlers/plugin-file';
import { AddonModScormSyncCronHandler } from './services/handlers/sync-cron';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_SCORM_PAGE_NAME,
        // Runs when a route below this path is first opened; the router keeps the loaded routes
        // for later visits.
        loadChildren: async () => (await import('./scorm-lazy.module')).AddonModScormLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_SCORM_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // The initializer returns nothing, so the app's start doesn't wait for anything
      // asynchronous. The registrations themselves are synchronous calls.
      CoreCourseModuleDelegate.registerHandler(AddonModScormModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_SCORM_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModScormPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModScormSyncCronHandler);
      [
        AddonModScormGradeLinkHandler,
        AddonModScormIndexLinkHandler,
        AddonModScormListLinkHandler,
        AddonModScormPlayerLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CorePluginFileDelegate.registerHandler(AddonModScormPluginFileHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_SCORM_COMPONENT);
    }),
  ],
})
export class AddonModScormModule {}
