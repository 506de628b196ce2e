/*
 * Sends changes through trySending on a logged-in demo site and counts two tables: the one in
 * which a change waits, and the outbox that holds it while it is on its way. An ended app is
 * played by giving the outbox rows another run number and applying the site's schemas again, after
 * which left rows must have been restored. Promises that the tests settle themselves decide when a
 * change arrives or fails. Writes and deletions that nobody awaits are covered by vi.waitFor.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { CoreError } from '@/core/classes/errors/error';
import { trySending } from '@/core/classes/send-or-store';
import type { CoreSite } from '@/core/classes/site/site';
import { toWaitingRow } from '@/core/classes/waiting-row';
import { CoreEditorOffline } from '@/core/features/editor/services/editor-offline';
import {
  type CoreEditorDraft,
  DRAFTS_TABLE_NAME,
  EDITOR_SITE_SCHEMA,
} from '@/core/features/editor/services/editor-offline-db';
import { CoreEditorLastWords } from '@/core/features/editor/services/last-words';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { useLoggedInSite } from '@/testing/demo-site';

/** Two equal notes are two, as the table has no key. A question has one answer. */
const NOTES: CoreSiteSchema = {
  name: 'notes',
  version: 1,
  tables: [
    { name: 'notes', columns: [{ name: 'text', type: 'TEXT' }] },
    { name: 'answers', columns: [{ name: 'question', type: 'INTEGER', primaryKey: true }, { name: 'text' }] },
  ],
};
let site: CoreSite;

beforeEach(async () => {
  ({ site } = await useLoggedInSite('student', { schemas: [NOTES, EDITOR_SITE_SCHEMA] }));
});

const write = (send: () => Promise<unknown>, text = 'Mine'): Promise<boolean> =>
  trySending({ siteId: site.getId(), send, rows: async () => toWaitingRow(site, 'notes', { text }) });
const lost = (): Promise<never> => Promise.reject(new CoreError('The line is gone'));
/**
 * The waiting notes come first, then the outbox: [0, 1] is a change on its way, [1, 0] one that
 * waits.
 */
const count = (): Promise<number[]> =>
  Promise.all(['notes', OUTBOX_TABLE_NAME].map((table) => site.getDb().countRecords(table)));
const startAgain = async (): Promise<void> => {
  // Restoring takes only rows whose run differs from the current one, which is the time when the
  // module was loaded. With 1 they look like those of an earlier run.
  await site.getDb().updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
  await CoreSites.migrateSiteSchemas(site);
};

it('a change that did not arrive waits once, whenever the app ends', async () => {
  const batch = vi.spyOn(site.getDb(), 'executeBatch');
  expect(await write(lost)).toBe(false);
  // stored and out of the outbox in the same step
  expect(batch).toHaveBeenCalledOnce();
  // A row still in the outbox would now be added as a second note and give [2, 0], as the table
  // has no key that could prevent it.
  await startAgain();
  expect(await count()).toEqual([1, 0]);
});

it('a change that is on its way stays out of what waits, also when the account is opened once more', async () => {
  let arrive = (): void => undefined;
  const sending = write(() => new Promise<void>((done) => (arrive = done)));
  // Sending doesn't wait for the device, so the outbox row may appear a little later.
  await vi.waitFor(async () => expect(await count()).toEqual([0, 1]));
  // The run number stays as it is here, so restoring has to skip the row. Otherwise the note would
  // wait while it is still being sent.
  await CoreSites.migrateSiteSchemas(site);
  expect(await count()).toEqual([0, 1]);
  arrive();
  expect(await sending).toBe(true);
  // The outbox row is deleted without being awaited, so it can outlive the answer for a moment.
  await vi.waitFor(async () => expect(await count()).toEqual([0, 0]));
});

