import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreMainMenuHomeRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuHomeDelegate } from '@/core/features/mainmenu/services/home-delegate';
import { CoreSiteHomeIndexLinkHandler } from './services/handlers/index-link';
import { CoreSiteHomeHomeHandler, CoreSiteHomeHomeHandlerService } from './services/handlers/sitehome-home';

@NgModule({
  imports: [
    CoreMainMenuHomeRoutingModule.forChild([{
      path: CoreSiteHomeHomeHandlerService.PAGE_NAME,
      loadChildren: async () => (await import('./sitehome-lazy.module')).CoreSiteHomeLazyModule,
    }]),
  ],
  providers: [
    provideAppInitializer(async () => {
      CoreMainMenuHomeDelegate.registerHandler(CoreSiteHomeHomeHandler);
      await Promise.resolve(); // the other handlers come first: this one also finds the address of the site in links to other pages
      CoreContentLinksDelegate.registerHandler(CoreSiteHomeIndexLinkHandler);
    }),
  ],
})
export class CoreSiteHomeModule {}
