/*
 * Checks what becomes of results that a package left behind, against a demo site whose connection
 * can be cut. Before each test, attempt 1 holds 'a' on the site and the package is marked as being
 * played. Tests then leave results on the device with leave, run recover, a sync or store, and
 * compare the state on the site or on the device with the one expected.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { beforeEach, expect, it } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CorePackageResults } from '@/core/services/package-results';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSite } from '@/core/classes/site/site';
import { playConnection } from '@/testing/demo-site';
import { AddonModScormPlayerPage } from '../pages/player/player';
import { getPackage, Packages, usePackages } from '../testing';
import type { AddonModScormRecord } from '../types';
import { AddonModScorm } from './scorm';
import { AddonModScormOffline } from './scorm-offline';
import { AddonModScormPlayback } from './scorm-playback';
import { AddonModScormSync } from './scorm-sync';

const STATE = 'cmi.suspend_data';
let demoSite: DemoSite, site: CoreSite, scorm: AddonModScormRecord, scoId: number;

beforeEach(async () => {
  ({ demoSite, site } = await usePackages());
  scorm = await getPackage(demoSite, Packages.QUESTIONS);
  // The first part with a launch address, as entries without one have nothing to play.
  scoId = (await AddonModScorm.getScos(scorm.id)).find(({ launch }) => launch)!.id;
  await play('a');
  // Without this row recover returns at once, and the tests would find nothing brought back.
  await AddonModScormPlayback.remember(scorm, site.getId());
});

/**
 * Writes straight to the site, past the playback service, as another device would.
 */
const play = (value: string): Promise<unknown> =>
  AddonModScorm.saveTracksOnline(scorm.id, scoId, 1, [{ element: STATE, value }]);

/** What a package has said right before the app ended. */
async function leave(id: string, before: string, value: string, written?: string): Promise<void> {
  const tracks = [{ element: STATE, value }, ...(written ? [{ element: 'cmi.comments', value: written }] : [])];
  // The value under before tells what the package started from. Recovery depends on it: 'b' after
  // 'a' is applied while the site still has 'a', but not once it has something else.
  const results = { scoId, attempt: 1, tracks, before: { [STATE]: before } };
  // Must match the source that the playback service builds for the same package, or recover looks
  // in another place.
  const source = { siteId: site.getId(), name: `scorm#${scorm.id}` };
  // Keeps the results without storing them in the attempt, which is left to recover.
  await CorePackageResults.keep(source, { id, time: Date.now(), results });
}

async function onSite(): Promise<unknown[]> {
  // Asks the site itself, so that a cached answer can't hide what has or hasn't arrived.
  const readingStrategy = CoreSitesReadingStrategy.ONLY_NETWORK;
  const { online, offline } = await AddonModScorm.getAttemptCount(scorm.id, { readingStrategy });
  const data = await AddonModScorm.getScormUserData(scorm.id, 1, { readingStrategy });
  return [data[scoId].userdata[STATE], online, offline];
}

it('brings back what was said before the app ended, but only once', async () => {
  await leave('1', 'a', 'b');
  await leave('2', 'b', 'c');
  playConnection('none');
  // Nobody is opening the package, so the failure is thrown on inside restore instead of moving
  // the attempt to the device. The results and the row stay for the next call, hence no offline
  // attempt below.
  await AddonModScormPlayback.recover(scorm, site.getId());
  playConnection('wifi');
  expect(await onSite()).toEqual(['a', [1], []]);

  await AddonModScormPlayback.recover(scorm, site.getId());
  // Both results are joined in order: 'a' to 'b', then 'b' to 'c'.
  expect(await onSite()).toEqual(['c', [1], []]);
  expect(await AddonModScormPlayback.getInterrupted(site.getId())).toEqual([]);

  // the browser has forgotten that the package has let go of it
  await AddonModScormPlayback.remember(scorm, site.getId());
  // The same id as before, already dealt with. The site is set back to 'a' next, so before would
  // match again, and a second use of the results would show up as 'b'.
  await leave('1', 'a', 'b');
  await play('a');
  await AddonModScormPlayback.recover(scorm, site.getId());
  expect(await onSite()).toEqual(['a', [1], []]);
});

