/*
 * Shows the reload page at the path that loads this module, which is `reload`, beside the menu and
 * not inside it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuReloadPage } from './pages/reload/reload';

@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild([{ path: '', component: CoreMainMenuReloadPage }])],
  declarations: [CoreMainMenuReloadPage],
})
export class CoreMainMenuReloadLazyModule {}
