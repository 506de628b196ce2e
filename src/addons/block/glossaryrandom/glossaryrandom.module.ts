/*
 * Registers the handler of the random glossary block through provideBlockHandler, as part of this
 * module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockGlossaryRandomHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockGlossaryRandomHandler)] })
export class AddonBlockGlossaryRandomModule {}
