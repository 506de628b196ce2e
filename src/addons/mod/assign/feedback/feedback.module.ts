import { NgModule } from '@angular/core';
import { AddonModAssignFeedbackCommentsModule } from './comments/comments.module';
import { AddonModAssignFeedbackEditPdfModule } from './editpdf/editpdf.module';
import { AddonModAssignFeedbackFileModule } from './file/file.module';

/** What teachers give back. */
@NgModule({ imports: [AddonModAssignFeedbackCommentsModule, AddonModAssignFeedbackEditPdfModule, AddonModAssignFeedbackFileModule] })
export class AddonModAssignFeedbackModule {}

// Whoever takes a component from here has its module as well, without which its template would not know its elements.
export { AddonModAssignFeedbackCommentsComponent } from './comments/comments';
export { AddonModAssignFeedbackEditPdfComponent } from './editpdf/editpdf';
export { AddonModAssignFeedbackFileComponent } from './file/file';
