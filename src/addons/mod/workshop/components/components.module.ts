/*
 * Binds the workshop's components into one Angular module, so that they can use each other in
 * their templates and other modules can use them by importing this one.
 */
import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { AddonModWorkshopAssessmentComponentsModule } from '../assessment/components.module';
import { AddonModWorkshopAssessmentStrategyComponent } from './assessment-strategy/assessment-strategy';
import { AddonModWorkshopAssessmentComponent } from './assessment/assessment';
import { AddonModWorkshopFeedbackComponent } from './feedback/feedback';
import { AddonModWorkshopIndexComponent } from './index/index';
import { AddonModWorkshopPhaseInfoComponent } from './phase-info/phase-info';
import { AddonModWorkshopSubmissionComponent } from './submission/submission';
import { AddonModWorkshopTaskComponent } from './task/task';

/**
 * One list serves as declarations and as exports, so a component added here is known inside and
 * outside the module at once. Angular allows a component to be declared in one module only.
 */
const COMPONENTS = [
  AddonModWorkshopIndexComponent,
  AddonModWorkshopSubmissionComponent,
  AddonModWorkshopPhaseInfoComponent,
  AddonModWorkshopAssessmentComponent,
  AddonModWorkshopAssessmentStrategyComponent,
  AddonModWorkshopFeedbackComponent,
  AddonModWorkshopTaskComponent,
];

/**
 * Elements from other modules have to come in through these imports, since declared components
 * don't inherit what an importing module has.
 */
@NgModule({
  imports: [CoreCourseActivityComponentsModule, CoreEditorComponentsModule, AddonModWorkshopAssessmentComponentsModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class AddonModWorkshopComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModWorkshopIndexComponent };
