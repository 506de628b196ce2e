import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRssClientHandler } from './block-handler';
import { AddonBlockRssClientComponent } from './rssclient';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockRssClientComponent], exports: [AddonBlockRssClientComponent] })
export class AddonBlockRssClientComponentsModule {}

@NgModule({ imports: [AddonBlockRssClientComponentsModule], providers: [provideBlockHandler(AddonBlockRssClientHandler)] })
export class AddonBlockRssClientModule {}
