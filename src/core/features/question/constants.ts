/*
 * Maps the name of a question state to its CSS class, its status key and whether the question is
 * still active or finished. The entries are kept as a list and indexed by name once, when the
 * module loads.
 */
import type { CoreQuestionStateInfo } from './types';

/**
 * Spread into the states below, so that active and finished are opposites in every entry.
 */
const ACTIVE = { active: true, finished: false };
const FINISHED = { active: false, finished: true };

/** What can be said of a question when its state is not known. */
export const UNKNOWN_STATE: CoreQuestionStateInfo = {
  name: 'cannotdeterminestatus',
  class: 'core-question-unknown',
  status: 'cannotdeterminestatus',
  ...ACTIVE,
};

/**
 * Names have to be unique, since a later duplicate would replace the earlier one in the map.
 * Classes may repeat: gradedright and mangrright both look correct.
 */
const STATES: CoreQuestionStateInfo[] = [
  { name: 'todo', class: 'core-question-notyetanswered', status: 'notyetanswered', ...ACTIVE },
  { name: 'invalid', class: 'core-question-invalidanswer', status: 'invalidanswer', ...ACTIVE },
  { name: 'complete', class: 'core-question-answersaved', status: 'answersaved', ...ACTIVE },
  { name: 'needsgrading', class: 'core-question-requiresgrading', status: 'requiresgrading', ...FINISHED },
  { name: 'finished', class: 'core-question-complete', status: 'complete', ...FINISHED },
  { name: 'gaveup', class: 'core-question-notanswered', status: 'notanswered', ...FINISHED },
  { name: 'gradedwrong', class: 'core-question-incorrect', status: 'incorrect', ...FINISHED },
  { name: 'gradedpartial', class: 'core-question-partiallycorrect', status: 'partiallycorrect', ...FINISHED },
  { name: 'gradedright', class: 'core-question-correct', status: 'correct', ...FINISHED },
  { name: 'mangrwrong', class: 'core-question-incorrect', status: 'incorrect', ...FINISHED },
  { name: 'mangrpartial', class: 'core-question-partiallycorrect', status: 'partiallycorrect', ...FINISHED },
  { name: 'mangrright', class: 'core-question-correct', status: 'correct', ...FINISHED },
  UNKNOWN_STATE,
];

/**
 * Looking up a name that isn't listed gives undefined, not UNKNOWN_STATE; that one is found only
 * under its own name.
 */
export const QUESTION_STATES: ReadonlyMap<string, CoreQuestionStateInfo> = new Map(
  STATES.map((state) => [state.name, state]),
);
