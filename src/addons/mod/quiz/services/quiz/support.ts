import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { Translate } from '@/core/singletons';
import { AddonModQuizAttemptStates } from '../../constants';
import type { AddonModQuizAttemptWSData } from '../../types';
import { AddonModQuizAccessRuleDelegate } from '../access-rules-delegate';

/** Stands for a question that the site draws when an attempt begins. Nobody knows its type before. */
const RANDOM = 'random';

/** Those of some question types that the app can't show. */
export function getUnsupportedQuestions(types: string[]): string[] {
  return types.filter((type) => type !== RANDOM && !CoreQuestionDelegate.isQuestionSupported(type));
}

/** Those of some access rules that the app doesn't know. */
export function getUnsupportedRules(rules: string[]): string[] {
  return rules.filter((rule) => !AddonModQuizAccessRuleDelegate.isAccessRuleSupported(rule));
}

/** Why an attempt can't be submitted in the app: a line for each question that is in the way. */
export function getPreventSubmitMessages(questions: CoreQuestionRecord[]): string[] {
  return questions.flatMap((question) => {
    const { type, slot } = question;
    if (type !== RANDOM && !CoreQuestionDelegate.isQuestionSupported(type)) {
      return [questionMessage(slot, Translate.instant('core.question.errorquestionnotsupported', { $a: type }))];
    }
    const key = CoreQuestionDelegate.getPreventSubmitMessage(question);
    return key ? [questionMessage(slot, Translate.instant(key))] : [];
  });
}

/** Whether the player counts down to the end of an attempt. */
export function shouldShowTimeLeft(rules: string[], attempt: AddonModQuizAttemptWSData, endTime: number): boolean {
  if (attempt.state !== AddonModQuizAttemptStates.IN_PROGRESS) return false;
  return AddonModQuizAccessRuleDelegate.shouldShowTimeLeft(rules, attempt, endTime, CoreSiteClock.timestamp());
}

const questionMessage = (slot: number, message: string): string =>
  Translate.instant('core.question.questionmessage', { $a: slot, $b: message });
