import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFilterDelegate } from '@/core/features/filter/services/filter-delegate';
import { AddonFilterMathJaxLoaderHandler } from './services/handlers/mathjaxloader';

@NgModule({
  providers: [provideAppInitializer(async () => {
    CoreFilterDelegate.registerHandler(AddonFilterMathJaxLoaderHandler);
    await AddonFilterMathJaxLoaderHandler.initialize();
  })],
})
export class AddonFilterMathJaxLoaderModule {}
