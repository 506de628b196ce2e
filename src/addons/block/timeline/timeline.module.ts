import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { AddonBlockTimelineComponentsModule } from './components/components.module';
import { AddonBlockTimelineHandler } from './services/block-handler';

@NgModule({
  imports: [AddonBlockTimelineComponentsModule],
  providers: [provideAppInitializer(() => void CoreBlockDelegate.registerHandler(AddonBlockTimelineHandler))],
})
export class AddonBlockTimelineModule {}
