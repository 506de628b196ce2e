/*
 * Makes the blog known to the app: its route is added in three places, and its handlers are
 * registered with the delegates at start-up. The page itself is loaded later, when somebody goes
 * there.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { ADDON_BLOG_PAGE_NAME } from './constants';
import { AddonBlogCourseOptionHandler } from './services/handlers/course-option';
import { AddonBlogIndexLinkHandler } from './services/handlers/index-link';
import { AddonBlogMainMenuHandler } from './services/handlers/mainmenu';
import { AddonBlogTagAreaHandler } from './services/handlers/tag-area';
import { AddonBlogUserHandler } from './services/handlers/user';

/**
 * The import stands inside the function to keep the page out of the code that is loaded at start.
 * A static import of that module would undo this.
 */
const ROUTES = [
  { path: ADDON_BLOG_PAGE_NAME, loadChildren: async () => (await import('./blog-lazy.module')).AddonBlogLazyModule },
];

/**
 * One list serves the main menu tabs, the main menu and the course index, so a change to it shows
 * in all three.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(ROUTES),
    CoreMainMenuRoutingModule.forChild(ROUTES),
    CoreCourseIndexRoutingModule.forChild(ROUTES),
  ],
  providers: [
    provideAppInitializer(() => {
      // Runs while the app is being initialized. Nothing here is asynchronous, so start-up isn't
      // held up.
      CoreContentLinksDelegate.registerHandler(AddonBlogIndexLinkHandler);
      CoreMainMenuDelegate.registerHandler(AddonBlogMainMenuHandler);
      CoreUserDelegate.registerHandler(AddonBlogUserHandler);
      CoreTagAreaDelegate.registerHandler(AddonBlogTagAreaHandler);
      CoreCourseOptionsDelegate.registerHandler(AddonBlogCourseOptionHandler);
    }),
  ],
})
export class AddonBlogModule {}
