import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockTimelineComponentsModule } from './components/components.module';
import { AddonBlockTimelineHandler } from './services/block-handler';

@NgModule({ imports: [AddonBlockTimelineComponentsModule], providers: [provideBlockHandler(AddonBlockTimelineHandler)] })
export class AddonBlockTimelineModule {}
