/*
 * Declares the component for feedback of the kind `file` and exports it, so that importing modules
 * can use its element.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignFeedbackFileComponent } from './file';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModAssignFeedbackFileComponent],
  exports: [AddonModAssignFeedbackFileComponent],
})
export class AddonModAssignFeedbackFileModule {}
