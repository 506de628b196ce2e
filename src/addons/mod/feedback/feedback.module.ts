/*
 * Announces the feedback activity to the app when it starts. It adds the route, the database
 * tables and the handlers for the course page, downloads, background sync, links and push
 * notifications. The pages and the download code stay out of the first load and are imported when
 * they are needed.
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
import { ADDON_MOD_FEEDBACK_COMPONENT, ADDON_MOD_FEEDBACK_PAGE_NAME, ADDON_MOD_FEEDBACK_PREFETCH } from './constants';
import { ADDON_MOD_FEEDBACK_SCHEMA } from './services/database';
import { AddonModFeedbackIndexLinkHandler } from './services/handlers/index-link';
import { AddonModFeedbackListLinkHandler } from './services/handlers/list-link';
import { AddonModFeedbackModuleHandler } from './services/handlers/module';
import {
  AddonModFeedbackAnalysisLinkHandler,
  AddonModFeedbackCompleteLinkHandler,
  AddonModFeedbackPrintLinkHandler,
  AddonModFeedbackShowEntriesLinkHandler,
  AddonModFeedbackShowNonRespondentsLinkHandler,
} from './services/handlers/page-links';
import { AddonModFeedbackPushClickHandler } from './services/handlers/push-click';
import { AddonModFeedbackSyncCronHandler } from './services/handlers/sync-cron';

/**
 * The schema is one of several under the same token, hence multi: without it Angular would not
 * combine it with those of other modules. The handlers are registered in an app initializer, so
 * they are in place before the first page opens.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_FEEDBACK_PAGE_NAME,
        // The import has to stay inside the function. A static import of the module would pull all
        // the pages into the code that is loaded at the start.
        loadChildren: async () => (await import('./feedback-lazy.module')).AddonModFeedbackLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_FEEDBACK_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModFeedbackModuleHandler);
      // The settings hold what must be known at once: the name, the module type, the component and
      // the pattern for updates. The import brings the handler itself, so nothing else here may
      // import that file statically.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_FEEDBACK_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModFeedbackPrefetchHandler,
        ),
      );
      // Sends waiting answers in the background, without a feedback being open.
      CoreCronDelegate.register(AddonModFeedbackSyncCronHandler);
      // One handler for each kind of address, so that a link opens the page in the app that
      // belongs to it.
      [
        AddonModFeedbackIndexLinkHandler,
        AddonModFeedbackListLinkHandler,
        AddonModFeedbackAnalysisLinkHandler,
        AddonModFeedbackCompleteLinkHandler,
        AddonModFeedbackPrintLinkHandler,
        AddonModFeedbackShowEntriesLinkHandler,
        AddonModFeedbackShowNonRespondentsLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CorePushNotificationsDelegate.registerClickHandler(AddonModFeedbackPushClickHandler);
      // Uses the same component name as the activity component and the download settings;
      // reminders are matched by it.
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_FEEDBACK_COMPONENT);
    }),
  ],
})
export class AddonModFeedbackModule {}
