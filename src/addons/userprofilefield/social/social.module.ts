/*
 * Makes social network fields known to the delegate while the app starts, without waiting for what
 * the registration returns.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldSocialHandler } from './services/handlers/social';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldSocialHandler)),
  ],
})
export class AddonUserProfileFieldSocialModule {}
