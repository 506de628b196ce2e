/*
 * Declares the recent activity component for use in other modules' templates and re-exports its
 * class, so both have one import path.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentActivityComponent } from './recentactivity';

export { AddonBlockRecentActivityComponent } from './recentactivity';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockRecentActivityComponent],
  exports: [AddonBlockRecentActivityComponent],
})
export class AddonBlockRecentActivityComponentsModule {}
