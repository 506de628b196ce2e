/*
 * Declares the modal for writing notes and exports it, so that modules which import this one can
 * use it.
 */
import { NgModule } from '@angular/core';
import { CoreEditorDraftModule } from '@/core/features/editor/directives/draft';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonNotesAddComponent } from './add/add';

@NgModule({
  imports: [CoreSharedModule, CoreEditorDraftModule],
  declarations: [AddonNotesAddComponent],
  exports: [AddonNotesAddComponent],
})
export class AddonNotesComponentsModule {}
