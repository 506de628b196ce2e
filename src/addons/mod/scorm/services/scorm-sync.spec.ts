/*
 * Runs whole syncs against a demo site and checks where the attempts end up. The helpers play an
 * attempt on the site or store one on the device and give it a bookmark, so that outcome can tell
 * by the bookmarks which attempt has got which number. The tests and helpers share scorm and
 * scoId: beforeEach sets them to one package, and a test that needs another calls use before it
 * plays anything. Tests of a broken line cut the connection or lose an answer, and bring the line
 * back before they sync again.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { ADDON_MOD_SCORM_AUTO_SYNCED, ADDON_MOD_SCORM_COMPONENT } from '../constants';
import { getPackage, Packages, usePackages } from '../testing';
import type { AddonModScormRecord, AddonModScormTrack } from '../types';
import { AddonModScorm } from './scorm';
import { AddonModScormHelper } from './scorm-helper';
import { AddonModScormOffline } from './scorm-offline';
import { AddonModScormSync } from './scorm-sync';

const STATUS = 'cmi.core.lesson_status';
const LOCATION = 'cmi.core.lesson_location';
const SCORE = 'cmi.core.score.raw';
let demoSite: DemoSite, site: CoreSite, scorm: AddonModScormRecord, scoId: number;
beforeEach(async () => {
  ({ demoSite, site } = await usePackages());
  await use(Packages.QUESTIONS);
});

async function use(cmId: number): Promise<void> {
  scorm = await getPackage(demoSite, cmId);
  scoId = (await AddonModScorm.getScos(scorm.id)).find(({ launch }) => launch)!.id;
}

const track = (element: string, value: string | number): AddonModScormTrack => ({ element, value });
/** An attempt on the site, with a bookmark to tell it by. */
const playOnline = async (attempt: number, location: string, status = 'completed'): Promise<void> => {
  await AddonModScorm.saveTracksOnline(scorm.id, scoId, attempt, [track(LOCATION, location), track(STATUS, status)]);
  await AddonModScorm.invalidateAllScormData(scorm.id);
};
const write = (attempt: number, ...tracks: AddonModScormTrack[]): Promise<void> =>
  AddonModScormOffline.saveTracks(scorm, scoId, attempt, tracks, {});
/** An attempt that begins on the device. */
const playOffline = async (attempt: number, location: string, status = 'completed'): Promise<void> => {
  await AddonModScormHelper.createOfflineAttempt(scorm, attempt, 0);
  await write(attempt, track(LOCATION, location), track(STATUS, status));
};
/** Makes an attempt on the device older or younger. */
const setCreated = (attempt: number, timecreated: number) =>
  site.getDb().updateRecords('addon_mod_scorm_attempts', { timecreated }, { attempt });

/** The bookmarks of all attempts on the site, and the numbers of those on the device. */
async function outcome(): Promise<[string[], number[]]> {
  // Without this, the bookmarks could come from stored answers instead of from the site.
  await AddonModScorm.invalidateAllScormData(scorm.id);
  const { online, offline } = await AddonModScorm.getAttemptCount(scorm.id);
  return [
    await Promise.all(
      online.map(async (attempt) =>
        String((await AddonModScorm.getScormUserData(scorm.id, attempt))[scoId].userdata[LOCATION]),
      ),
    ),
    offline,
  ];
}

it('sends attempts that come after those of the site', async () => {
  // With nothing on the device, the sync ends early and reports no update.
  expect(await AddonModScormSync.syncScorm(scorm)).toEqual({ warnings: [], attemptFinished: false, updated: false });
  await playOnline(1, 'a');
  await playOffline(2, 'b');
  // A score of 0 must get through as a value and not as an empty text. The site gives it back as
  // '0'.
  await write(2, track(SCORE, 0));
  expect(await AddonModScormSync.syncScorm(scorm)).toEqual({ warnings: [], attemptFinished: true, updated: true });
  expect(await outcome()).toEqual([['a', 'b'], []]);
  expect((await AddonModScorm.getScormUserData(scorm.id, 2))[scoId].userdata[SCORE]).toBe('0');
});

// Attempt 2 has a number that is still free, but attempt 1 is unfinished, so the sync stops with a
// warning before it sends anything.
it('waits while an attempt on the site goes on', async () => {
  await playOnline(1, 'a', 'incomplete');
  await playOffline(2, 'b');
  const result = await AddonModScormSync.syncScorm(scorm);
  expect([result, await outcome()]).toEqual([
    { warnings: [expect.stringContaining('not finished')], attemptFinished: false, updated: false },
    [['a'], [2]],
  ]);
});

// The limit of this package lets attempt 2 through and holds back attempt 3, which stays on the
// device instead of being deleted.
it('sends no more attempts than there may be', async () => {
  await use(Packages.TWICE);
  await playOnline(1, 'a');
  await playOffline(2, 'b');
  await playOffline(3, 'c');
  await AddonModScormSync.syncScorm(scorm);
  expect(await outcome()).toEqual([['a', 'b'], [3]]);
});

