/*
 * Registers the handler of the HTML block through provideBlockHandler, as part of this module's
 * providers.
 */
import { NgModule } from '@angular/core';
import { provideBlockHandler } from '@/core/features/block/provide-block-handler';
import { AddonBlockHtmlHandler } from './block-handler';

@NgModule({ providers: [provideBlockHandler(AddonBlockHtmlHandler)] })
export class AddonBlockHtmlModule {}
