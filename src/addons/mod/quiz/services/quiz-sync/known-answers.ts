import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { AddonModQuizQuestionAnswers } from '../quiz-offline';

/** What belongs to one showing of a question, and not to its answer: the sequence check and the draft areas. */
const PASSING = /^(:|attachments$|answer:itemid$)/;

/** The same with files that wait on the device, as only the site's own can be compared. */
const PASSING_OR_FILES = /^(:|attachments|answer:itemid$)/;

/**
 * Leaves out the answers that the site has as well.
 *
 * @param ignoreFiles Whether an answer counts as known when only its files may be others.
 */
export function dropKnownAnswers(
  answers: Record<number, AddonModQuizQuestionAnswers>,
  questions: Record<number, CoreQuestionRecord | undefined>,
  ignoreFiles = false,
): Record<number, AddonModQuizQuestionAnswers> {
  return Object.fromEntries(
    Object.entries(answers).filter(([slot, { answers: given, prefix }]) => {
      const question = questions[Number(slot)];
      const known = question && readAnswers(question);
      const passing = ignoreFiles ? PASSING_OR_FILES : PASSING;
      return (
        !known ||
        Object.entries(given).some(([name, value]) => !passing.test(name) && differs(value, known[prefix + name]))
      );
    }),
  );
}

const differs = (given: unknown, known: unknown): boolean => toText(given) !== toText(known);

/** Without the numbers of the draft areas, which stand in the addresses of files. */
const toText = (value: unknown): string => String(value ?? '').replace(/(\/user\/draft\/)\d+/g, '$1');

/** What the form of a question holds when the site shows it. */
const readAnswers = ({ html }: CoreQuestionRecord): CoreQuestionAnswerMap =>
  CoreQuestionHelper.getAnswersFromForm(CoreDomUtils.convertToElement(`<form>${html}</form>`).querySelector('form'));
