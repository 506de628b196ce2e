import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { ADDON_PRIVATEFILES_PAGE_NAME } from './constants';
import { AddonPrivateFilesUserHandler } from './services/handlers/user';

const FILES_ROUTES: Routes = [
  {
    path: ADDON_PRIVATEFILES_PAGE_NAME,
    loadChildren: async () => (await import('./privatefiles-lazy.module')).AddonPrivateFilesLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(FILES_ROUTES),
    CoreMainMenuRoutingModule.forChild({ children: FILES_ROUTES }),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(AddonPrivateFilesUserHandler);
    }),
  ],
})
export class AddonPrivateFilesModule {}
