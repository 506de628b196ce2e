/*
 * Makes the quiz known to the app at startup, while its pages and its prefetch handler are
 * imported later, on demand. The initializer hands one handler after another to the delegates that
 * deal with courses, links, notifications and background work. The database tables come in through
 * a provider instead.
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
import { ADDON_MOD_QUIZ_COMPONENT, ADDON_MOD_QUIZ_PAGE_NAME, ADDON_MOD_QUIZ_PREFETCH } from './constants';
import { ADDON_MOD_QUIZ_SCHEMAS } from './services/database';
import { AddonModQuizGradeLinkHandler } from './services/handlers/grade-link';
import { AddonModQuizIndexLinkHandler } from './services/handlers/index-link';
import { AddonModQuizListLinkHandler } from './services/handlers/list-link';
import { AddonModQuizModuleHandler } from './services/handlers/module';
import { AddonModQuizPushClickHandler } from './services/handlers/push-click';
import { AddonModQuizReviewLinkHandler } from './services/handlers/review-link';
import { AddonModQuizSyncCronHandler } from './services/handlers/sync-cron';

/**
 * With multi, the quiz's list of schemas joins those of other features under the same token;
 * without it, one would replace the other.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_QUIZ_PAGE_NAME,
        // A static import of this module anywhere in the startup code would pull the pages into
        // the first bundle again.
        loadChildren: async () => (await import('./quiz-lazy.module')).AddonModQuizLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: ADDON_MOD_QUIZ_SCHEMAS, multi: true },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModQuizModuleHandler);
      // Gets a function instead of the handler itself, so prefetch.ts isn't loaded just to
      // register it. What has to be known before comes from the constants.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_QUIZ_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModQuizPrefetchHandler,
        ),
      );
      [
        AddonModQuizGradeLinkHandler,
        AddonModQuizIndexLinkHandler,
        AddonModQuizListLinkHandler,
        AddonModQuizReviewLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CorePushNotificationsDelegate.registerClickHandler(AddonModQuizPushClickHandler);
      CoreCronDelegate.register(AddonModQuizSyncCronHandler);
      // Takes the component's name, not a handler as the calls above do.
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_QUIZ_COMPONENT);
    }),
  ],
})
export class AddonModQuizModule {}
