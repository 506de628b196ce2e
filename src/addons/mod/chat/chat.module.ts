/*
 * Makes the chat known to the app at start-up while loading little of its code. An initializer
 * registers the handlers for the course, for links, for downloads and for reminders. The pages and
 * the real prefetch handler are imported later, when they are first needed.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { ADDON_MOD_CHAT_COMPONENT, ADDON_MOD_CHAT_PAGE_NAME, ADDON_MOD_CHAT_PREFETCH } from './constants';
import { AddonModChatIndexLinkHandler } from './services/handlers/index-link';
import { AddonModChatListLinkHandler } from './services/handlers/list-link';
import { AddonModChatModuleHandler } from './services/handlers/module';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_CHAT_PAGE_NAME,
        // The dynamic import keeps the pages out of the code that is loaded at start.
        loadChildren: async () => (await import('./chat-lazy.module')).AddonModChatLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModChatModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChatIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModChatListLinkHandler);
      // The constants are there at once, so the delegate can be told of the handler before the
      // code behind it has been imported.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_CHAT_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModChatPrefetchHandler,
        ),
      );
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_CHAT_COMPONENT);
    }),
  ],
})
export class AddonModChatModule {}
