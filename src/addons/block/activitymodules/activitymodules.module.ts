/*
 * Registers the handler of the block as a provider, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockActivityModulesHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockActivityModulesHandler)] })
export class AddonBlockActivityModulesModule {}
