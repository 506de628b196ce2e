/*
 * Hands the handler for languages in braces to the filter delegate as part of the app's
 * initialisation.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterMultilang2Handler } from './services/handlers/multilang2';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterMultilang2Handler))],
})
export class AddonFilterMultilang2Module {}
