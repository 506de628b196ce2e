/*
 * Ties the forum into the app: its routes, its database schema and the handlers through which
 * other features reach it. Pages and the prefetch handler are loaded with import() when they are
 * needed, while the other handlers are part of the start. The two routes of the course contents
 * are given to both routing modules under opposite kinds of screen condition, so that a discussion
 * opens above the contents on a phone and beside them, as a child, on a tablet.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseContentsRoutingModule, routeAboveContents } from '@/core/features/course/course-routing.module';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreScreen } from '@/core/services/screen';
import {
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_PAGE_NAME,
  ADDON_MOD_FORUM_PREFETCH,
  ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
} from './constants';
import { ADDON_MOD_FORUM_SCHEMA } from './services/database';
import { AddonModForumDiscussionLinkHandler } from './services/handlers/discussion-link';
import { AddonModForumIndexLinkHandler } from './services/handlers/index-link';
import { AddonModForumListLinkHandler } from './services/handlers/list-link';
import { AddonModForumModuleHandler } from './services/handlers/module';
import { AddonModForumPostLinkHandler } from './services/handlers/post-link';
import { AddonModForumPushClickHandler } from './services/handlers/push-click';
import { AddonModForumSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModForumTagAreaHandler } from './services/handlers/tag-area';

/**
 * Shared by two routes, the one below the contents and the one with discussion in its path; the
 * module behind it is fetched on the first visit.
 */
const loadDiscussion = async () => (await import('./discussion-lazy.module')).AddonModForumDiscussionLazyModule;
const loadNewDiscussion = async () =>
  (await import('./new-discussion-lazy.module')).AddonModForumNewDiscussionLazyModule;

/** For a forum that stands among the contents of a course. */
const data = { discussionsPathPrefix: `${ADDON_MOD_FORUM_PAGE_NAME}/` };
/**
 * The router takes the first route that fits, so the path with new has to come first. Otherwise
 * mod_forum/new/1000 would first be tried as a discussion whose id is new.
 */
const CONTENTS_ROUTES: Routes = [
  { path: `${ADDON_MOD_FORUM_PAGE_NAME}/new/:timeCreated`, loadChildren: loadNewDiscussion, data },
  { path: `${ADDON_MOD_FORUM_PAGE_NAME}/:discussionId`, loadChildren: loadDiscussion, data },
];

/**
 * The path for a single discussion stands before the plain forum path, which matches by prefix and
 * would be tried first if it came earlier. The screen conditions are passed as functions instead
 * of values that are read once when the module is set up. The schema is provided with multi, so
 * that it joins those of other features and does not replace them.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
        loadChildren: async () => (await import('./search-lazy.module')).AddonModForumSearchLazyModule,
      },
      {
        path: `${ADDON_MOD_FORUM_PAGE_NAME}/discussion/:discussionId`,
        loadChildren: loadDiscussion,
        data: { swipeEnabled: false },
      },
      {
        path: ADDON_MOD_FORUM_PAGE_NAME,
        loadChildren: async () => (await import('./forum-lazy.module')).AddonModForumLazyModule,
      },
      routeAboveContents(conditionalRoutes(CONTENTS_ROUTES, () => CoreScreen.isMobile)),
    ]),
    CoreCourseContentsRoutingModule.forChild({
      children: conditionalRoutes(CONTENTS_ROUTES, () => CoreScreen.isTablet),
    }),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MOD_FORUM_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // Registered in an app initializer, which Angular runs during start-up, so the delegates
      // know the forum before the first page is opened.
      CoreCourseModuleDelegate.registerHandler(AddonModForumModuleHandler);
      // Only the constant is at hand from the start. The handler itself is imported by the
      // function, which keeps the code for downloads out of the first bundle.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_FORUM_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModForumPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModForumSyncCronHandler);
      [
        AddonModForumDiscussionLinkHandler,
        AddonModForumIndexLinkHandler,
        AddonModForumListLinkHandler,
        AddonModForumPostLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CoreTagAreaDelegate.registerHandler(AddonModForumTagAreaHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonModForumPushClickHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_FORUM_COMPONENT);
    }),
  ],
})
export class AddonModForumModule {}
