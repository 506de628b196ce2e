// When the line breaks while answers are being sent, nobody knows whether the site has them. So the device remembers what
// it has sent until the site has answered. Where the site has any of that, a newer answer takes its place. Where it has
// something else, somebody has answered on another device since.
import { hasSameLine, hasSameWords } from '@/core/classes/arrived';
import type { CoreSite } from '@/core/classes/site/site';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { isSameText } from '@/core/features/editor/classes/same-text';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import type { AddonModQuizAnswers } from '../../types';
import { ADDON_MOD_QUIZ_SENT_TABLE, type AddonModQuizSentRecord } from '../database';

/** What was sent of an attempt, if the site's answer never came. */
export interface AddonModQuizSent {
  versions: AddonModQuizAnswers[];
  /** The sequence checks right before the end of the attempt was sent, by slot. Absent when it was not sent. */
  end?: Record<number, number>;
  /** Whether the attempt goes on on the site, and not on the device. */
  isOnline?: boolean;
}

/** Fields that belong to one showing of a question, or to files, and not to the answer itself. */
const PASSING = /^(:|-seen$|attachments|answer:itemid$)/;

export async function getSent(attemptId: number, siteId: string): Promise<AddonModQuizSent> {
  const db = await CoreSites.getSiteDb(siteId);
  const [record] = await db.getRecords<AddonModQuizSentRecord>(ADDON_MOD_QUIZ_SENT_TABLE, { attemptid: attemptId });
  return { versions: [], ...CoreTextUtils.parseJSON<Partial<AddonModQuizSent>>(record?.sequencechecks ?? '', {}) };
}

export const toSentRow = (site: CoreSite, attemptId: number, sent: AddonModQuizSent): CoreWaitingRow =>
  toWaitingRow<AddonModQuizSentRecord>(site, ADDON_MOD_QUIZ_SENT_TABLE, {
    attemptid: attemptId,
    sequencechecks: JSON.stringify(sent),
  });

/** Replaces what is remembered of an attempt. */
export async function setSent(attemptId: number, sent: AddonModQuizSent, siteId: string): Promise<void> {
  await storeRows([toSentRow(await CoreSites.getSite(siteId), attemptId, sent)]);
}

export async function forgetSent(attemptId: number, siteId: string): Promise<void> {
  const db = await CoreSites.getSiteDb(siteId);
  await db.deleteRecords(ADDON_MOD_QUIZ_SENT_TABLE, { attemptid: attemptId });
}

export const toSequenceChecks = (questions: CoreQuestionRecord[]): Record<number, number> =>
  Object.fromEntries(questions.map(({ slot, sequencecheck = 0 }) => [slot, sequencecheck]));

/** Whether the site has this answer to a question. Its files may be others. */
export function hasAnswer(question: CoreQuestionRecord, answers: AddonModQuizAnswers): boolean {
  const { form, known, given } = compare(question, answers);
  // where nothing is chosen, an answer has no such field
  const choices = form.querySelectorAll<HTMLInputElement>('[type="radio"]:checked:not([value="-1"])');
  return (
    given.length > 0 &&
    [...given, ...Array.from(choices, ({ name }) => name)].every((name) => isSame(name, answers, known))
  );
}

/** Whether a field says the same in two versions of the answers of a page. */
export function isSame(name: string, first: AddonModQuizAnswers, second: AddonModQuizAnswers): boolean {
  if (PASSING.test(CoreQuestion.removeQuestionPrefix(name))) return true;
  const [text, other] = [toText(first[name]), toText(second[name])];
  const isHtml = String(first[`${name}format`]) === '1';
  // the words come first, as the rest takes long while somebody is typing
  return text === other || (isHtml && hasSameWords(text, other) && isSameText(text, other));
}

/** Whether a question in a review shows another answer. Essays have no field there, and other types may have none. */
export function showsOther(question: CoreQuestionRecord, answers: AddonModQuizAnswers): boolean {
  const { form, known, given } = compare(question, answers);
  const essay = form.querySelector('.qtype_essay_response')?.innerHTML;
  return given.some((name) => {
    const field = CoreQuestion.removeQuestionPrefix(name);
    const shown = field === 'answer' ? (essay ?? known[name]) : known[name];
    return shown !== undefined && !PASSING.test(field) && !hasSameLine(String(shown), String(answers[name]));
  });
}

/** The fields of a question on the site, what they hold, and the names of those that were answered here. */
function compare({ html, slot }: CoreQuestionRecord, answers: AddonModQuizAnswers) {
  const form = CoreDomUtils.convertToElement(`<form>${html}</form>`).querySelector('form')!;
  const known = CoreQuestionHelper.getAnswersFromForm(form);
  // "-1" takes a choice back; then the site may show nothing chosen
  for (const { name } of form.querySelectorAll<HTMLInputElement>('[type="radio"]')) known[name] ??= '-1';
  const given = Object.keys(answers).filter((name) => CoreQuestion.getQuestionSlotFromName(name) === slot);
  return { form, known, given };
}

/** Whether the site ignores other answers to a question, as it has checked the last one: for good, or until the next try. */
export const isChecked = ({ html, state }: CoreQuestionRecord): boolean =>
  !!CoreQuestion.getState(state)?.finished || html.includes('-tryagain"');

/**
 * Without the numbers of the draft areas, which stand in the addresses of files. What is saved while somebody is typing
 * may not be HTML yet.
 */
const toText = (value: unknown): string =>
  CoreTextUtils.formatHtmlLines(String(value ?? '').replace(/(\/user\/draft\/)\d+/g, '$1'));
