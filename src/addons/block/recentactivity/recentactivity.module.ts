/*
 * Registers the handler of the recent activity block with the app's blocks when Angular loads this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockRecentActivityHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockRecentActivityHandler)] })
export class AddonBlockRecentActivityModule {}
