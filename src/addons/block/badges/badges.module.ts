/*
 * Registers the handler of the badges block, for whichever module imports this one.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockBadgesHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockBadgesHandler)] })
export class AddonBlockBadgesModule {}
