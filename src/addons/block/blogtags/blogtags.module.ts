/*
 * Registers the handler of the blog tags block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockBlogTagsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockBlogTagsHandler)] })
export class AddonBlockBlogTagsModule {}