it('goes on with an attempt of the site that nobody has touched since', async () => {
  await playOnline(1, 'a', 'incomplete');
  // The device remembers what the site had at this moment. As the site still has the same when the
  // sync compares them, the attempt keeps its number.
  await AddonModScormHelper.convertAttemptToOffline(scorm, 1);
  await write(1, track(LOCATION, 'b'), track(STATUS, 'completed'));
  // The number of attempts doesn't grow here. This counts as finished because attempt 1 was
  // incomplete before the sync and is complete after it.
  expect(await AddonModScormSync.syncScorm(scorm)).toMatchObject({ attemptFinished: true, updated: true });
  expect(await outcome()).toEqual([['b'], []]);
});

it('makes no further attempt of one with which nobody has gone on on the device', async () => {
  await playOnline(1, 'a', 'incomplete');
  await AddonModScormHelper.convertAttemptToOffline(scorm, 1);
  // The site moves on to 'b', but the device has added nothing to its copy. The copy is deleted
  // instead of becoming attempt 2.
  await playOnline(1, 'b', 'incomplete');
  await AddonModScormSync.syncScorm(scorm);
  expect(await outcome()).toEqual([['b'], []]);
});

it('goes on from what the site has just got, when the line goes right after it', async () => {
  await playOnline(1, 'a', 'incomplete');
  await AddonModScorm.getScormUserData(scorm.id, 1);
  // Both saves are under way at once. The stored data must end up with the values of both, as the
  // conversion has no connection to ask the site again.
  await Promise.all(
    [track(LOCATION, 'b'), track(SCORE, 50)].map((changed) =>
      AddonModScorm.saveTracksOnline(scorm.id, scoId, 1, [changed]),
    ),
  );
  playConnection('none');
  await AddonModScormHelper.convertAttemptToOffline(scorm, 1);
  expect((await AddonModScormOffline.getScormUserData(scorm.id, 1))[scoId].userdata).toMatchObject({
    [LOCATION]: 'b',
    status: 'incomplete',
    score_raw: 50,
  });
  await write(1, track(STATUS, 'completed'));

  playConnection('wifi');
  await AddonModScormSync.syncScorm(scorm);
  // If the device still took 'a' for the site's bookmark, 'b' could pass for a change made
  // elsewhere, and there would be two attempts here.
  expect(await outcome()).toEqual([['b'], []]);
});

it('goes on with an attempt that has changed since it was sent without hearing of it', async () => {
  await playOnline(1, 'a', 'incomplete');
  await AddonModScorm.getScormUserData(scorm.id, 1);
  // The site stores 'b' but the device gets an error, so the device can't tell whether the results
  // have arrived.
  demoSite.breaksAfter = 'mod_scorm_insert_scorm_tracks';
  await expect(AddonModScorm.saveTracksOnline(scorm.id, scoId, 1, [track(LOCATION, 'b')])).rejects.toThrow();
  await AddonModScormHelper.convertAttemptToOffline(scorm, 1);
  await write(1, track(LOCATION, 'c'), track(STATUS, 'completed'));
  demoSite.offline = false;
  await AddonModScormSync.syncScorm(scorm);
  // A single bookmark shows that the 'b' on the site was recognised as the device's own, and that
  // 'c' went into the same attempt.
  expect(await outcome()).toEqual([['c'], []]);
});

it('finds a place for each attempt whose number the site has given away', async () => {
  // the third was made on the device; then the second was gone on with there, while the site got to five
  for (const attempt of [1, 2]) await playOnline(attempt, `site ${attempt}`);
  await playOffline(3, 'first');
  await AddonModScormHelper.convertAttemptToOffline(scorm, 2);
  await write(2, track(LOCATION, 'second'));
  // The times decide the order of the attempts that have to move: 3 is older than 2 in spite of
  // its higher number.
  await setCreated(3, 100);
  await setCreated(2, 200);
  for (const attempt of [2, 3, 4, 5]) await playOnline(attempt, `site ${attempt}, later`);
  await AddonModScormSync.syncScorm(scorm);
  // The last number on the site is 5. Attempt 3 began on the device and becomes 5 + 1 = 6. Attempt
  // 2 is younger (200 > 100), so it comes after that one, as 6 + 1 = 7.
  expect(await outcome()).toEqual([
    ['site 1', 'site 2, later', 'site 3, later', 'site 4, later', 'site 5, later', 'first', 'second'],
    [],
  ]);
});

it('drops what can’t come after an attempt that goes on', async () => {
  await playOnline(1, 'a');
  await AddonModScormHelper.convertAttemptToOffline(scorm, 1);
  await write(1, track(LOCATION, 'b'));
  await playOffline(2, 'c', 'incomplete');
  // This makes attempt 1 the younger one, which would have to come after attempt 2. As attempt 2
  // is still incomplete, attempt 1 is deleted with a warning.
  await setCreated(2, 100);
  await playOnline(1, 'changed');
  expect((await AddonModScormSync.syncScorm(scorm)).warnings).toEqual([
    expect.stringContaining('attempt 1 was deleted'),
  ]);
  // Attempt 2 needs no new number: it follows the finished attempt 1 of the site.
  expect(await outcome()).toEqual([['changed', 'c'], []]);
});

