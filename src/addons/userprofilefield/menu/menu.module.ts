/*
 * Makes menu fields known to the delegate while the app starts; importing this module is enough to
 * have them handled.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldMenuHandler } from './services/handlers/menu';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldMenuHandler)),
  ],
})
export class AddonUserProfileFieldMenuModule {}
