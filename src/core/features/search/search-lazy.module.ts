/*
 * Provides the search page and the routes that lead to it, and is loaded only when the search path
 * is opened. The routes are built in a callback, with the page as the main page of a tab. The tab
 * root in their data is the same name that serves as the path.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSearchComponentsModule } from './components/components.module';
import { CoreSearchGlobalSearchPage } from './pages/global-search/global-search';
import { CORE_SEARCH_PAGE_NAME } from './services/handlers/global-search-mainmenu';

@NgModule({
  imports: [CoreSharedModule, CoreSearchComponentsModule, CoreMainMenuComponentsModule, RouterModule],
  declarations: [CoreSearchGlobalSearchPage],
  providers: [
    buildRoutes(() =>
      buildTabMainRoutes({ component: CoreSearchGlobalSearchPage, data: { mainMenuTabRoot: CORE_SEARCH_PAGE_NAME } }),
    ),
  ],
})
export class CoreSearchLazyModule {}
