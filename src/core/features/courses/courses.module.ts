/*
 * Connects the courses feature to the rest of the app while it starts. It adds lazy routes for the
 * dashboard and the courses section to the main menu, and registers the handlers for menu entries,
 * links, push notifications and course reminders. The handler services are imported directly
 * because the routes need their page names, while the page modules come in through dynamic
 * imports.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import {
  CoreMainMenuHomeRoutingModule,
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuHomeDelegate } from '@/core/features/mainmenu/services/home-delegate';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { ApplicationInit } from '@/core/singletons';
import { CoreCoursesCourseLinkHandler } from './services/handlers/course-link';
import { CoreCoursesIndexLinkHandler } from './services/handlers/courses-index-link';
import { CoreDashboardHomeHandler, CoreDashboardHomeHandlerService } from './services/handlers/dashboard-home';
import { CoreCoursesDashboardLinkHandler } from './services/handlers/dashboard-link';
import { CoreCoursesEnrolPushClickHandler } from './services/handlers/enrol-push-click';
import { CoreCoursesMyCoursesLinkHandler } from './services/handlers/my-courses-link';
import {
  CoreCoursesMyCoursesMainMenuHandler,
  CoreCoursesMyCoursesMainMenuHandlerService,
} from './services/handlers/my-courses-mainmenu';
import { CoreCoursesRequestPushClickHandler } from './services/handlers/request-push-click';

/**
 * The same routes are given to the main menu and to its tabs below. The path is the page name of
 * the menu handler, which keeps the menu entry and the route in step.
 */
const COURSES_ROUTES = [
  {
    path: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME,
    loadChildren: async () => (await import('./courses-lazy.module')).CoreCoursesLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuHomeRoutingModule.forChild([
      {
        path: CoreDashboardHomeHandlerService.PAGE_NAME,
        loadChildren: async () => (await import('./dashboard-lazy.module')).CoreCoursesDashboardLazyModule,
      },
    ]),
    CoreMainMenuRoutingModule.forChild(COURSES_ROUTES),
    CoreMainMenuTabRoutingModule.forChild(COURSES_ROUTES),
  ],
  providers: [
    provideAppInitializer(() => {
      // Angular runs this callback before it creates the root component, so the handlers are
      // registered before the first page is shown. It returns nothing, so the start doesn't wait
      // for it.
      CoreMainMenuHomeDelegate.registerHandler(CoreDashboardHomeHandler);
      CoreMainMenuDelegate.registerHandler(CoreCoursesMyCoursesMainMenuHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesCourseLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesMyCoursesLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreCoursesDashboardLinkHandler);
      CorePushNotificationsDelegate.registerClickHandler(CoreCoursesEnrolPushClickHandler);
      CorePushNotificationsDelegate.registerClickHandler(CoreCoursesRequestPushClickHandler);

      // A tap on the reminder of a course opens the course.
      CoreLocalNotifications.registerClick<{ instanceId: number; siteId: string }>(
        'course',
        async ({ instanceId, siteId }) => {
          // The tap may be what starts the app, so the course waits until the start-up is done.
          // The site id comes from the notification, as the reminder needn't belong to the current
          // site.
          await ApplicationInit.donePromise;
          await CoreCourseHelper.getAndOpenCourse(instanceId, {}, siteId);
        },
      );
    }),
  ],
})
export class CoreCoursesModule {}
