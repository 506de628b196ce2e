/*
 * Tests how work done offline reaches a site: blocking items that are in use, remembering sync
 * times and warnings, sharing a running sync, and sending stored changes. A local change may be
 * deleted only after the site has accepted or refused it; any other error leaves it in place. A
 * refusal becomes a warning, and the refused texts and files are kept in CoreRefusedWork. Warnings
 * stay stored until a page, or a later loading of the site, shows them.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreCronDelegateService } from '@/core/services/cron-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { CoreSyncBlockedError } from './errors/sync-blocked-error';
import { CoreWSError } from './errors/ws-error';
import { CoreSyncBaseProvider } from './sync-base';

/**
 * Redeclares four methods of the base class as public fields bound to the instance, so that the
 * tests can call them directly.
 */
class NotesSync<T = string> extends CoreSyncBaseProvider<T> {
  override startSync = super.startSync.bind(this);
  override waitForChanges = super.waitForChanges.bind(this);
  override sendChange = super.sendChange.bind(this);
  override sendStoredChange = super.sendStoredChange.bind(this);
}

describe('CoreSync', () => {
  beforeEach(async () => {
    await useDemoSite();
  });

  it('blocks an item until every operation is through, or its site is left', () => {
    // The item is blocked twice, once without a name for the operation and once as 'player'.
    // Releasing the first must not release the second.
    CoreSync.blockOperation('quiz', 1, undefined, 'a');
    CoreSync.blockOperation('quiz', 1, 'player', 'a');
    CoreSync.unblockOperation('quiz', 1, undefined, 'a');
    expect(CoreSync.isBlocked('quiz', 1, 'a')).toBe(true);
    CoreEvents.trigger(CoreEvents.LOGOUT, {}, 'b');
    expect(CoreSync.isBlocked('quiz', 1, 'a')).toBe(true);
    // Leaving the site lifts its blocks, although 'player' was never released.
    CoreEvents.trigger(CoreEvents.LOGOUT, {}, 'a');
    expect(CoreSync.isBlocked('quiz', 1, 'a')).toBe(false);
  });
});

