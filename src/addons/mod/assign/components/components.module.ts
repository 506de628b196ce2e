import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModAssignEditFeedbackModalComponent } from './edit-feedback-modal/edit-feedback-modal';
import { AddonModAssignFeedbackPluginComponent } from './feedback-plugin/feedback-plugin';
import { AddonModAssignGradingFormComponent } from './grading-form/grading-form';
import { AddonModAssignIndexComponent } from './index/index';
import { AddonModAssignSubmissionControlsComponent } from './submission-controls/submission-controls';
import { AddonModAssignSubmissionPluginComponent } from './submission-plugin/submission-plugin';
import { AddonModAssignSubmissionComponent } from './submission/submission';

const COMPONENTS = [
  AddonModAssignIndexComponent,
  AddonModAssignSubmissionComponent,
  AddonModAssignSubmissionControlsComponent,
  AddonModAssignGradingFormComponent,
  AddonModAssignSubmissionPluginComponent,
  AddonModAssignFeedbackPluginComponent,
  AddonModAssignEditFeedbackModalComponent,
];

@NgModule({ imports: [CoreCourseActivityComponentsModule], declarations: COMPONENTS, exports: COMPONENTS })
export class AddonModAssignComponentsModule {}

// The app imports these components from here and not from their own files. So this module is loaded with them, and
// their templates know the elements that they use.
export { AddonModAssignEditFeedbackModalComponent, AddonModAssignIndexComponent };
