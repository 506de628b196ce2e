/*
 * Adds the forum search block to the app by providing its handler through provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockSearchForumsHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockSearchForumsHandler)] })
export class AddonBlockSearchForumsModule {}
