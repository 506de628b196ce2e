import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonUserProfileFieldCheckboxComponent } from './checkbox/component/checkbox';
import { AddonUserProfileFieldDatetimeComponent } from './datetime/component/datetime';
import { AddonUserProfileFieldEntryComponent } from './entry/entry';
import { AddonUserProfileFieldMenuComponent } from './menu/component/menu';
import { AddonUserProfileFieldSocialComponent } from './social/component/social';
import { AddonUserProfileFieldTextComponent } from './text/component/text';

export { AddonUserProfileFieldCheckboxComponent } from './checkbox/component/checkbox';
export { AddonUserProfileFieldDatetimeComponent } from './datetime/component/datetime';
export { AddonUserProfileFieldMenuComponent } from './menu/component/menu';
export { AddonUserProfileFieldSocialComponent } from './social/component/social';
export { AddonUserProfileFieldTextComponent } from './text/component/text';

/** Loaded when a profile or a form first has such a field. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [
    AddonUserProfileFieldCheckboxComponent,
    AddonUserProfileFieldDatetimeComponent,
    AddonUserProfileFieldEntryComponent,
    AddonUserProfileFieldMenuComponent,
    AddonUserProfileFieldSocialComponent,
    AddonUserProfileFieldTextComponent,
  ],
  exports: [AddonUserProfileFieldEntryComponent],
})
export class AddonUserProfileFieldComponentsModule {}
