/*
 * Declares the component for feedback comments, gives its template what the shared and editor
 * modules export, and exports it for use in other modules' templates.
 */
import { NgModule } from '@angular/core';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignFeedbackCommentsComponent } from './comments';

@NgModule({
  imports: [CoreSharedModule, CoreEditorComponentsModule],
  declarations: [AddonModAssignFeedbackCommentsComponent],
  exports: [AddonModAssignFeedbackCommentsComponent],
})
export class AddonModAssignFeedbackCommentsModule {}
