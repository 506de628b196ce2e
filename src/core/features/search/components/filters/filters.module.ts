/*
 * Declares the filters component together with the shared module, and passes its class on to
 * whoever imports from here.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSearchGlobalSearchFiltersComponent } from './filters';

export { CoreSearchGlobalSearchFiltersComponent } from './filters';

@NgModule({ imports: [CoreSharedModule], declarations: [CoreSearchGlobalSearchFiltersComponent] })
export class CoreSearchGlobalSearchFiltersComponentModule {}
