/*
 * Declares the components of a search page and exports them to the modules that import this one,
 * with one list for both so that neither misses a component.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSearchGlobalSearchResultComponent } from './global-search-result/global-search-result';
import { CoreSearchBoxComponent } from './search-box/search-box';
import { CoreSearchFrameComponent } from './search-frame/search-frame';

const COMPONENTS = [CoreSearchBoxComponent, CoreSearchFrameComponent, CoreSearchGlobalSearchResultComponent];

@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreSearchComponentsModule {}
