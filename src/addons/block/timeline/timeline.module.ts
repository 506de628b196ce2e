import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockTimelineHandler } from './services/block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockTimelineHandler)] })
export class AddonBlockTimelineModule {}
