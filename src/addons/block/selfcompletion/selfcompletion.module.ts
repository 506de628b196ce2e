/*
 * Adds the self completion block to the app by providing its handler through provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockSelfCompletionHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockSelfCompletionHandler)] })
export class AddonBlockSelfCompletionModule {}
