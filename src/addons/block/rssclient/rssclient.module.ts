/*
 * Adds the headlines block to the app by providing its handler through provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockRssClientHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockRssClientHandler)] })
export class AddonBlockRssClientModule {}
