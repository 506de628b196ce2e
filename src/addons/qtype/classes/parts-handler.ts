/*
 * Judges an answer by the values of its parts, whatever their keys: a part counts as chosen unless
 * its value is empty or "0". Completeness asks this of every part and gradability of at least one,
 * while sameness is left to a comparison of all answers.
 */
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import { CoreQuestion } from '@/core/features/question/services/question';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';

const isChosen = (answer: unknown): boolean => !!answer && answer !== '0';

/** A type whose answer has several parts, each with one of the choices that the site gives. */
export abstract class AddonQtypePartsHandler implements CoreQuestionHandler {
  abstract name: string;
  abstract type: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getBehaviour(_question: CoreQuestionRecord, behaviour: string): string {
    return behaviour === 'interactive' ? 'interactivecountback' : behaviour;
  }

  isCompleteResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return Object.values(answers).every(isChosen) ? 1 : 0;
  }

  isGradableResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    // With { p1: "2", p2: "0" } one part is chosen, so this gives 1 while isCompleteResponse gives
    // 0.
    return Object.values(answers).some(isChosen) ? 1 : 0;
  }

  isSameResponse(
    _question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
  ): boolean {
    return CoreQuestion.compareAllAnswers(previous, current);
  }
}
