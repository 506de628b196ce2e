/*
 * Connects the database activity to the app while it starts: one initializer hands its handlers to
 * the app's delegates, which call them later for course modules, downloads, background sync, links
 * and tags. The pages and the prefetch handler come through dynamic imports, so their code is
 * fetched when first needed. The offline tables join the other site schemas through a multi
 * provider.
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
import { ADDON_MOD_DATA_COMPONENT, ADDON_MOD_DATA_PAGE_NAME, ADDON_MOD_DATA_PREFETCH } from './constants';
import { AddonModDataOfflineDbSchema } from './services/database';
import { AddonModDataApproveLinkHandler } from './services/handlers/approve-link';
import { AddonModDataDeleteLinkHandler } from './services/handlers/delete-link';
import { AddonModDataEditLinkHandler } from './services/handlers/edit-link';
import { AddonModDataIndexLinkHandler } from './services/handlers/index-link';
import { AddonModDataListLinkHandler } from './services/handlers/list-link';
import { AddonModDataModuleHandler } from './services/handlers/module';
import { AddonModDataShowLinkHandler } from './services/handlers/show-link';
import { AddonModDataSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModDataTagAreaHandler } from './services/handlers/tag-area';

/**
 * The dynamic import keeps the pages out of the code loaded at the start; the router calls this
 * function when it first needs the route.
 */
const loadPages = async () => (await import('./data-lazy.module')).AddonModDataLazyModule;

/**
 * Without `multi: true` this list of schemas would clash with those that other modules provide
 * under the same token, instead of being collected with them.
 */
@NgModule({
  imports: [CoreMainMenuTabRoutingModule.forChild([{ path: ADDON_MOD_DATA_PAGE_NAME, loadChildren: loadPages }])],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [AddonModDataOfflineDbSchema], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModDataModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_DATA_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModDataPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModDataSyncCronHandler);
      // Each kind of link has its own handler, and all six go to the same delegate.
      [
        AddonModDataIndexLinkHandler,
        AddonModDataListLinkHandler,
        AddonModDataApproveLinkHandler,
        AddonModDataDeleteLinkHandler,
        AddonModDataShowLinkHandler,
        AddonModDataEditLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CoreTagAreaDelegate.registerHandler(AddonModDataTagAreaHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_DATA_COMPONENT);
    }),
  ],
})
export class AddonModDataModule {}
