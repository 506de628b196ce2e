import { NgModule } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreMainMenuRoutingModule, CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';

const STORAGE_ROUTES: Routes = [{
  path: '',
  loadChildren: async () => (await import('./storagemanager-lazy.module')).AddonStorageManagerLazyModule,
}];

@NgModule({
  imports: [CoreMainMenuTabRoutingModule.forChild(STORAGE_ROUTES), CoreMainMenuRoutingModule.forChild({ children: STORAGE_ROUTES })],
})
export class AddonStorageManagerModule {}
