/*
 * Registers the checkbox handler with the delegate while Angular starts the app; `void` drops the
 * result, so the start doesn't wait for it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldCheckboxHandler } from './services/handlers/checkbox';

@NgModule({
  providers: [
    provideAppInitializer(
      () => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldCheckboxHandler),
    ),
  ],
})
export class AddonUserProfileFieldCheckboxModule {}
