import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { AddonBlockMyOverviewComponentsModule } from './components/components.module';
import { AddonBlockMyOverviewHandler } from './services/block-handler';

@NgModule({
  imports: [AddonBlockMyOverviewComponentsModule],
  providers: [provideAppInitializer(() => void CoreBlockDelegate.registerHandler(AddonBlockMyOverviewHandler))],
})
export class AddonBlockMyOverviewModule {}
