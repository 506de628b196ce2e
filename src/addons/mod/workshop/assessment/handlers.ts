import type { AddonWorkshopAssessmentStrategyHandler } from '../services/assessment-strategy-delegate';
import { AddonModWorkshopAssessmentStrategyAccumulativeHandler } from './accumulative/handler';
import { AddonModWorkshopAssessmentStrategyCommentsHandler } from './comments/handler';
import { AddonModWorkshopAssessmentStrategyNumErrorsHandler } from './numerrors/handler';
import { AddonModWorkshopAssessmentStrategyRubricHandler } from './rubric/handler';

/** The ways of grading that the app knows by itself. Plugins of sites bring others. */
export const assessmentStrategyHandlers = (): AddonWorkshopAssessmentStrategyHandler[] => [
  AddonModWorkshopAssessmentStrategyAccumulativeHandler,
  AddonModWorkshopAssessmentStrategyCommentsHandler,
  AddonModWorkshopAssessmentStrategyNumErrorsHandler,
  AddonModWorkshopAssessmentStrategyRubricHandler,
];
