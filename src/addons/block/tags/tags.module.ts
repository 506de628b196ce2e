import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockTagsHandler } from './block-handler';
import { AddonBlockTagsComponent } from './tags';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockTagsComponent], exports: [AddonBlockTagsComponent] })
export class AddonBlockTagsComponentsModule {}

@NgModule({ imports: [AddonBlockTagsComponentsModule], providers: [provideBlockHandler(AddonBlockTagsHandler)] })
export class AddonBlockTagsModule {}
