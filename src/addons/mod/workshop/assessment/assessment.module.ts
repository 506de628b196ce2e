import { NgModule } from '@angular/core';
import { AddonModWorkshopAssessmentStrategyAccumulativeModule } from './accumulative/accumulative.module';
import { AddonModWorkshopAssessmentStrategyCommentsModule } from './comments/comments.module';
import { AddonModWorkshopAssessmentStrategyNumErrorsModule } from './numerrors/numerrors.module';
import { AddonModWorkshopAssessmentStrategyRubricModule } from './rubric/rubric.module';

/**
 * The ways of grading that the app knows by itself. Plugins of sites bring others.
 * `AddonWorkshopAssessmentStrategyDelegate` creates this.
 */
@NgModule({
  imports: [
    AddonModWorkshopAssessmentStrategyAccumulativeModule,
    AddonModWorkshopAssessmentStrategyCommentsModule,
    AddonModWorkshopAssessmentStrategyNumErrorsModule,
    AddonModWorkshopAssessmentStrategyRubricModule,
  ],
})
export class AddonModWorkshopAssessmentStrategyModule {}
