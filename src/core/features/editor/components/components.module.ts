import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreEditorRichTextEditorComponent } from './rich-text-editor/rich-text-editor';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreEditorRichTextEditorComponent],
  exports: [CoreEditorRichTextEditorComponent],
})
export class CoreEditorComponentsModule {}
