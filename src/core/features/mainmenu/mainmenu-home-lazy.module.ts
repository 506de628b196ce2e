/*
 * Provides the routes of the home tab. The home page is the root of the tab and is marked with the
 * page name of its handler, which identifies the tab.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuComponentsModule } from './components/components.module';
import { buildTabMainRoutes, resolveHomeRoutes } from './mainmenu-routing.module';
import { CoreMainMenuHomePage } from './pages/home/home';
import { CoreMainMenuHomeHandlerService } from './services/handlers/mainmenu';

@NgModule({
  imports: [CoreSharedModule, CoreMainMenuComponentsModule, RouterModule],
  declarations: [CoreMainMenuHomePage],
  providers: [
    buildRoutes(() => {
      // Children go into the routes built around the home page, while siblings are added next to
      // them, at the same level.
      const { children, siblings } = resolveHomeRoutes();
      return [
        ...buildTabMainRoutes({
          component: CoreMainMenuHomePage,
          data: { mainMenuTabRoot: CoreMainMenuHomeHandlerService.PAGE_NAME },
          children,
        }),
        ...siblings,
      ];
    }),
  ],
})
export class CoreMainMenuHomeLazyModule {}
