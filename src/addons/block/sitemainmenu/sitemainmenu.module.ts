/*
 * Adds the main menu block to the app by providing its handler through provideBlockHandler.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockSiteMainMenuHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockSiteMainMenuHandler)] })
export class AddonBlockSiteMainMenuModule {}
