/*
 * Makes fields with a longer text known to the delegate at the start of the app; their component
 * and its editor aren't loaded by this.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { AddonUserProfileFieldTextareaHandler } from './services/handlers/textarea';

@NgModule({
  providers: [
    provideAppInitializer(
      () => void CoreUserProfileFieldDelegate.registerHandler(AddonUserProfileFieldTextareaHandler),
    ),
  ],
})
export class AddonUserProfileFieldTextareaModule {}
