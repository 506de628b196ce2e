/*
 * Registers the handler of the completion status block through provideBlockHandler, as part of
 * this module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockCompletionStatusHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockCompletionStatusHandler)] })
export class AddonBlockCompletionStatusModule {}
