/*
 * Registers the handler of the blog menu block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockBlogMenuHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockBlogMenuHandler)] })
export class AddonBlockBlogMenuModule {}
