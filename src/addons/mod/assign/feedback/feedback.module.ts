import { NgModule } from '@angular/core';
import { AddonModAssignFeedbackCommentsModule } from './comments/comments.module';
import { AddonModAssignFeedbackEditPdfModule } from './editpdf/editpdf.module';
import { AddonModAssignFeedbackFileModule } from './file/file.module';

/** The kinds of feedback that teachers can give. */
@NgModule({
  imports: [
    AddonModAssignFeedbackCommentsModule,
    AddonModAssignFeedbackEditPdfModule,
    AddonModAssignFeedbackFileModule,
  ],
})
export class AddonModAssignFeedbackModule {}

// The app imports these components from here and not from their own files. So this module is loaded with them, and
// their templates know the elements that they use.
export { AddonModAssignFeedbackCommentsComponent } from './comments/comments';
export { AddonModAssignFeedbackEditPdfComponent } from './editpdf/editpdf';
export { AddonModAssignFeedbackFileComponent } from './file/file';
