/*
 * Registers the handler of the learning plans block through provideBlockHandler, as part of this
 * module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockLearningPlansHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockLearningPlansHandler)] })
export class AddonBlockLearningPlansModule {}