it.each(['has arrived', 'has not arrived', 'was made offline'])(
  'a change that fails late takes the place of no newer one, which %s',
  async (fate) => {
    const answer = (question: number, text: string, send: () => Promise<unknown>, mustWait = false): Promise<boolean> =>
      trySending({
        siteId: site.getId(),
        mustWait,
        send,
        rows: async () => toWaitingRow(site, 'answers', { question, text }),
      });
    let fail = (): void => undefined;
    // Both older answers share this promise, so one call of fail() lets them fail together, after
    // the newer answer is settled.
    const failing = new Promise<void>((done) => (fail = done)).then(lost);
    const older = [1, 2].map((question) => answer(question, 'Yes', () => failing));
    await vi.waitFor(async () => expect(await count()).toEqual([0, 2]));

    const arrives = fate === 'has arrived';
    // Only question 2 gets a newer answer. Its older row must leave the outbox, while that of
    // question 1 stays, hence one row remains of two.
    expect(await answer(2, 'No', arrives ? () => Promise.resolve() : lost, fate === 'was made offline')).toBe(arrives);
    // the app may also end before the older one has failed
    await vi.waitFor(async () => expect(await count()).toEqual([0, 1]));
    fail();
    await Promise.all(older);
    // The late failure still puts question 1 among what waits. For question 2 the old 'Yes' must
    // not appear: there is no row if 'No' has arrived, and 'No' itself if that waits.
    expect(await site.getDb().getAllRecords('answers')).toEqual([
      { question: 1, text: 'Yes' },
      ...(arrives ? [] : [{ question: 2, text: 'No' }]),
    ]);
  },
);

it('a full device sends all the same, and says so when that fails, too', async () => {
  const full = (): Promise<never> => Promise.reject(new CoreError('The device is full'));
  // This breaks keeping the change at the start, and the mock of executeBatch breaks the second
  // try after a failed sending.
  vi.spyOn(site.getDb(), 'insertRecord').mockImplementation(full);
  vi.spyOn(site.getDb(), 'executeBatch').mockImplementation(full);
  expect(await write(() => Promise.resolve())).toBe(true);
  // The reason of the device has to win over 'The line is gone', as the change is neither sent nor
  // stored.
  await expect(write(lost)).rejects.toThrow('The device is full');
});

it('what is sent by the next start is not offered again as a text that was not sent', async () => {
  // the last one is also the name of a column
  for (const text of ['In a\nhurry', 'In a<br>hurry', 'In', 'text'])
    await CoreEditorOffline.saveDraft('module', 1, text, {}, 'page', text);
  // the app has ended right after the tap
  for (const text of ['In a<br>hurry', 'Later'])
    CoreEditorLastWords.keep(['module', 1, text, {}, 'page', text, '', site.getId()]);
  // A promise that never settles keeps the change on its way, as if the app had ended before the
  // answer.
  void write(() => new Promise(() => undefined), 'In a<br>hurry '); // as keyboards write words
  await vi.waitFor(async () => expect(await count()).toEqual([0, 1]));
  await startAgain();
  await CoreEditorOffline.takeLastWords();
  const drafts = await site.getDb().getAllRecords<CoreEditorDraft>(DRAFTS_TABLE_NAME);
  // The sent text removes its draft with <br> and the one with a line break, and also the kept
  // last words. 'In' stays because whole texts are compared, and 'text' because only the values of
  // a record count, not its column names.
  expect(drafts.map(({ drafttext }) => drafttext)).toEqual(['In', 'text', 'Later']);
});

it('what can’t be restored holds up neither the start nor the rest', async () => {
  const rows = (table: string) => JSON.stringify([{ table, record: { text: 'Mine' } }]);
  // The first can't be parsed, the second names a table that doesn't exist, and the good one comes
  // last, so it is reached only if both failures are passed over.
  for (const left of ['not JSON', rows('nothing'), rows('notes')])
    await site.getDb().insertRecord(OUTBOX_TABLE_NAME, { run: 1, rows: left });
  await startAgain();
  // The two bad rows stay in the outbox, as a row is deleted only in the same batch that stores
  // its contents.
  expect(await count()).toEqual([1, 2]);
});
