/*
 * Declares the online text part of a submission and exports it, so that a module which imports
 * this one can use its element in templates.
 */
import { NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignSubmissionOnlineTextComponent } from './onlinetext';

@NgModule({
  imports: [CoreSharedModule, CoreEditorComponentsModule],
  declarations: [AddonModAssignSubmissionOnlineTextComponent],
  exports: [AddonModAssignSubmissionOnlineTextComponent],
})
export class AddonModAssignSubmissionOnlineTextModule {}
