/*
 * Gathers the forms of the four strategies with the card and the comment field that they share.
 * The strategy handlers load it through a dynamic import, so a static import from start-up code
 * would bring all the forms in early.
 */
import { NgModule } from '@angular/core';
import { CoreEditorDraftModule } from '@/core/features/editor/directives/draft';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModWorkshopAssessmentStrategyAccumulativeComponent } from './accumulative/accumulative';
import { AddonModWorkshopPeerCommentComponent } from './comment/comment';
import { AddonModWorkshopAssessmentStrategyCommentsComponent } from './comments/comments';
import { AddonModWorkshopDimensionComponent } from './dimension/dimension';
import { AddonModWorkshopAssessmentStrategyNumErrorsComponent } from './numerrors/numerrors';
import { AddonModWorkshopAssessmentStrategyRubricComponent } from './rubric/rubric';

/**
 * Serves both as declarations and as exports. A component that is added here can be used in the
 * templates of the others and by modules that import this one; a new strategy form also needs a
 * place in the exports at the end.
 */
const COMPONENTS = [
  AddonModWorkshopAssessmentStrategyAccumulativeComponent,
  AddonModWorkshopAssessmentStrategyCommentsComponent,
  AddonModWorkshopAssessmentStrategyNumErrorsComponent,
  AddonModWorkshopAssessmentStrategyRubricComponent,
  AddonModWorkshopDimensionComponent,
  AddonModWorkshopPeerCommentComponent,
];

/** The forms of the ways of grading. */
@NgModule({ imports: [CoreSharedModule, CoreEditorDraftModule], declarations: COMPONENTS, exports: COMPONENTS })
export class AddonModWorkshopAssessmentComponentsModule {}

// Handlers import the forms through this file: this also loads the module above, which declares the elements of their
// templates.
export {
  AddonModWorkshopAssessmentStrategyAccumulativeComponent,
  AddonModWorkshopAssessmentStrategyCommentsComponent,
  AddonModWorkshopAssessmentStrategyNumErrorsComponent,
  AddonModWorkshopAssessmentStrategyRubricComponent,
};
