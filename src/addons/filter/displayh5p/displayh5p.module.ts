/*
 * Hands the displayh5p handler to the filter delegate at app start, so importing this module is
 * enough to register it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterDisplayH5PHandler } from './services/handlers/displayh5p';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterDisplayH5PHandler))],
})
export class AddonFilterDisplayH5PModule {}
