import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockRecentActivityHandler } from './block-handler';
import { AddonBlockRecentActivityComponent } from './recentactivity';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockRecentActivityComponent], exports: [AddonBlockRecentActivityComponent] })
export class AddonBlockRecentActivityComponentsModule {}

@NgModule({ imports: [AddonBlockRecentActivityComponentsModule], providers: [provideBlockHandler(AddonBlockRecentActivityHandler)] })
export class AddonBlockRecentActivityModule {}
