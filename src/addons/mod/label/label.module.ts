/*
 * Registers the handlers for labels while the app starts: one for the course, one for links and
 * one for downloads. The first two are loaded with this module, the third on demand.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { ADDON_MOD_LABEL_PREFETCH } from './constants';
import { AddonModLabelIndexLinkHandler } from './services/handlers/index-link';
import { AddonModLabelModuleHandler } from './services/handlers/module';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModLabelModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLabelIndexLinkHandler);
      // The settings are available at once, while the handler's code waits for the import. That
      // handler copies the same settings object, so both carry the same name and component.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_LABEL_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModLabelPrefetchHandler,
        ),
      );
    }),
  ],
})
export class AddonModLabelModule {}
