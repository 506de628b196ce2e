import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockMyOverviewComponentsModule } from './components/components.module';
import { AddonBlockMyOverviewHandler } from './services/block-handler';

@NgModule({ imports: [AddonBlockMyOverviewComponentsModule], providers: [provideBlockHandler(AddonBlockMyOverviewHandler)] })
export class AddonBlockMyOverviewModule {}
