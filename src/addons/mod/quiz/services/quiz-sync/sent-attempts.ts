import type { CoreSite } from '@/core/classes/site/site';
import { type CoreWaitingRow, toWaitingRow } from '@/core/classes/waiting-row';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { ADDON_MOD_QUIZ_SENT_TABLE, type AddonModQuizSentRecord } from '../database';

/** Sequence checks by slot, as they were on the site before it was sent something. */
export type SentSequenceChecks = Record<number, number>;

/** Stands among the slots for the end of the attempt, if that was sent as well. */
const END = 0;

/** Stands among the slots for an attempt that went on on the site, and not on the device. */
const ONLINE = -1;

/** Stands among the slots for a page that the site has had before, so that its sequence checks are from before that. */
const AGAIN = -2;

/*
 * When the line breaks while answers are being sent, nobody knows whether the site has them. If it has, its sequence checks have moved
 * on, and would refuse what the user answers afterwards. So the device remembers what it was about to send, until the site has answered.
 */

/** What was sent of an attempt, if the site's answer never came. */
export async function getSentAttempt(attemptId: number, siteId: string): Promise<SentSequenceChecks | undefined> {
  const db = await CoreSites.getSiteDb(siteId);
  const [record] = await db.getRecords<AddonModQuizSentRecord>(ADDON_MOD_QUIZ_SENT_TABLE, { attemptid: attemptId });
  return record && CoreTextUtils.parseJSON<SentSequenceChecks>(record.sequencechecks, {});
}

export async function storeSentAttempt(
  attemptId: number,
  questions: Pick<CoreQuestionRecord, 'slot' | 'sequencecheck'>[],
  isEnd: boolean,
  siteId: string,
): Promise<void> {
  await setSentAttempt(attemptId, toSequenceChecks(questions, isEnd), siteId);
}

/** What is kept of an attempt that goes on on the site, while something is sent to it. */
export const toSentAttemptRow = (
  site: CoreSite,
  attemptId: number,
  questions: Pick<CoreQuestionRecord, 'slot' | 'sequencecheck'>[],
  isEnd: boolean,
  isAgain: boolean,
): CoreWaitingRow =>
  toWaitingRow<AddonModQuizSentRecord>(site, ADDON_MOD_QUIZ_SENT_TABLE, {
    attemptid: attemptId,
    sequencechecks: JSON.stringify({
      ...toSequenceChecks(questions, isEnd),
      [ONLINE]: 1,
      ...(isAgain && { [AGAIN]: 1 }),
    }),
  });

function toSequenceChecks(
  questions: Pick<CoreQuestionRecord, 'slot' | 'sequencecheck'>[],
  isEnd: boolean,
): SentSequenceChecks {
  const checks: SentSequenceChecks = Object.fromEntries(
    questions.map(({ slot, sequencecheck }) => [slot, sequencecheck ?? 0]),
  );
  if (isEnd) checks[END] = 1;
  return checks;
}

/** Whether the app ended while it was sending answers to an attempt that went on on the site. */
export const wasOnline = (sent: SentSequenceChecks = {}): boolean => ONLINE in sent;

export const wasSentAgain = (sent: SentSequenceChecks = {}): boolean => AGAIN in sent;

export const wasEndSent = (sent: SentSequenceChecks = {}): boolean => END in sent;

export const forgetSentAttempt = (attemptId: number, siteId: string): Promise<void> =>
  setSentAttempt(attemptId, undefined, siteId);

/** Replaces what is remembered of an attempt. */
export async function setSentAttempt(
  attemptId: number,
  sequenceChecks: SentSequenceChecks | undefined,
  siteId: string,
): Promise<void> {
  const db = await CoreSites.getSiteDb(siteId);
  if (sequenceChecks) {
    await db.insertRecord(ADDON_MOD_QUIZ_SENT_TABLE, {
      attemptid: attemptId,
      sequencechecks: JSON.stringify(sequenceChecks),
    });
  } else {
    await db.deleteRecords(ADDON_MOD_QUIZ_SENT_TABLE, { attemptid: attemptId });
  }
}

/** Whether the sequence check of a question has only changed by what this device has sent. */
export function hasOnlyOwnChanges(
  { slot, sequencecheck = 0 }: CoreQuestionRecord,
  sent: SentSequenceChecks = {},
): boolean {
  return slot in sent && (sequencecheck === sent[slot] || sequencecheck === sent[slot] + 1);
}
