/*
 * Connects external tools to the app at startup: it adds the route of their screen, registers
 * their handlers and arranges a clean-up at logout. The screen, the prefetch handler and the
 * launch provider are imported dynamically, so that startup here needs only the light handlers and
 * constants.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_LTI_PAGE_NAME, ADDON_MOD_LTI_PREFETCH } from './constants';
import { AddonModLtiIndexLinkHandler } from './services/handlers/index-link';
import { AddonModLtiListLinkHandler } from './services/handlers/list-link';
import { AddonModLtiModuleHandler } from './services/handlers/module';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_MOD_LTI_PAGE_NAME,
        loadChildren: async () => (await import('./lti-lazy.module')).AddonModLtiLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModLtiModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLtiIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLtiListLinkHandler);
      // The delegate gets a handler made from the constants alone; the function passed along
      // imports the real one.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_LTI_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModLtiPrefetchHandler,
        ),
      );
      // The event doesn't wait for the deletion, and a failure is swallowed, so a launcher page
      // that can't be removed doesn't disturb the logout.
      CoreEvents.on(CoreEvents.LOGOUT, () => void CoreUtils.ignoreErrors(deleteLauncher()));
    }),
  ],
})
export class AddonModLtiModule {}

/**
 * Deletes the page that has launched the last tool, as it contains data about the user. It may be from an earlier run
 * of the app.
 */
async function deleteLauncher(): Promise<void> {
  // Reached through a dynamic import because the page may have to go even if no tool was launched
  // since the app started.
  await (await import('./services/lti')).AddonModLti.deleteLauncher();
}
