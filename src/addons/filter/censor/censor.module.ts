/*
 * Hands the censor handler to the filter delegate during app start; whatever the registration
 * returns is dropped.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterCensorHandler } from './services/handlers/censor';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterCensorHandler))],
})
export class AddonFilterCensorModule {}
