/*
 * Declares the page of the private files together with its routes, to be loaded when somebody
 * opens it. One page class serves the root and the folders.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSharedModule } from '@/core/shared.module';
import { ADDON_PRIVATEFILES_PAGE_NAME } from './constants';
import { AddonPrivateFilesIndexPage } from './pages/index/index';

/**
 * The route "root" has to stand before ":hash", which would match it as well. The hash only tells
 * folders apart; the page reads the folder from the parameters.
 */
@NgModule({
  imports: [CoreSharedModule, RouterModule],
  declarations: [AddonPrivateFilesIndexPage],
  providers: [
    buildRoutes(() => [
      { path: 'root', component: AddonPrivateFilesIndexPage, data: { mainMenuTabRoot: ADDON_PRIVATEFILES_PAGE_NAME } },
      { path: ':hash', component: AddonPrivateFilesIndexPage }, // a folder
      ...buildTabMainRoutes({ redirectTo: 'root', pathMatch: 'full' }),
    ]),
  ],
})
export class AddonPrivateFilesLazyModule {}
