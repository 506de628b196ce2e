/*
 * Lets the templates of importing modules use the recent activities component, and re-exports its
 * class so that module and class can be taken from one path.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentlyAccessedItemsComponent } from './recentlyaccesseditems';

export { AddonBlockRecentlyAccessedItemsComponent } from './recentlyaccesseditems';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule],
  declarations: [AddonBlockRecentlyAccessedItemsComponent],
  exports: [AddonBlockRecentlyAccessedItemsComponent],
})
export class AddonBlockRecentlyAccessedItemsComponentsModule {}
