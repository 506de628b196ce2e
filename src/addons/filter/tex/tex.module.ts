/*
 * Registers the handler of the `tex` filter with the filter delegate when the app is initialised.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterTexHandler } from './services/handlers/tex';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterTexHandler))],
})
export class AddonFilterTexModule {}
