/*
 * Gathers the modules of the field types, so that one import registers their handlers as the app
 * starts. A type that isn't listed has no handler from here, and the delegate reports a required
 * field without one as unsupported.
 */
import { NgModule } from '@angular/core';
import { AddonUserProfileFieldCheckboxModule } from './checkbox/checkbox.module';
import { AddonUserProfileFieldDatetimeModule } from './datetime/datetime.module';
import { AddonUserProfileFieldMenuModule } from './menu/menu.module';
import { AddonUserProfileFieldSocialModule } from './social/social.module';
import { AddonUserProfileFieldTextModule } from './text/text.module';
import { AddonUserProfileFieldTextareaModule } from './textarea/textarea.module';

@NgModule({
  imports: [
    AddonUserProfileFieldCheckboxModule,
    AddonUserProfileFieldDatetimeModule,
    AddonUserProfileFieldMenuModule,
    AddonUserProfileFieldSocialModule,
    AddonUserProfileFieldTextareaModule,
    AddonUserProfileFieldTextModule,
  ],
})
export class AddonUserProfileFieldModule {}
