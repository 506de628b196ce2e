/*
 * Connects choices to the app: the route of their page, the database table for answers that wait,
 * and the handlers for courses, downloads, syncing and links. The schema is added to a list shared
 * with other modules, hence the multi provider. The handlers are registered in an app initializer,
 * so they are known before the app has finished starting. The page and the download code are left
 * to dynamic imports, which keeps them out of the start.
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
import { ADDON_MOD_CHOICE_COMPONENT, ADDON_MOD_CHOICE_PAGE_NAME, ADDON_MOD_CHOICE_PREFETCH } from './constants';
import { ADDON_MOD_CHOICE_SCHEMA } from './services/database';
import { AddonModChoiceIndexLinkHandler } from './services/handlers/index-link';
import { AddonModChoiceListLinkHandler } from './services/handlers/list-link';
import { AddonModChoiceModuleHandler } from './services/handlers/module';
import { AddonModChoiceSyncCronHandler } from './services/handlers/sync-cron';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_CHOICE_PAGE_NAME,
        // Loads the page's module when the router first needs this path.
        loadChildren: async () => (await import('./choice-lazy.module')).AddonModChoiceLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_CHOICE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModChoiceModuleHandler);
      // The constant is passed at once, while the handler itself is imported when the callback is
      // called.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_CHOICE_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModChoicePrefetchHandler,
        ),
      );
      // Without this, answers that wait on the device would not be taken up by the regular
      // background work.
      CoreCronDelegate.register(AddonModChoiceSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChoiceIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChoiceListLinkHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_CHOICE_COMPONENT);
    }),
  ],
})
export class AddonModChoiceModule {}
