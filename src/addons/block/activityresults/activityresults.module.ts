import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockActivityResultsHandler } from './block-handler';
import { AddonBlockActivityResultsComponent } from './activityresults';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockActivityResultsComponent], exports: [AddonBlockActivityResultsComponent] })
export class AddonBlockActivityResultsComponentsModule {}

@NgModule({ imports: [AddonBlockActivityResultsComponentsModule], providers: [provideBlockHandler(AddonBlockActivityResultsHandler)] })
export class AddonBlockActivityResultsModule {}
