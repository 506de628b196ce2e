/*
 * Makes the activity known to the app: its route, its database schema, and its handlers for the
 * course, links, downloads and synchronisation. The handlers are registered while Angular starts
 * the app. The pages and the prefetch handler stay behind dynamic imports, so their code is loaded
 * only when it is asked for.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_MOD_H5PACTIVITY_PAGE_NAME, ADDON_MOD_H5PACTIVITY_PREFETCH } from './constants';
import { ADDON_MOD_H5PACTIVITY_SCHEMA } from './services/database';
import { AddonModH5PActivityIndexLinkHandler } from './services/handlers/index-link';
import { AddonModH5PActivityModuleHandler } from './services/handlers/module';
import { AddonModH5PActivityReportLinkHandler } from './services/handlers/report-link';
import { AddonModH5PActivitySyncCronHandler } from './services/handlers/sync-cron';

/**
 * With `multi`, the schema joins the others under the same token instead of standing in for them.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_H5PACTIVITY_PAGE_NAME,
        // The index component starts its report addresses with the same page name constant, so
        // both follow when it changes.
        loadChildren: async () => (await import('./h5pactivity-lazy.module')).AddonModH5PActivityLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_H5PACTIVITY_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModH5PActivityModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModH5PActivityIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModH5PActivityReportLinkHandler);
      // The settings are at hand without loading the handler itself. `isEnabled` asks the module
      // handler at each call, so downloads are on offer just when the activity is enabled, and not
      // as it was at registration.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          { ...ADDON_MOD_H5PACTIVITY_PREFETCH, isEnabled: () => AddonModH5PActivityModuleHandler.isEnabled() },
          async () => (await import('./services/handlers/prefetch')).AddonModH5PActivityPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModH5PActivitySyncCronHandler);
    }),
  ],
})
export class AddonModH5PActivityModule {}
