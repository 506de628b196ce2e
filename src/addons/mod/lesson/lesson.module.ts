/*
 * Makes the lesson known to the app when it starts: its route, its database schemas and its
 * handlers for the course, downloads, syncing, links and notifications. The pages and the code for
 * downloads are left out of the start and imported when they are first needed. Handlers imported
 * at the top of the file are loaded with this module, so whatever they import in turn adds to the
 * start as well.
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
import { ADDON_MOD_LESSON_COMPONENT, ADDON_MOD_LESSON_PAGE_NAME, ADDON_MOD_LESSON_PREFETCH } from './constants';
import { ADDON_MOD_LESSON_SCHEMAS } from './services/database';
import { AddonModLessonGradeLinkHandler } from './services/handlers/grade-link';
import { AddonModLessonIndexLinkHandler } from './services/handlers/index-link';
import { AddonModLessonListLinkHandler } from './services/handlers/list-link';
import { AddonModLessonModuleHandler } from './services/handlers/module';
import { AddonModLessonPushClickHandler } from './services/handlers/push-click';
import { AddonModLessonReportLinkHandler } from './services/handlers/report-link';
import { AddonModLessonSyncCronHandler } from './services/handlers/sync-cron';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_LESSON_PAGE_NAME,
        // A static import of the lazy module anywhere in the code loaded at the start would undo
        // the splitting.
        loadChildren: async () => (await import('./lesson-lazy.module')).AddonModLessonLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: ADDON_MOD_LESSON_SCHEMAS, multi: true },
    provideAppInitializer(() => {
      // The callback returns nothing, so Angular doesn't wait for anything here. Registration has
      // to stay synchronous to be complete when the initializer is through.
      CoreCourseModuleDelegate.registerHandler(AddonModLessonModuleHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_LESSON_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModLessonPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModLessonSyncCronHandler);
      // The delegate takes one handler at a time, so a new kind of link needs its own entry in
      // this list.
      [
        AddonModLessonGradeLinkHandler,
        AddonModLessonIndexLinkHandler,
        AddonModLessonListLinkHandler,
        AddonModLessonReportLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CorePushNotificationsDelegate.registerClickHandler(AddonModLessonPushClickHandler);
      // Passes the same component name under which the lesson's answers and files are stored, so
      // changing that constant affects reminders too.
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_LESSON_COMPONENT);
    }),
  ],
})
export class AddonModLessonModule {}
