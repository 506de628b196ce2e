/*
 * Makes the survey feature known to the app: its route, its database schema, and its handlers for
 * courses, downloads, synchronisation and links. The screen and the prefetch handler sit behind
 * dynamic imports, while the other handlers are loaded together with this module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_MOD_SURVEY_PAGE_NAME, ADDON_MOD_SURVEY_PREFETCH } from './constants';
import { ADDON_MOD_SURVEY_SCHEMA } from './services/database';
import { AddonModSurveyIndexLinkHandler } from './services/handlers/index-link';
import { AddonModSurveyListLinkHandler } from './services/handlers/list-link';
import { AddonModSurveyModuleHandler } from './services/handlers/module';
import { AddonModSurveySyncCronHandler } from './services/handlers/sync-cron';

/**
 * `multi` adds the schema to the list that other features fill under the same token.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_SURVEY_PAGE_NAME,
        // A static import of the page anywhere in this file would pull the screen into the code
        // that is loaded at start.
        loadChildren: async () => (await import('./survey-lazy.module')).AddonModSurveyLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_SURVEY_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // The initializer runs before Angular creates the root component, so the handlers are in
      // place by then. It returns no promise and so holds nothing up.
      CoreCourseModuleDelegate.registerHandler(AddonModSurveyModuleHandler);
      // Only the constant settings are needed here. The handler itself comes from the import
      // function.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_SURVEY_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModSurveyPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModSurveySyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonModSurveyIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModSurveyListLinkHandler);
    }),
  ],
})
export class AddonModSurveyModule {}
