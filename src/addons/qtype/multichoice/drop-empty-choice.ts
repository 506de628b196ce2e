import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';

/** Takes the field of a question out of the answers when nothing is chosen: the site would take an empty text for a choice. */
export function dropEmptyChoice({ optionsName }: CoreQuestionRecord, answers: CoreQuestionAnswerMap): void {
  if (optionsName && answers[optionsName] === '') delete answers[optionsName];
}
