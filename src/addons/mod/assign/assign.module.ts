/*
 * Connects assignments to the rest of the app when it starts. The module adds the route,
 * contributes the database schema, and registers handlers for course modules, links, prefetching,
 * cron and push notifications. The pages and the prefetch handler come through dynamic imports, so
 * a static import of either from here would pull them into the code loaded at startup.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_MOD_ASSIGN_COMPONENT, ADDON_MOD_ASSIGN_PAGE_NAME, ADDON_MOD_ASSIGN_PREFETCH } from './constants';
import { ADDON_MOD_ASSIGN_SCHEMA } from './services/database';
import { AddonModAssignIndexLinkHandler } from './services/handlers/index-link';
import { AddonModAssignListLinkHandler } from './services/handlers/list-link';
import { AddonModAssignModuleHandler } from './services/handlers/module';
import { AddonModAssignPushClickHandler } from './services/handlers/push-click';
import { AddonModAssignSyncCronHandler } from './services/handlers/sync-cron';

/**
 * `multi: true` makes the schemas one entry among several under the token, so other modules can
 * provide theirs beside it. Each entry is itself an array.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_ASSIGN_PAGE_NAME,
        // Resolves to a module whose own routes come from its `buildRoutes(routes)` provider.
        loadChildren: async () => (await import('./assign-lazy.module')).AddonModAssignLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_ASSIGN_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // App initializers run before the root component is created, so these handlers are in place
      // before the first page shows.
      CoreCourseModuleDelegate.registerHandler(AddonModAssignModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModAssignIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModAssignListLinkHandler);
      // Only the constant is at hand here; the handler's class is reached through the callback.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_ASSIGN_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModAssignPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModAssignSyncCronHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonModAssignPushClickHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_ASSIGN_COMPONENT);
    }),
  ],
})
export class AddonModAssignModule {}
