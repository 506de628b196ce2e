/*
 * Importing this module adds the tags handler to the block handlers that Angular provides.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockTagsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockTagsHandler)] })
export class AddonBlockTagsModule {}
