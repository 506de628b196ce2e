/*
 * Makes date fields known to the delegate during the start of the app, through an initializer
 * whose result is dropped, so nothing waits for it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldDatetimeHandler } from './services/handlers/datetime';

@NgModule({
  providers: [
    provideAppInitializer(
      () => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldDatetimeHandler),
    ),
  ],
})
export class AddonUserProfileFieldDatetimeModule {}
