import { NgModule } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { SEARCH_HISTORY_SITE_SCHEMA } from './services/search-history-db';

@NgModule({
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [SEARCH_HISTORY_SITE_SCHEMA], multi: true }],
})
export class CoreSearchModule {}
