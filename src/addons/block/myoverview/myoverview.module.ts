/*
 * Registers the handler of the course overview block with the app's blocks when Angular loads this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockMyOverviewHandler } from './services/block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockMyOverviewHandler)] })
export class AddonBlockMyOverviewModule {}
