/*
 * Declares the component that presents the comments of a submission and exports it. The comments
 * components are imported for the nested one that it queries.
 */
import { NgModule } from '@angular/core';
import { CoreCommentsComponentsModule } from '@/core/features/comments/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignSubmissionCommentsComponent } from './comments';

@NgModule({
  imports: [CoreSharedModule, CoreCommentsComponentsModule],
  declarations: [AddonModAssignSubmissionCommentsComponent],
  exports: [AddonModAssignSubmissionCommentsComponent],
})
export class AddonModAssignSubmissionCommentsModule {}
