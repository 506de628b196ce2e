/*
 * Hands the data handler to the filter delegate as an app initializer, which returns nothing to
 * wait for.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterDataHandler } from './services/handlers/data';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterDataHandler))],
})
export class AddonFilterDataModule {}
