/*
 * Declares the component for feedback of the kind `editpdf` and exports it, so that importing
 * modules can use its element.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignFeedbackEditPdfComponent } from './editpdf';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModAssignFeedbackEditPdfComponent],
  exports: [AddonModAssignFeedbackEditPdfComponent],
})
export class AddonModAssignFeedbackEditPdfModule {}
