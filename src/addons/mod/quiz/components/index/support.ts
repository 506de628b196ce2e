import { CoreQuestionBehaviourDelegate } from '@/core/features/question/services/behaviour-delegate';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { AddonModQuizAccessRuleDelegate } from '../../services/access-rules-delegate';
import { AddonModQuiz } from '../../services/quiz';
import type { AddonModQuizGetQuizAccessInformationWSResponse, AddonModQuizQuizData } from '../../types';

/** How much of what a quiz consists of the app knows. */
export interface AddonModQuizSupport {
  unsupportedRules: string[];
  /** Types of questions. */
  unsupportedQuestions: string[];
  hasSupportedQuestions: boolean;
  behaviourSupported: boolean;
}

/** @param types The types of the quiz's questions. */
export async function checkSupport(
  { preferredbehaviour }: AddonModQuizQuizData,
  { activerulenames }: AddonModQuizGetQuizAccessInformationWSResponse,
  types: string[],
): Promise<AddonModQuizSupport> {
  await Promise.all([
    AddonModQuizAccessRuleDelegate.whenHandlersUpdated(),
    CoreQuestionDelegate.whenHandlersUpdated(),
    CoreQuestionBehaviourDelegate.whenHandlersUpdated(),
  ]);
  const unsupportedQuestions = AddonModQuiz.getUnsupportedQuestions(types);
  return {
    unsupportedRules: AddonModQuiz.getUnsupportedRules(activerulenames),
    unsupportedQuestions,
    hasSupportedQuestions: types.some((type) => type !== 'random' && !unsupportedQuestions.includes(type)),
    behaviourSupported: !!preferredbehaviour && CoreQuestionBehaviourDelegate.isBehaviourSupported(preferredbehaviour),
  };
}

/** Whether the app knows enough for an attempt. */
export const canAttempt = ({
  hasSupportedQuestions,
  unsupportedRules,
  behaviourSupported,
}: AddonModQuizSupport): boolean => hasSupportedQuestions && !unsupportedRules.length && behaviourSupported;

/** Whether something that the quiz needs can only be had in the browser. */
export const needsBrowser = ({
  hasSupportedQuestions,
  unsupportedQuestions,
  unsupportedRules,
  behaviourSupported,
}: AddonModQuizSupport): boolean =>
  (!hasSupportedQuestions && unsupportedQuestions.length > 0) || unsupportedRules.length > 0 || !behaviourSupported;
