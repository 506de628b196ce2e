/*
 * Connects meeting rooms with the rest of the app. It adds their route to the tabs of the main
 * menu and, when the app starts, registers the handlers for the course module and its links, and
 * the click on reminders. The page itself is left to the lazy module.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { ADDON_MOD_BBB_COMPONENT, ADDON_MOD_BBB_PAGE_NAME } from './constants';
import { AddonModBBBIndexLinkHandler } from './services/handlers/index-link';
import { AddonModBBBListLinkHandler } from './services/handlers/list-link';
import { AddonModBBBModuleHandler } from './services/handlers/module';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_BBB_PAGE_NAME,
        // Importing that module at the top of this file instead would make its code part of what
        // loads at the start.
        loadChildren: async () => (await import('./bigbluebuttonbn-lazy.module')).AddonModBBBLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      // Runs in an initializer, so the handlers are registered before the app has finished
      // starting.
      CoreCourseModuleDelegate.registerHandler(AddonModBBBModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBBBIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModBBBListLinkHandler);
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_BBB_COMPONENT);
    }),
  ],
})
export class AddonModBBBModule {}
