/*
 * Connects the feature to the app at startup. It adds the route of the pages to the main menu tabs
 * and registers the handlers for the user menu and for links, both of which navigate to that same
 * route.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CORE_REPORTBUILDER_PAGE_NAME } from './constants';
import { CoreReportBuilderLinkHandler } from './services/handlers/link';
import { CoreReportBuilderHandler } from './services/handlers/user';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: CORE_REPORTBUILDER_PAGE_NAME,
        // The import runs when the route is first needed, so the code of the pages isn't loaded at
        // startup.
        loadChildren: async () => (await import('./reportbuilder-lazy.module')).CoreReportBuilderLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(CoreReportBuilderHandler);
      CoreContentLinksDelegate.registerHandler(CoreReportBuilderLinkHandler);
    }),
  ],
})
export class CoreReportBuilderModule {}
