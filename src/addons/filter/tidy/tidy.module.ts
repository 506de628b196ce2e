/*
 * Registers the handler of the `tidy` filter with the filter delegate when the app is initialised.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterTidyHandler } from './services/handlers/tidy';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterTidyHandler))],
})
export class AddonFilterTidyModule {}
