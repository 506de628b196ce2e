/*
 * Gives the More tab its routes: its own page at the empty path, then the pages that can open in
 * any tab. The menu page compares `mainMenuTabRoot` with the current tab to tell whether the tab's
 * first page is shown.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuComponentsModule } from './components/components.module';
import { buildTabMainRoutes } from './mainmenu-routing.module';
import { CoreMainMenuMorePage } from './pages/more/more';
import { CoreMainMenuProvider } from './services/mainmenu';

@NgModule({
  imports: [CoreSharedModule, CoreMainMenuComponentsModule, RouterModule],
  declarations: [CoreMainMenuMorePage],
  providers: [
    buildRoutes(() =>
      buildTabMainRoutes({
        component: CoreMainMenuMorePage,
        data: { mainMenuTabRoot: CoreMainMenuProvider.MORE_PAGE_NAME },
      }),
    ),
  ],
})
export class CoreMainMenuMoreLazyModule {}
