/*
 * Offers the badges component to other modules, and passes on its class for direct imports.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBadgesComponent } from './badges';

export { AddonBlockBadgesComponent } from './badges';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockBadgesComponent],
  exports: [AddonBlockBadgesComponent],
})
export class AddonBlockBadgesComponentsModule {}