it('the next sync in the background brings it back, however short ago the package was synced', async () => {
  // Marks the package as just synced, which alone would give a sync no reason to run.
  await AddonModScormSync.setSyncTime(scorm.id);
  await leave('1', 'a', 'b');
  await AddonModScormSync.syncAllScorms(site.getId());
  expect(await onSite()).toEqual(['b', [1], []]);
});

it('an attempt that goes offline during a sync has what that has just sent', async () => {
  await AddonModScorm.getScormUserData(scorm.id, 1);
  await leave('1', 'a', 'b');
  // Not awaited, so that keepOffline starts while the sync is under way. It has to wait for the
  // sync before it copies the attempt, otherwise the copy would hold 'a'.
  const sync = AddonModScormSync.syncScorm(scorm);
  await AddonModScormPlayback.keepOffline(scorm, 1, site.getId());
  await sync;
  const { [scoId]: kept } = await AddonModScormOffline.getScormUserData(scorm.id, 1);
  expect(kept.userdata[STATE]).toBe('b');
});

it('leaves alone an attempt that has gone on elsewhere', async () => {
  await leave('1', 'a', 'b');
  await play('further');
  await AddonModScormPlayback.recover(scorm, site.getId());
  expect(await onSite()).toEqual(['further', [1], []]);
  // Results that are passed over count as dealt with too, so the row is gone and they don't come
  // up again.
  expect(await AddonModScormPlayback.getInterrupted(site.getId())).toEqual([]);
});

it('who opens the package without a line goes on from there on the device', async () => {
  // Reads the attempt while there is a connection, as recover has to fall back on known data once
  // it is cut.
  await onSite();
  await leave('1', 'a', 'b');
  playConnection('none');
  // With isOpening, a failure that isn't an answer of the site lets the attempt be copied to the
  // device, where 'b' is then stored.
  await AddonModScormPlayback.recover(scorm, site.getId(), true);
  expect((await AddonModScormOffline.getScormUserData(scorm.id, 1))[scoId].userdata[STATE]).toBe('b');
});

it('tells what the site refuses, with the texts of the user', async () => {
  await leave('1', 'a', 'b', 'I like arches');
  // An error from the site itself, unlike a lost connection, makes restore hand the results over
  // as refused instead of keeping them for another try.
  demoSite.failNext('scormclosed', { functionName: 'mod_scorm_insert_scorm_tracks', message: 'It is closed.' });
  await AddonModScormPlayback.recover(scorm, site.getId());
  const [refused] = await CoreRefusedWork.getAll();
  expect(refused.warning).toContain('It is closed.');
  // Just the comment, as the state 'b' is nothing the user has written.
  expect(refused.text).toBe('I like arches');
  expect(await AddonModScormSync.getSyncWarnings(scorm.id)).toEqual([refused.warning]);
});

it('an attempt stays on the site when only the last results of the one before it do not arrive', async () => {
  await AddonModScorm.saveTracksOnline(scorm.id, scoId, 2, [{ element: STATE, value: 'b' }]);
  // Loads the attempt count and attempt 1, and the next line attempt 2, so that they are known
  // when the connection goes.
  await onSite();
  await AddonModScorm.getScormUserData(scorm.id, 2);
  const providers = [{ provide: ActivatedRoute, useValue: {} }];
  const injector = Injector.create({ parent: TestBed.inject(Injector), providers });
  // Built without a template. The injection context lets the class get its services, and the empty
  // route satisfies its dependency.
  const player = runInInjectionContext(injector, () => new AddonModScormPlayerPage());
  Object.assign(player, { attempt: 2, siteId: site.getId() });
  player['initialize'](scorm);

  playConnection('none');
  const results = { scoId, attempt: 1, tracks: [{ element: STATE, value: 'c' }] };
  // Saving fails without a connection, so GO_OFFLINE is triggered for attempt 1 while the player
  // is at attempt 2. The player must not take that as its own.
  await AddonModScormPlayback.store(scorm, results, site.getId());
  await CoreUtils.wait(300); // in which the other attempt would follow
  player.ngOnDestroy();
  expect((await AddonModScormOffline.getAttempts(scorm.id)).map(({ attempt }) => attempt)).toEqual([1]);
});
