/*
 * Registers the xAPI schema under a multi token, beside whatever other modules provide there.
 */
import { NgModule } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CORE_XAPI_SCHEMA } from './services/database';

@NgModule({
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [CORE_XAPI_SCHEMA], multi: true }],
})
export class CoreXAPIModule {}
