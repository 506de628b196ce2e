import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentlyAccessedItemsHandler } from './block-handler';
import { AddonBlockRecentlyAccessedItemsComponent } from './recentlyaccesseditems';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonBlockRecentlyAccessedItemsComponent],
  exports: [AddonBlockRecentlyAccessedItemsComponent],
})
export class AddonBlockRecentlyAccessedItemsComponentsModule {}

@NgModule({
  imports: [AddonBlockRecentlyAccessedItemsComponentsModule],
  providers: [provideBlockHandler(AddonBlockRecentlyAccessedItemsHandler)],
})
export class AddonBlockRecentlyAccessedItemsModule {}
