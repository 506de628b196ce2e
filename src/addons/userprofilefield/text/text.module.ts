/*
 * Makes text fields known to the delegate while the app starts; the initializer returns nothing
 * that Angular would wait for.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldTextHandler } from './services/handlers/text';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldTextHandler)),
  ],
})
export class AddonUserProfileFieldTextModule {}
