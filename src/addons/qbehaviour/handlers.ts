import type { CoreQuestionBehaviourHandler } from '@/core/features/question/classes/behaviour-handler';
import { AddonQbehaviourAdaptiveHandler } from './adaptive/handler';
import { AddonQbehaviourAdaptiveNoPenaltyHandler } from './adaptivenopenalty/handler';
import { AddonQbehaviourDeferredCBMHandler } from './deferredcbm/handler';
import { AddonQbehaviourDeferredFeedbackHandler } from './deferredfeedback/handler';
import { AddonQbehaviourImmediateCBMHandler } from './immediatecbm/handler';
import { AddonQbehaviourImmediateFeedbackHandler } from './immediatefeedback/handler';
import { AddonQbehaviourInformationItemHandler } from './informationitem/handler';
import { AddonQbehaviourInteractiveHandler } from './interactive/handler';
import { AddonQbehaviourInteractiveCountbackHandler } from './interactivecountback/handler';
import { AddonQbehaviourManualGradedHandler } from './manualgraded/handler';

/** The behaviours of questions that the app knows. */
export const questionBehaviourHandlers = (): CoreQuestionBehaviourHandler[] => [
  AddonQbehaviourAdaptiveHandler,
  AddonQbehaviourAdaptiveNoPenaltyHandler,
  AddonQbehaviourDeferredCBMHandler,
  AddonQbehaviourDeferredFeedbackHandler,
  AddonQbehaviourImmediateCBMHandler,
  AddonQbehaviourImmediateFeedbackHandler,
  AddonQbehaviourInformationItemHandler,
  AddonQbehaviourInteractiveCountbackHandler,
  AddonQbehaviourInteractiveHandler,
  AddonQbehaviourManualGradedHandler,
];
