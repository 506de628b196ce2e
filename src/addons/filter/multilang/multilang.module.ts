/*
 * Makes the handler for languages in elements known to the filter delegate during the start of the
 * app.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterMultilangHandler } from './services/handlers/multilang';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterMultilangHandler))],
})
export class AddonFilterMultilangModule {}
