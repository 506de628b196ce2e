/*
 * Registers the handler of the comments block through provideBlockHandler, as part of this
 * module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockCommentsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockCommentsHandler)] })
export class AddonBlockCommentsModule {}
