/*
 * Shows the devices page at the empty path, below the path under which the main module loads this
 * one on demand.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonMessageOutputAirnotifierDevicesPage } from './pages/devices/devices';

@NgModule({
  imports: [
    CoreSharedModule,
    RouterModule.forChild([{ path: '', component: AddonMessageOutputAirnotifierDevicesPage }]),
  ],
  declarations: [AddonMessageOutputAirnotifierDevicesPage],
})
export class AddonMessageOutputAirnotifierLazyModule {}
