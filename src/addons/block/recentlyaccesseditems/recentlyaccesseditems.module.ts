import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentlyAccessedItemsHandler } from './block-handler';
import { AddonBlockRecentlyAccessedItemsComponent } from './recentlyaccesseditems';

@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule],
  declarations: [AddonBlockRecentlyAccessedItemsComponent],
  exports: [AddonBlockRecentlyAccessedItemsComponent],
})
export class AddonBlockRecentlyAccessedItemsComponentsModule {}

@NgModule({
  imports: [AddonBlockRecentlyAccessedItemsComponentsModule],
  providers: [provideBlockHandler(AddonBlockRecentlyAccessedItemsHandler)],
})
export class AddonBlockRecentlyAccessedItemsModule {}
