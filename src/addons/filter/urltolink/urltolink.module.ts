/*
 * Registers the handler of the `urltolink` filter with the filter delegate as the app is being
 * initialised.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterUrlToLinkHandler } from './services/handlers/urltolink';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterUrlToLinkHandler))],
})
export class AddonFilterUrlToLinkModule {}
