/*
 * Connects the user feature to the rest of the app. Routes and database schemas are contributed
 * through the module's imports and providers, while an initializer registers the handlers and a
 * listener as the app starts. The path `user` is used twice: at the root for completing the
 * profile, and inside the tabs of the main menu for the pages about a user. Page modules are
 * imported on demand, so that their code isn't loaded before a route needs it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { conditionalRoutes, ROOT_ROUTES } from '@/core/classes/routes';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreScreen } from '@/core/services/screen';
import { CoreEvents } from '@/core/singletons/events';
import { PARTICIPANTS_PAGE_NAME } from './constants';
import { PARTICIPANT_ROUTE } from './participant-route';
import { CoreUserCourseOptionHandler } from './services/handlers/course-option';
import { CoreUserProfileLinkHandler } from './services/handlers/profile-link';
import { CoreUserProfileMailHandler } from './services/handlers/profile-mail';
import { CoreUserSyncCronHandler } from './services/handlers/sync-cron';
import { CoreUserTagAreaHandler } from './services/handlers/tag-area';
import { CoreUserDelegate } from './services/user-delegate';
import { CoreUserHelper } from './services/user-helper';
import { USER_OFFLINE_SITE_SCHEMA, USER_SITE_SCHEMA } from './services/user/schema';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      { path: 'user', loadChildren: async () => (await import('./user-lazy.module')).CoreUserLazyModule },
    ]),
    CoreCourseIndexRoutingModule.forChild({
      children: [
        {
          path: PARTICIPANTS_PAGE_NAME,
          // The list is a child of the course's index, whereas on mobile the profile is added as a
          // sibling, so that it opens as a page of its own instead of inside the list.
          loadChildren: async () => (await import('./user-course-lazy.module')).CoreUserCourseLazyModule,
        },
      ],
      siblings: conditionalRoutes(
        [{ path: `${PARTICIPANTS_PAGE_NAME}/:userId`, ...PARTICIPANT_ROUTE }],
        () => CoreScreen.isMobile,
      ),
    }),
  ],
  providers: [
    ROOT_ROUTES.add([
      { path: 'user', loadChildren: async () => (await import('./user-app-lazy.module')).CoreUserAppLazyModule },
    ]),
    { provide: CORE_SITE_SCHEMAS, useValue: [USER_SITE_SCHEMA, USER_OFFLINE_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(CoreUserProfileMailHandler);
      CoreContentLinksDelegate.registerHandler(CoreUserProfileLinkHandler);
      CoreCronDelegate.register(CoreUserSyncCronHandler);
      CoreTagAreaDelegate.registerHandler(CoreUserTagAreaHandler);
      CoreCourseOptionsDelegate.registerHandler(CoreUserCourseOptionHandler);

      // This listener isn't removed, and serves whichever site the event names. `void` drops the
      // promise, so the event doesn't wait for the page to open.
      CoreEvents.on(CoreEvents.USER_NOT_FULLY_SETUP, ({ siteId }) => void CoreUserHelper.openCompleteProfile(siteId));
    }),
  ],
})
export class CoreUserModule {}
