import { NgModule } from '@angular/core';
import { AddonModAssignSubmissionCommentsModule } from './comments/comments.module';
import { AddonModAssignSubmissionFileModule } from './file/file.module';
import { AddonModAssignSubmissionOnlineTextModule } from './onlinetext/onlinetext.module';

/** What people hand in. */
@NgModule({ imports: [AddonModAssignSubmissionCommentsModule, AddonModAssignSubmissionFileModule, AddonModAssignSubmissionOnlineTextModule] })
export class AddonModAssignSubmissionModule {}

// Whoever takes a component from here has its module as well, without which its template would not know its elements.
export { AddonModAssignSubmissionCommentsComponent } from './comments/comments';
export { AddonModAssignSubmissionFileComponent } from './file/file';
export { AddonModAssignSubmissionOnlineTextComponent } from './onlinetext/onlinetext';
