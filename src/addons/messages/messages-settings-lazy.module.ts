/*
 * Puts the page of message settings at the empty path, so that whichever route loads the module
 * decides the address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonMessagesSettingsPage } from './pages/settings/settings';

@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild([{ path: '', component: AddonMessagesSettingsPage }])],
  declarations: [AddonMessagesSettingsPage],
})
export class AddonMessagesSettingsLazyModule {}
