import { NgModule } from '@angular/core';
import { AddonModAssignSubmissionCommentsModule } from './comments/comments.module';
import { AddonModAssignSubmissionFileModule } from './file/file.module';
import { AddonModAssignSubmissionOnlineTextModule } from './onlinetext/onlinetext.module';

/** The kinds of work that people can hand in. */
@NgModule({
  imports: [
    AddonModAssignSubmissionCommentsModule,
    AddonModAssignSubmissionFileModule,
    AddonModAssignSubmissionOnlineTextModule,
  ],
})
export class AddonModAssignSubmissionModule {}

// The app imports these components from here and not from their own files. So this module is loaded with them, and
// their templates know the elements that they use.
export { AddonModAssignSubmissionCommentsComponent } from './comments/comments';
export { AddonModAssignSubmissionFileComponent } from './file/file';
export { AddonModAssignSubmissionOnlineTextComponent } from './onlinetext/onlinetext';
