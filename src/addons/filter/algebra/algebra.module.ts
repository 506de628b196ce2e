/*
 * Hands the algebra handler to the filter delegate during app start, without making the start wait
 * for a result.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterAlgebraHandler } from './services/handlers/algebra';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterAlgebraHandler))],
})
export class AddonFilterAlgebraModule {}
