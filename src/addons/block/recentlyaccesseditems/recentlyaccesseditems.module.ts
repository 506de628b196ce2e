/*
 * Adds the recent activities block to the app by providing its handler through
 * provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockRecentlyAccessedItemsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockRecentlyAccessedItemsHandler)] })
export class AddonBlockRecentlyAccessedItemsModule {}
