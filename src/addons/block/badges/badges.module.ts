import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockBadgesHandler } from './block-handler';
import { AddonBlockBadgesComponent } from './badges';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBadgesComponent], exports: [AddonBlockBadgesComponent] })
export class AddonBlockBadgesComponentsModule {}

@NgModule({ imports: [AddonBlockBadgesComponentsModule], providers: [provideBlockHandler(AddonBlockBadgesHandler)] })
export class AddonBlockBadgesModule {}
