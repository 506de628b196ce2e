/*
 * Bases completeness, gradability and sameness on the one key "answer" and ignores other keys in
 * the map.
 */
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreUtils } from '@/core/services/utils';

/** A type with a single field, "answer". */
export abstract class AddonQtypeSingleAnswerHandler implements CoreQuestionHandler {
  abstract name: string;
  abstract type: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  isCompleteResponse(_question: CoreQuestionRecord, { answer }: CoreQuestionAnswerMap): number {
    // The string "0" is truthy and counts as an answer; an empty string or a missing key gives 0.
    return answer ? 1 : 0;
  }

  isGradableResponse(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    // Goes through the method, so a subclass that overrides completeness changes gradability with
    // it.
    return this.isCompleteResponse(question, answers);
  }

  isSameResponse(
    _question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
  ): boolean {
    return CoreUtils.sameAtKeyMissingIsBlank(previous, current, 'answer');
  }
}
