import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockNewsItemsHandler } from './block-handler';
import { AddonBlockNewsItemsComponent } from './newsitems';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockNewsItemsComponent], exports: [AddonBlockNewsItemsComponent] })
export class AddonBlockNewsItemsComponentsModule {}

@NgModule({ imports: [AddonBlockNewsItemsComponentsModule], providers: [provideBlockHandler(AddonBlockNewsItemsHandler)] })
export class AddonBlockNewsItemsModule {}
