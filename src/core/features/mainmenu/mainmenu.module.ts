/*
 * Adds the menu to the root routes and prepares its two delegates while the app starts. The empty
 * address leads to `main`, whose code is loaded on demand behind a guard, and `reload` lies beside
 * it.
 */
import { inject, NgModule, provideAppInitializer } from '@angular/core';
import { ROOT_ROUTES } from '@/core/classes/routes';
import { CoreMainMenuAuthGuard } from './guards/auth';
import { CoreMainMenuHomeHandler } from './services/handlers/mainmenu';
import { CoreMainMenuHomeDelegateService } from './services/home-delegate';
import { CoreMainMenuDelegate } from './services/mainmenu-delegate';

@NgModule({
  providers: [
    ROOT_ROUTES.add([
      { path: '', pathMatch: 'full', redirectTo: 'main' },
      {
        path: 'main',
        // The guard is needed twice: `canLoad` is asked before this code is fetched, but not again
        // once it is there, so `canActivate` checks the later entries.
        loadChildren: async () => (await import('./mainmenu-lazy.module')).CoreMainMenuLazyModule,
        canLoad: [CoreMainMenuAuthGuard],
        canActivate: [CoreMainMenuAuthGuard],
      },
      {
        path: 'reload',
        loadChildren: async () => (await import('./mainmenu-reload-lazy.module')).CoreMainMenuReloadLazyModule,
      },
    ]),
    provideAppInitializer(() => {
      // created at the start, as it has to notice the first login even if no feature adds a tab
      inject(CoreMainMenuHomeDelegateService);
      CoreMainMenuDelegate.registerHandler(CoreMainMenuHomeHandler);
    }),
  ],
})
export class CoreMainMenuModule {}