it('sends the rest of an attempt later', async () => {
  await use(Packages.WALK);
  const scos = (await AddonModScorm.getScos(scorm.id)).filter(({ launch }) => launch);
  await playOffline(1, 'a');
  await AddonModScormOffline.saveTracks(scorm, scos[1].id, 1, [track(LOCATION, 'b'), track(SCORE, 85)], {});
  // One call fails and the other goes through, so one part of the attempt arrives although the
  // sync rejects.
  demoSite.failNext('dberror', { functionName: 'mod_scorm_insert_scorm_tracks' });
  await expect(AddonModScormSync.syncScorm(scorm)).rejects.toMatchObject({ errorcode: 'dberror' });
  // These are the tracks that are marked as synced. They stay on the device until the rest has
  // arrived too, so that the next sync knows what the site has.
  expect((await AddonModScormOffline.getScormStoredData(scorm.id, 1, false, true)).length).toBeGreaterThan(0);
  await AddonModScormSync.syncScorm(scorm);
  expect(await outcome()).toEqual([['a'], []]);
});

it('sends no attempt twice', async () => {
  await playOffline(1, 'a');
  demoSite.breaksAfter = 'mod_scorm_insert_scorm_tracks'; // the results arrive, but the answer is lost
  // No part counts as sent, so the tracks stay unmarked even though the site has them.
  await expect(AddonModScormSync.syncScorm(scorm)).rejects.toThrow();
  demoSite.offline = false;
  await AddonModScormSync.syncScorm(scorm);
  // The next sync finds number 1 taken and must recognise the device's own results there.
  // Otherwise they would come a second time, as attempt 2.
  expect(await outcome()).toEqual([['a'], []]);
});

it('runs in the background, but not while somebody plays', async () => {
  const told = vi.fn();
  const block = [ADDON_MOD_SCORM_COMPONENT, scorm.id, 'player'] as const;
  CoreEvents.on(ADDON_MOD_SCORM_AUTO_SYNCED, told, site.getId());
  await playOffline(1, 'a');
  CoreSync.blockOperation(...block);
  // A sync of a blocked package rejects, while the sync of all packages passes over it without an
  // error or an event.
  await expect(AddonModScormSync.syncScorm(scorm)).rejects.toThrow();
  // Forced, so that the time of the last sync plays no part in whether the package is skipped.
  await AddonModScormSync.syncAllScorms(undefined, true);
  expect(told).not.toHaveBeenCalled();
  CoreSync.unblockOperation(...block);
  await AddonModScormSync.syncAllScorms(undefined, true);
  expect(told).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ scormId: scorm.id, warnings: [], attemptFinished: true, updated: true }),
  );
});

it('gives an attempt another number, with all that belongs to it', async () => {
  await playOffline(2, 'a');
  // Sets the mark so that its loss can be seen: what was sent under number 2 has not been sent
  // under number 5.
  await AddonModScormOffline.markAsSynced(scorm.id, 2, scoId);
  await AddonModScormOffline.changeAttemptNumber(scorm.id, 2, 5);
  const tracks = await AddonModScormOffline.getScormStoredData(scorm.id, 5);
  expect([
    tracks.length > 1,
    tracks.every(({ synced }) => !synced),
    await AddonModScormOffline.getScormStoredData(scorm.id, 2),
  ]).toEqual([true, true, []]);

  const db = site.getDb();
  // Taken before the spy replaces it, as the mock would otherwise call itself without end.
  const { updateRecords } = db;
  vi.spyOn(db, 'updateRecords').mockImplementation((table, ...rest) =>
    table.endsWith('tracks') ? Promise.reject(new Error('Full')) : updateRecords.call(db, table, ...rest),
  );
  // The tracks can't be updated while other tables still can. The attempt must then stand under 5
  // alone, and not partly under 2.
  await expect(AddonModScormOffline.changeAttemptNumber(scorm.id, 5, 2)).rejects.toThrow('Full');
  expect((await AddonModScormOffline.getAttempts(scorm.id)).map(({ attempt }) => attempt)).toEqual([5]);
});

it('goes on from the last save when the line goes before the site can be asked again', async () => {
  // Reads the list of attempts while the site has none. The test doesn't ask for it again until
  // the line has gone, and by then it must include attempt 1.
  await AddonModScorm.getAttemptCount(scorm.id);
  await playOnline(1, 'a', 'incomplete');
  await AddonModScorm.getScormUserData(scorm.id, 1);
  await AddonModScorm.saveTracksOnline(scorm.id, scoId, 1, [track(LOCATION, 'b')]);
  playConnection('none');
  expect((await AddonModScorm.getScormUserData(scorm.id, 1))[scoId].defaultdata[LOCATION]).toBe('b');
  expect((await AddonModScorm.getAttemptCount(scorm.id)).online).toEqual([1]);
});
