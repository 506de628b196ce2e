import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { afterFirstContent } from '@/core/singletons/first-content';
import { whenIdle } from '@/core/singletons/idle';
import { EDITOR_SITE_SCHEMA } from './services/editor-offline-db';
import { CoreEditorLastWords } from './services/last-words';

@NgModule({
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [EDITOR_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => void takeLastWords()),
  ],
})
export class CoreEditorModule {}

/** Also when no editor is opened: the texts belong into the databases of their accounts, and go with them. */
async function takeLastWords(): Promise<void> {
  await whenIdle();
  await afterFirstContent();
  if (CoreEditorLastWords.getAll().length)
    await (await import('./services/editor-offline')).CoreEditorOffline.takeLastWords();
}
