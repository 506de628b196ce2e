/*
 * Connects the front page to the app: a child route of the home page, a handler for its tab and
 * one for links. Both handlers are registered while the app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreMainMenuHomeRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuHomeDelegate } from '@/core/features/mainmenu/services/home-delegate';
import { CoreSiteHomeIndexLinkHandler } from './services/handlers/index-link';
import { CoreSiteHomeHomeHandler, CoreSiteHomeHomeHandlerService } from './services/handlers/sitehome-home';

@NgModule({
  imports: [
    CoreMainMenuHomeRoutingModule.forChild([
      {
        path: CoreSiteHomeHomeHandlerService.PAGE_NAME,
        // The import runs when the route is first opened, which keeps the page's code out of the
        // start.
        loadChildren: async () => (await import('./sitehome-lazy.module')).CoreSiteHomeLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(async () => {
      CoreMainMenuHomeDelegate.registerHandler(CoreSiteHomeHomeHandler);
      // Registered after all other handlers, as this one also finds the site's address in links to other pages.
      await Promise.resolve();
      // The `await` above puts this behind initializers that register their handlers
      // synchronously.
      CoreContentLinksDelegate.registerHandler(CoreSiteHomeIndexLinkHandler);
    }),
  ],
})
export class CoreSiteHomeModule {}
