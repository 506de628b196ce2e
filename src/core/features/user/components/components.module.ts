/*
 * Declares the components for profile fields and tagged users and exports them, so that a module
 * needs to import only this one to use both in its templates.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserTagAreaComponent } from './tag-area/tag-area';
import { CoreUserProfileFieldComponent } from './user-profile-field/user-profile-field';

export { CoreUserTagAreaComponent } from './tag-area/tag-area';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreUserProfileFieldComponent, CoreUserTagAreaComponent],
  exports: [CoreUserProfileFieldComponent, CoreUserTagAreaComponent],
})
export class CoreUserComponentsModule {}
