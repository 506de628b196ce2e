/*
 * Hands the mathjaxloader handler to the filter delegate at app start; the renderer itself is only
 * loaded once a formula is shown.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterMathJaxLoaderHandler } from './services/handlers/mathjaxloader';

@NgModule({
  providers: [provideAppInitializer(() => void CoreFilterDelegate.registerHandler(AddonFilterMathJaxLoaderHandler))],
})
export class AddonFilterMathJaxLoaderModule {}
