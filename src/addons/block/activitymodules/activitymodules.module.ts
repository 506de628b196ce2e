import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonBlockActivityModulesHandler } from './block-handler';
import { AddonBlockActivityModulesComponent } from './activitymodules';

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockActivityModulesComponent], exports: [AddonBlockActivityModulesComponent] })
export class AddonBlockActivityModulesComponentsModule {}

@NgModule({ imports: [AddonBlockActivityModulesComponentsModule], providers: [provideBlockHandler(AddonBlockActivityModulesHandler)] })
export class AddonBlockActivityModulesModule {}
