/*
 * Declares the online users component for use in other modules' templates and re-exports its
 * class, so both have one import path.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockOnlineUsersComponent } from './onlineusers';

export { AddonBlockOnlineUsersComponent } from './onlineusers';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockOnlineUsersComponent],
  exports: [AddonBlockOnlineUsersComponent],
})
export class AddonBlockOnlineUsersComponentsModule {}
