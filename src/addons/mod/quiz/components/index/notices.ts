import { Translate } from '@/core/singletons';
import type { AddonModQuizQuizData } from '../../types';
import type { AddonModQuizSupport } from './support';

/** Something that is in the way of an attempt, or of its end. */
export interface AddonModQuizNotice {
  /** Classes of its card. Styles of sites find it by them, as its lines by theirs. */
  classes: string;
  lines: { text: string; classes?: string }[];
}

/** @param preventMessages What the site says to an attempt. */
export function getNotices(
  { hasquestions, preferredbehaviour = '' }: AddonModQuizQuizData,
  support: AddonModQuizSupport,
  preventMessages: string[],
): AddonModQuizNotice[] {
  const { unsupportedQuestions, hasSupportedQuestions, unsupportedRules, behaviourSupported } = support;
  const questions = hasSupportedQuestions
    ? {
        classes: 'core-warning-card',
        lines: withNames(
          'unsupported-question',
          unsupportedQuestions,
          'addon.mod_quiz.canattemptbutnotsubmit',
          'addon.mod_quiz.warningquestionsnotsupported',
        ),
      }
    : danger(
        'unsupported-questions',
        withNames('unsupported-question', unsupportedQuestions, 'addon.mod_quiz.errorquestionsnotsupported'),
      );
  return [
    danger(
      'prevent-messages',
      preventMessages.map((text) => ({ text })),
    ),
    danger('no-questions', hasquestions === 0 ? texts('addon.mod_quiz.noquestions') : []),
    questions,
    danger(
      'unsupported-rules',
      withNames('unsupported-rule', unsupportedRules, 'addon.mod_quiz.errorrulesnotsupported'),
    ),
    danger(
      'unsupported-behaviours',
      withNames(
        'unsupported-behaviour',
        behaviourSupported ? [] : [preferredbehaviour],
        'addon.mod_quiz.errorbehaviournotsupported',
      ),
    ),
  ].filter(({ lines }) => lines.length);
}

type Lines = AddonModQuizNotice['lines'];

const danger = (name: string, lines: Lines): AddonModQuizNotice => ({
  classes: `core-danger-card addon-mod_quiz-${name}`,
  lines,
});

const texts = (...keys: string[]): Lines => keys.map((key) => ({ text: Translate.instant(key) }));

/** Texts about something, and its names below. Nothing without names. */
const withNames = (kind: string, names: string[], ...keys: string[]): Lines =>
  names.length
    ? [
        ...texts(...keys),
        ...names.map((text) => ({ text, classes: `addon-mod_quiz-${kind} addon-mod_quiz-${kind}-${text}` })),
      ]
    : [];
