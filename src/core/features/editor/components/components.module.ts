/*
 * Declares the editor together with its toolbar, and exports only the editor, so templates of
 * other modules can't use the toolbar directly.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreEditorRichTextEditorComponent } from './rich-text-editor/rich-text-editor';
import { CoreEditorToolbarComponent } from './toolbar/toolbar';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreEditorRichTextEditorComponent, CoreEditorToolbarComponent],
  exports: [CoreEditorRichTextEditorComponent],
})
export class CoreEditorComponentsModule {}
