/*
 * Registers the handler of the recent blog entries block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockBlogRecentHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockBlogRecentHandler)] })
export class AddonBlockBlogRecentModule {}
