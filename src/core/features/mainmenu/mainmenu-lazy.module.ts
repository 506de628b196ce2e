/*
 * Puts the menu page at the empty path of its lazy module and hangs the tab pages below it. The
 * factory given to `buildRoutes` reads what features have registered: `children` open inside the
 * menu page, after the home and More pages, while `siblings` lie beside it and so appear without
 * its bar.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuComponentsModule } from './components/components.module';
import { resolveMainMenuRoutes } from './mainmenu-routing.module';
import { CoreMainMenuPage } from './pages/menu/menu';
import { CoreMainMenuHomeHandlerService } from './services/handlers/mainmenu';
import { CoreMainMenuProvider } from './services/mainmenu';

/** The main menu, in which all pages of a site are shown. */
@NgModule({
  imports: [CoreSharedModule, CoreMainMenuComponentsModule, RouterModule],
  declarations: [CoreMainMenuPage],
  providers: [
    buildRoutes(() => {
      const { children, siblings } = resolveMainMenuRoutes();
      return [
        {
          path: '',
          component: CoreMainMenuPage,
          children: [
            // without a path, the menu selects the first tab itself
            { path: '', pathMatch: 'full', children: [] },
            {
              path: CoreMainMenuHomeHandlerService.PAGE_NAME,
              loadChildren: async () => (await import('./mainmenu-home-lazy.module')).CoreMainMenuHomeLazyModule,
            },
            {
              path: CoreMainMenuProvider.MORE_PAGE_NAME,
              // The router tries routes in order, so a feature's route with the same path as this
              // or the home page only comes second.
              loadChildren: async () => (await import('./mainmenu-more-lazy.module')).CoreMainMenuMoreLazyModule,
            },
            ...children,
          ],
        },
        ...siblings,
      ];
    }),
  ],
})
export class CoreMainMenuLazyModule {}
