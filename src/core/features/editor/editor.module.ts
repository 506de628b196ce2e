import { NgModule, type Type } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreEditorComponentsModule } from './components/components.module';
import { CoreEditorOfflineProvider } from './services/editor-offline';
import { EDITOR_SITE_SCHEMA } from './services/editor-offline-db';

/** What the scripts of site plugins can use of this feature. */
export const CORE_EDITOR_SERVICES: Type<unknown>[] = [CoreEditorOfflineProvider];

@NgModule({
  imports: [CoreEditorComponentsModule],
  providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [EDITOR_SITE_SCHEMA], multi: true }],
})
export class CoreEditorModule {}
