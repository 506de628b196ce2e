/*
 * Registers the handler of the activity results block as a provider, for whichever module imports
 * this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockActivityResultsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockActivityResultsHandler)] })
export class AddonBlockActivityResultsModule {}
