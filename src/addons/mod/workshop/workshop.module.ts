/*
 * Adds the workshop activity to the app at start-up while leaving most of its code out of the
 * first download. The database schema joins those of other features through a `multi` provider,
 * and the initializer hands its handlers to the core delegates. Pages and prefetching sit behind
 * dynamic imports, so their code loads on first use. The initializer returns no promise, so
 * start-up waits for nothing here. Angular runs it only if the module belongs to the root
 * injector, not to a lazily loaded route.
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
import { ADDON_MOD_WORKSHOP_COMPONENT, ADDON_MOD_WORKSHOP_PAGE_NAME, ADDON_MOD_WORKSHOP_PREFETCH } from './constants';
import { ADDON_MOD_WORKSHOP_SCHEMA } from './services/database';
import { AddonModWorkshopIndexLinkHandler } from './services/handlers/index-link';
import { AddonModWorkshopListLinkHandler } from './services/handlers/list-link';
import { AddonModWorkshopModuleHandler } from './services/handlers/module';
import { AddonModWorkshopSyncCronHandler } from './services/handlers/sync-cron';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_WORKSHOP_PAGE_NAME,
        // A static import of this module anywhere in the eager code would pull the pages back into
        // the main bundle.
        loadChildren: async () => (await import('./workshop-lazy.module')).AddonModWorkshopLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_WORKSHOP_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModWorkshopModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_WORKSHOP_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModWorkshopPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModWorkshopSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModWorkshopIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModWorkshopListLinkHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_WORKSHOP_COMPONENT);
    }),
  ],
})
export class AddonModWorkshopModule {}
