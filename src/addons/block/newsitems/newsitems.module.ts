/*
 * Registers the handler of the announcements block with the app's blocks when Angular loads this
 * module.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockNewsItemsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockNewsItemsHandler)] })
export class AddonBlockNewsItemsModule {}