describe('CoreSyncBaseProvider', () => {
  let sync: NotesSync, siteId: string;

  beforeEach(async () => {
    siteId = (await useLoggedInSite()).site.getId();
    sync = new NotesSync('NotesSync');
  });

  it('remembers when an item was synchronised, and with which warnings', async () => {
    // Only Date is faked. Real timers keep running, so asynchronous work that needs them can't
    // hang.
    vi.useFakeTimers({ toFake: ['Date'] });
    expect([await sync.getSyncTime(1), await sync.getSyncWarnings(1), await sync.isSyncNeeded(1)]).toEqual([
      0,
      [],
      true,
    ]);
    await sync.setSyncTime(1);
    await sync.setSyncWarnings(1, ['Gone']);
    // One millisecond short of the interval no sync is needed; the next millisecond reaches the
    // interval, and one is.
    vi.setSystemTime(Date.now() + sync.syncInterval - 1);
    expect(await sync.isSyncNeeded(1)).toBe(false);
    vi.setSystemTime(Date.now() + 1);
    expect(await sync.isSyncNeeded(1)).toBe(true);
    // Sets the clock back to one interval before the last sync. A sync time in the future must
    // count as outdated, or the item would wait until the clock catches up.
    vi.setSystemTime(Date.now() - 2 * sync.syncInterval);
    expect(await sync.isSyncNeeded(1)).toBe(true);
    expect(await sync.getSyncWarnings(1, siteId)).toEqual(['Gone']);
    expect(sync.getReadableTimeFromTimestamp(0)).toBe('Never');
    vi.useRealTimers();
  });

  it('shares a sync that is going on', async () => {
    // These take the promises' own functions out, so that the test decides when each sync ends.
    let end!: (result: string) => void, fail!: (error: Error) => void;
    const done = sync.addOngoingSync(
      1,
      new Promise((resolve) => {
        end = resolve;
      }),
    );
    expect([sync.isSyncing(1, siteId), sync.isSyncing(1, 'other')]).toEqual([true, false]);
    // Has to be called while the sync is running, as the entry is removed once the sync ends.
    const waiting = sync.waitForSync(1);
    end('sent');
    expect([await done, await waiting, sync.isSyncing(1)]).toEqual(['sent', 'sent', false]);

    const failing = sync.addOngoingSync(
      1,
      new Promise((_, reject) => {
        fail = reject;
      }),
    );
    // Somebody who only waits gets undefined when the sync fails. The error goes to the one who
    // started it.
    const patient = sync.waitForSync(1);
    fail(new Error('No answer'));
    expect(await patient).toBeUndefined();
    expect(sync.getOngoingSync(1)).toBeUndefined();
    await expect(failing).rejects.toThrow('No answer');
  });

  it('synchronises all sites, but only online', async () => {
    const run = vi.fn(async () => undefined);
    await sync.syncOnSites('notes', run);
    expect(run).toHaveBeenCalledExactlyOnceWith(siteId);
    // Offline, the call rejects before it reaches any site, so the count of runs stays at one.
    playConnection('none');
    await expect(sync.syncOnSites('notes', run)).rejects.toThrow("Cannot sync 'notes' because device is offline.");
    expect(run).toHaveBeenCalledOnce();
  });

  it('starts one sync at a time, and none of what the user works on', async () => {
    const run = vi.fn(async () => 'sent');
    CoreSync.blockOperation('notes', 1);
    await expect(sync.startSync(1, siteId, run, 'notes')).rejects.toBeInstanceOf(CoreSyncBlockedError);
    // Releasing the block starts the network handlers, so that work held back can go on. The mock
    // keeps them from really running.
    const begin = vi.spyOn(TestBed.inject(CoreCronDelegateService), 'startNetworkHandlers').mockReturnValue();
    CoreSync.unblockOperation('notes', 1);
    expect(begin).toHaveBeenCalledOnce();
    // The second call joins the first: both get 'sent' from a single run. The count of 1 also
    // proves that the blocked attempt above never ran.
    const syncs = [1, 2].map(() => sync.startSync(1, siteId, run, 'notes'));
    expect([await Promise.all(syncs), run.mock.calls.length]).toEqual([['sent', 'sent'], 1]);
  });

  it('tells a warning once when a page joins an automatic sync', async () => {
    const show = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
      .mockResolvedValue(document.createElement('ion-alert'));
    const notes = new NotesSync<{ warnings: string[] }>('NotesSync');
    const [automatic, own] = [1, 2].map(() => notes.startSync(1, siteId, async () => ({ warnings: ['Gone'] })));
    // The page asks for the warnings as soon as its own promise resolves, without waiting until
    // the automatic side has stored them. The alert must still appear exactly once, and the page
    // must be left with no warnings to tell itself.
    const forPage = own.then(async ({ warnings }) => {
      await notes.showSyncWarnings(1);
      return warnings;
    });
    await notes.keepSyncWarnings(1, (await automatic).warnings, siteId);
    expect([await forPage, show.mock.calls]).toEqual([[], [[{ message: '<p>Gone</p>', buttons: ['OK'] }]]]);
  });

  // The columns are the title, the error from sending, the expected result and how often the
  // change is forgotten. A CoreWSError is an answer from the site, so the change is settled and
  // deleted. With a plain Error nobody knows whether it arrived, so it is kept and the error is
  // passed on.
  it.each([
    ['arrives', undefined, { updated: true, warnings: [] }, 1],
    [
      'is refused',
      new CoreWSError({ errorcode: 'closed', message: 'It was closed.' }),
      { updated: true, warnings: [expect.stringContaining('closed')] },
      1,
    ],
    ['gets lost', new Error('The connection broke'), { updated: false, warnings: [] }, 0],
  ])('forgets a change only once the site has decided: when it %s', async (_, error, expected, forgotten) => {
    const result = { updated: false, warnings: [] };
    const forget = vi.fn(async () => undefined);
    const send = (): Promise<void> => (error ? Promise.reject(error) : Promise.resolve());
    // Comparing forgotten with 0 makes this fail if sendChange rejects in one of the first two
    // cases.
    await sync
      .sendChange(result, 'Physics', send, forget, { siteId, texts: [] })
      .catch((failure: unknown) => expect([failure, forgotten]).toEqual([error, 0]));
    expect([result, forget.mock.calls.length]).toEqual([expected, forgotten]);
  });

  it('lets the user copy what the site has refused', async () => {
    const domUtils = TestBed.inject(CoreDomUtilsProvider);
    const copy = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'copyToClipboard').mockResolvedValue();
    const result = { updated: false, warnings: [] as string[] };
    const refusal = new CoreWSError({ errorcode: 'closed', message: 'It was closed.' });
    // Of these, the plain text keeps its "<", the paragraphs become lines, and the undefined value
    // and the number are left out. A blank line separates the texts.
    const work = { siteId, texts: ['a < b', '<p>One</p><p>Two</p>', undefined, 7] };
    // The refused work must already be stored when the local copy is deleted, or a failure in
    // between would lose it.
    const forget = async (): Promise<void> => {
      expect(await CoreRefusedWork.getAll()).toHaveLength(1);
    };
    // Refusing the same work a second time must not add a second entry.
    for (let time = 0; time < 2; time++)
      await sync.sendChange(result, 'Physics', () => Promise.reject(refusal), forget, work);
    expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: result.warnings[0], text: 'a < b\n\nOne\nTwo' }]);

    await sync.keepSyncWarnings(1, result.warnings, siteId);
    await sync.showSyncWarnings(1);
    const alert = await vi.waitUntil(() => [...domUtils.displayedAlerts.values()].at(0));
    // The s flag lets the dots match line breaks within the alert's text.
    await vi.waitFor(() => expect(alert.textContent).toMatch(/Physics.*It was closed\..*a < b.*Two/s));
    [...alert.querySelectorAll('button')].find(({ textContent }) => textContent === 'Copy')!.click();
    expect(copy.mock.calls).toEqual([['a < b\n\nOne\nTwo']]);
    await alert.onDidDismiss();
  });

  it('keeps the files of what the site has refused until the user deletes them', async () => {
    const refusal = new CoreWSError({ errorcode: 'closed', message: 'It was closed.' });
    // two changes that are refused at the same time have files with the same name
    await Promise.all(
      ['Stone', 'Paper'].map(async (text) => {
        // The folders differ but the file names are equal, so one kept file could overwrite the
        // other.
        const folder = `${CoreFile.getSiteFolder(siteId)}/offlineassign/${text}`;
        await CoreFile.writeFile(`${folder}/submission_file/essay.txt`, text);
        // The third function deletes the folder, so the files have to be saved before it is
        // called. The second folder doesn't exist, which must not stop the others from being kept.
        await sync.sendChange(
          { updated: false, warnings: [] },
          'Physics',
          () => Promise.reject(refusal),
          () => CoreFile.removeDir(folder),
          { siteId, texts: [], folders: [folder, `${folder}/none`] },
        );
      }),
    );
    // Both refusals share one entry, which holds the files of both. Their order isn't fixed, hence
    // the sorting below.
    const [work] = await CoreRefusedWork.getAll();
    const texts = await Promise.all(work.files.map(({ fullPath }) => CoreFile.readFile(fullPath)));
    expect(texts.sort()).toEqual(['Paper', 'Stone']);
    await CoreRefusedWork.delete(work);
    await expect(CoreFile.getFile(work.files[0].fullPath)).rejects.toThrow();
  });

  it('sends a newer change after an older one, and deletes only what was sent', async () => {
    const key = { id: 1 };
    const change = { siteId, table: 'notes', key };
    const sent: unknown[] = [];
    const result = { updated: false, warnings: [] };
    const db = await CoreSites.getSiteDb(siteId);
    // Replaces the whole row, as a user's later edit would, and thereby also empties the column
    // sent.
    const write = (value: string) => db.insertRecord('notes', { ...key, value, files: null });
    await db.execute('CREATE TABLE notes (id INTEGER PRIMARY KEY, value, files, sent)');
    await write('older');
    const send = async ({ value }: { value: string }): Promise<void> => {
      sent.push(value);
      // this happens while the older one is being sent
      if (value === 'older') await write('newer');
      // A change in the column sent alone doesn't make the row a newer change: it is neither sent
      // again nor kept.
      if (value === 'newer') await db.updateRecords('notes', { sent: '{}' }, key);
      if (value === 'newest') throw new Error('The connection broke');
    };
    // The row no longer holds 'older' when that has been sent, so it stays and goes out as
    // 'newer'. Only then is it deleted.
    expect(await sync.sendStoredChange(result, 'Physics', change, send)).toBe(true);
    expect([sent, await db.getRecords(change.table, key)]).toEqual([['older', 'newer'], []]);

    await write('newest');
    await expect(sync.sendStoredChange(result, 'Physics', change, send)).rejects.toThrow('The connection broke');
    expect(await db.getRecords(change.table, key)).toMatchObject([{ value: 'newest' }]);
  });

  it('keeps what was dropped unseen, also beside a change that got lost, and tells it once', async () => {
    const show = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
      .mockResolvedValue(document.createElement('ion-alert'));
    // Both are stored at the same time, and neither may overwrite the other.
    await Promise.all(['First', 'Second'].map((warning) => sync.keepSyncWarnings(1, [warning], siteId)));
    const lost = Promise.reject(new Error('The connection broke'));
    // The third warning has to be stored even though the call rejects with the lost change's
    // error.
    await expect(sync.waitForChanges(1, { warnings: ['Third'] }, [lost], siteId)).rejects.toThrow(
      'The connection broke',
    );
    // Two pages ask for the same item at once, but only one alert may come. Item 2 has no warnings
    // and shows none.
    await Promise.all([sync.showSyncWarnings(1), sync.showSyncWarnings(1), sync.showSyncWarnings(2)]);
    expect(show.mock.calls).toMatchObject([[{ message: expect.stringMatching(/First.*Second.*Third/s) as string }]]);
  });

  it('tells once at a start what no page has told for a day', async () => {
    const show = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
      .mockResolvedValue(document.createElement('ion-alert'));
    // The index serves as the item's id: item 0 was synchronised just now, item 1 at timestamp 1,
    // far more than a day ago.
    for (const [id, time] of [Date.now(), 1].entries()) {
      await sync.keepSyncWarnings(id, [`Refused ${id}`], siteId);
      await sync.setSyncTime(id, siteId, time);
    }
    // Loading the site twice shows that the warning is removed once it has been told.
    for (let time = 0; time < 2; time++) await CoreSites.loadSite(siteId);
    await vi.waitFor(() => expect(show.mock.calls).toMatchObject([[{ message: '<p>Refused 1</p>' }]]));
    // The recent warning of item 0 stays stored, as its page may still tell it.
    expect([await sync.getSyncWarnings(0), await sync.getSyncWarnings(1)]).toEqual([['Refused 0'], []]);
  });

  it('tells once what was dropped', () => {
    const warnings: string[] = [];
    sync.addOfflineDataDeletedWarning(warnings, 'Physics', new Error('It was closed.'));
    // The same item and reason give the same text, which is not added to the list again.
    sync.addOfflineDataDeletedWarning(warnings, 'Physics', new Error('It was closed.'));
    expect(warnings).toEqual([expect.stringMatching(/Physics.*It was closed\./)]);
  });
});
