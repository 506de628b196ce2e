/*
 * Declares the component for the files of a submission and exports it for the templates of other
 * modules.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModAssignSubmissionFileComponent } from './file';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [AddonModAssignSubmissionFileComponent],
  exports: [AddonModAssignSubmissionFileComponent],
})
export class AddonModAssignSubmissionFileModule {}
