import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonNotificationsSettingsPage } from './pages/settings/settings';

/** The preferences of notifications. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild([{ path: '', component: AddonNotificationsSettingsPage }])],
  declarations: [AddonNotificationsSettingsPage],
})
export class AddonNotificationsSettingsLazyModule {}
