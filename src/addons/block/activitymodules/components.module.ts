/*
 * Offers the component of the block to other modules, and passes on its class for those who import
 * it directly.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockActivityModulesComponent } from './activitymodules';

export { AddonBlockActivityModulesComponent } from './activitymodules';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockActivityModulesComponent],
  exports: [AddonBlockActivityModulesComponent],
})
export class AddonBlockActivityModulesComponentsModule {}
