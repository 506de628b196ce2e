import { NgModule, type Type } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreSearchComponentsModule } from './components/components.module';
import { CoreSearchGlobalSearchService } from './services/global-search';
import { CoreSearchHistoryProvider } from './services/search-history';
import { SEARCH_HISTORY_SITE_SCHEMA } from './services/search-history-db';

/** What the scripts of site plugins can use of this feature. */
export const CORE_SEARCH_SERVICES: Type<unknown>[] = [CoreSearchHistoryProvider, CoreSearchGlobalSearchService];

@NgModule({
  imports: [CoreSearchComponentsModule],
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [SEARCH_HISTORY_SITE_SCHEMA], multi: true }],
})
export class CoreSearchModule {}
