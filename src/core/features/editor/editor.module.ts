import { NgModule } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { EDITOR_SITE_SCHEMA } from './services/editor-offline-db';

@NgModule({
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [EDITOR_SITE_SCHEMA], multi: true }],
})
export class CoreEditorModule {}
