/*
 * Registers the handler of the global search block through provideBlockHandler, as part of this
 * module's providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockGlobalSearchHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockGlobalSearchHandler)] })
export class AddonBlockGlobalSearchModule {}
