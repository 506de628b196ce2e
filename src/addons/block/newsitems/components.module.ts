/*
 * Declares the announcements component for use in other modules' templates and re-exports its
 * class, so both have one import path.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockNewsItemsComponent } from './newsitems';

export { AddonBlockNewsItemsComponent } from './newsitems';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockNewsItemsComponent],
  exports: [AddonBlockNewsItemsComponent],
})
export class AddonBlockNewsItemsComponentsModule {}
