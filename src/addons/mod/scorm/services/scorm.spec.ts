/*
 * Checks the rules on packages and attempts, first with hand-made records passed straight to the
 * provider, then through a demo site that can be taken offline or told to fail its next call. A
 * fresh demo site and session are set up before each test. The last group works on one package and
 * follows tracks from saving to what the site, the device and the table of contents then say. Its
 * tests look up parts by identifier, since the numeric ids come from the site.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSync, CoreSyncProvider } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { logIn } from '@/testing/demo-site';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScormPlayEvent } from '../constants';
import { getPackage, Packages, usePackages } from '../testing';
import type {
  AddonModScormAttemptGrade,
  AddonModScormDataMap,
  AddonModScormRecord,
  AddonModScormUserDataMap,
} from '../types';
import { AddonModScorm } from './scorm';
import { AddonModScormHelper } from './scorm-helper';
import { AddonModScormOffline } from './scorm-offline';
import { gradeAttempt } from './scorm/grades';

/**
 * Assigned in the hook below, so they are undefined while the tables of `it.each` are built; read
 * them inside tests and hooks.
 */
let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => ({ demoSite, site } = await usePackages()));

/**
 * Settings that a test doesn't pass stay undefined, which the rules treat in their own way: no
 * `maxattempt` means no limit, no `whatgrade` means no grade.
 */
const record = (more: Partial<AddonModScormRecord>): AddonModScormRecord => ({
  id: 1,
  coursemodule: 2,
  course: 3,
  name: '',
  intro: '',
  ...more,
});

describe('rules', () => {
  // The third row gets attempt 4 although `maxattempt` is 3, because an always forced new attempt
  // is decided before the limit is looked at. In the fourth the limit of 2 is reached, so attempt
  // 2 opens for review while `newAttempt` stays true. The fifth is still incomplete, which
  // outweighs both the forcing and the wish for a new one.
  it.each<
    [
      settings: Partial<AddonModScormRecord>,
      params: [mode: string, attempt: number, wantsNew?: boolean, incomplete?: boolean, canSave?: boolean],
      unknown[],
    ]
  >([
    [{}, ['browse', 0], ['browse', 1, true]],
    [{}, ['browse', 2], ['browse', 2, false]],
    [{ forcenewattempt: 2, maxattempt: 3 }, ['normal', 3], ['normal', 4, true]],
    [{ forcenewattempt: 1, maxattempt: 2 }, ['normal', 2], ['review', 2, true]],
    [{ forcenewattempt: 1, maxattempt: 2 }, ['normal', 2, true, true], ['normal', 2, false]],
    [{}, ['normal', 1, true], ['normal', 2, true]],
    [{}, ['normal', 1], ['review', 1, false]],
    [{ hidebrowse: true }, ['browse', 0], ['normal', 1, true]],
    [{ hidebrowse: true }, ['browse', 2, true, false, false], ['normal', 2, false]],
  ])('with %o, %o is played as %o', (settings, params, [mode, attempt, newAttempt]) => {
    // Parameters left out of a row take the defaults of the function: no new attempt wanted, not
    // incomplete, tracks can be saved.
    expect(AddonModScorm.determineAttemptAndMode(record(settings), ...params)).toEqual({ mode, attempt, newAttempt });
  });

  // `2*{A,B,C}` asks for two of the three, which A and B fulfil; with 3 it fails on C. D is
  // unknown, so both `D=c` and `D<>c` are false. `constructor` must be unknown too, and not be
  // found as an inherited property. Text that can't be parsed throws instead of counting as unmet.
  it.each<[string, boolean | 'error']>([
    ['A&amp;B', true],
    ['A & B', true],
    ['C|~B', false],
    ['~C&(C|B)', true],
    ['2*{A,B,C}', true],
    ['3*{A, B, C}', false],
    ['A=p', true],
    ["C<>'completed'", true],
    ['D=c', false],
    ['D<>c', false],
    ['D', false],
    ['', false],
    ['~A|B&C', false],
    ['constructor', false],
    ['A&&B', 'error'],
    ['A ~B', 'error'],
    ['A&', 'error'],
    ['(A', 'error'],
    ['A)', 'error'],
    ['A\tB', 'error'],
  ])('the prerequisites "%s" are met: %s', (text, result) => {
    // Passed and completed count as met when a part is named without a status, failed doesn't.
    const data = new Map(
      Object.entries({ A: { status: 'passed' }, B: { status: 'completed' }, C: { status: 'failed' } }) as [
        string,
        AddonModScormDataMap,
      ][],
    );
    if (result === 'error') expect(() => AddonModScorm.evalPrerequisites(text, data)).toThrow();
    else expect(AddonModScorm.evalPrerequisites(text, data)).toBe(result);
  });

  // The first row breaks two rules, and the version is the one reported. The second shows that a
  // package counts as protected unless `protectpackagedownloads` is explicitly false.
  it.each<[Partial<AddonModScormRecord>, string | undefined]>([
    [{ version: 'SCORM_2004', protectpackagedownloads: true }, 'errorinvalidversion'],
    [{ version: 'SCORM_1.2' }, 'errornotdownloadable'],
    [
      { version: 'SCORM_1.2', protectpackagedownloads: false, packageurl: 'https://x/imsmanifest.xml' },
      'errorpackagefile',
    ],
    [{ version: 'SCORM_1.2', protectpackagedownloads: false }, 'errorpackagefile'],
    [{ version: 'SCORM_1.2', protectpackagedownloads: false, reference: 'a.zip' }, undefined],
  ])('what can’t be played: %o', (settings, reason) => {
    // `reason &&` keeps undefined as it is, so the last row expects no text at all.
    expect(AddonModScorm.isScormUnsupported(record(settings))).toBe(reason && `addon.mod_scorm.${reason}`);
  });

  it('grades', () => {
    const { gradeOf, userDataWith } = gradesHelp();
    const scores = userDataWith(
      { status: 'passed', score_raw: '50' },
      { status: 'completed', score_raw: '0' },
      { status: 'incomplete' },
    );
    // By method 0 to 3: two parts are done, the highest score is 50, the average is (50 + 0) / 2 =
    // 25 and the sum is 50. The part without a score is left out of the average, which would
    // otherwise be below 17.
    expect([0, 1, 2, 3].map((grademethod) => gradeOf(scores, { grademethod }))).toEqual([2, 50, 25, 50]);
    const attempt = (num: number, score: number, hasCompletedPassedSCO = false): AddonModScormAttemptGrade => ({
      num,
      score,
      hasCompletedPassedSCO,
    });
    // Keyed by attempt number, because the grade of the first attempt is looked up under the key
    // 1.
    const total = (whatgrade: number, ...all: AddonModScormAttemptGrade[]): number =>
      AddonModScorm.calculateScormGrade(
        record({ whatgrade }),
        Object.fromEntries(all.map((grade) => [grade.num, grade])),
      );
    // The highest is 2, the average 1.5 is rounded to 2, and the first is 1. The last one is also
    // 1, since attempt 2 has no completed or passed part and is passed over.
    expect([0, 1, 2, 3].map((whatgrade) => total(whatgrade, attempt(1, 1, true), attempt(2, 2)))).toEqual([2, 2, 1, 1]);
    // No grade, for three reasons: neither a finished attempt nor an attempt 1 to fall back on, no
    // attempts at all, and an unknown setting.
    expect([total(3, attempt(2, 5)), total(2), total(7, attempt(1, 1))]).toEqual([-1, -1, -1]);
    // 7.5 of 10 is shown as a percentage, but with method 0 the grade is a number of parts and is
    // shown as it is.
    expect([1, 0].map((grademethod) => AddonModScorm.formatGrade(record({ grademethod, maxgrade: 10 }), 7.5))).toEqual([
      '75%',
      '7.5',
    ]);
    // More attempts than allowed give 0 and not -2; a count that is no number gives -1.
    expect([5, 2, 'x'].map((count) => AddonModScorm.countAttemptsLeft(record({ maxattempt: 3 }), count))).toEqual([
      0, 1, -1,
    ]);
  });

  // A function declaration, so the test above it can already call it.
  function gradesHelp() {
    // The position in the list serves as the id of the part.
    const userDataWith = (...parts: AddonModScormDataMap[]): AddonModScormUserDataMap =>
      Object.fromEntries(parts.map((userdata, scoid) => [scoid, { scoid, userdata, defaultdata: {} }]));
    // The attempt number 1 is just handed through to the result and has no effect on the score.
    const gradeOf = (data: AddonModScormUserDataMap, settings: Partial<AddonModScormRecord>): number =>
      gradeAttempt(record(settings), 1, data).score;
    return { userDataWith, gradeOf };
  }
});

it('knows what the site tells, and why it tells no more', async () => {
  const open = await getPackage(demoSite, Packages.QUESTIONS);
  const closed = await getPackage(demoSite, Packages.NOT_OPEN);
  expect([open.warningMessage, closed.warningMessage]).toEqual([
    undefined,
    expect.stringContaining('not available until'),
  ]);
  await expect(getPackage(demoSite, 1)).rejects.toThrow();

  // Without this function on the site, the access information is an empty object instead of an
  // error. Another user logs in after the change, so the answer belongs to a new session.
  demoSite.missingFunctions.add('mod_scorm_get_scorm_access_information');
  await logIn(demoSite, 'bilal');
  expect(await AddonModScorm.getAccessInformation(open.id)).toEqual({});
});

it('gives parts without a title that of the package', async () => {
  const { id, name } = await getPackage(demoSite, Packages.WINDOW);
  expect(
    (await AddonModScormHelper.getToc(id, 0, true, { organization: 'window', name })).map(({ title }) => title),
  ).toEqual([name]);
});

describe('an attempt', () => {
  let scorm: AddonModScormRecord, ids: Record<string, number>;
  // Runs after the outer hook, which has to set `demoSite` first.
  beforeEach(async () => {
    scorm = await getPackage(demoSite, Packages.WALK);
    ids = Object.fromEntries((await AddonModScorm.getScos(scorm.id)).map(({ identifier, id }) => [identifier, id]));
  });

  const status = (value: string) => [{ element: 'cmi.core.lesson_status', value }];
  // One line of text for each entry, so that a whole table of contents can be compared at a
  // glance. A missing icon would leave its place empty.
  const toc = async (offline = false, attempt = 1) => {
    const entries = await AddonModScormHelper.getToc(scorm.id, attempt, true, { organization: 'walk', offline });
    return entries.map(({ identifier, level, prereq, icon }) => [identifier, level, prereq, icon?.icon].join());
  };

  it('opens part after part', async () => {
    const sent = vi.fn();
    CoreEvents.on(AddonModScormPlayEvent.DATA_SENT, sent, site.getId());
    await AddonModScorm.saveTracks(ids['near'], 1, status('completed'), scorm);
    expect(sent).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ scormId: scorm.id, scoId: ids['near'], attempt: 1 }),
    );
    // Completing `near` ticks it and leaves `bridge` open, while `far` stays closed because it
    // needs both of them.
    expect(await toc()).toEqual([
      'map,0,true,far-file-zipper',
      'there,0,true,far-file-zipper',
      'near,1,true,far-square-check',
      'bridge,1,true,far-square',
      'andback,0,true,far-file-zipper',
      'far,1,false,far-square',
    ]);
    const entries = await AddonModScormHelper.getToc(scorm.id, 1, true, { organization: 'walk' });
    const { getNextScoFromToc: next, getPreviousScoFromToc: previous } = AddonModScormHelper;
    // `there` is passed over on the way from `near` back to `map`. After `bridge` nothing follows,
    // as `far` is still closed. An id that isn't in the list, here 0, leads to the first part that
    // can be opened.
    expect(
      [
        next(entries, ids['near']),
        next(entries, ids['bridge']),
        previous(entries, ids['near']),
        previous(entries, ids['map']),
        next(entries, 0),
      ].map((entry) => entry?.identifier),
    ).toEqual(['bridge', undefined, 'map', undefined, 'map']);
    // A review begins at the first part, whatever has been completed.
    expect((await AddonModScormHelper.getFirstSco(scorm.id, 1, { toc: entries, mode: 'review' }))?.identifier).toBe(
      'map',
    );
  });

  it('blocks syncs while it is sent, and tells of nothing that did not arrive', async () => {
    const sent = vi.fn();
    const block = vi.spyOn(TestBed.inject(CoreSyncProvider), 'blockOperation');
    CoreEvents.on(AddonModScormPlayEvent.DATA_SENT, sent);
    // Empties what setting up has sent, so that the comparison below proves that saving an empty
    // list of tracks sends nothing.
    demoSite.received.length = 0;
    expect([
      await AddonModScorm.saveTracksOnline(scorm.id, ids['near'], 1, []),
      AddonModScorm.saveTracksSyncOnline(ids['near'], 1, []),
      demoSite.received,
    ]).toEqual([[], true, []]);

    demoSite.failNext('dberror', { functionName: 'mod_scorm_insert_scorm_tracks' });
    await expect(AddonModScorm.saveTracks(ids['near'], 1, status('completed'), scorm)).rejects.toMatchObject({
      errorcode: 'dberror',
    });
    // Exactly one call covers the saves above as well: with no tracks to send, syncs aren't
    // blocked in the first place.
    expect(block).toHaveBeenCalledExactlyOnceWith(
      ADDON_MOD_SCORM_COMPONENT,
      scorm.id,
      'saveTracksOnline',
      site.getId(),
    );
    // The block has to be lifted after a failure too, or the package could not be synced any more.
    // No event is sent, since listeners would take the data as having arrived.
    expect([CoreSync.isBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id), sent.mock.calls.length]).toEqual([false, 0]);
  });

  it('is told at once where nobody can wait', async () => {
    expect(AddonModScorm.saveTracksSync(ids['near'], 1, status('passed'), scorm)).toBe(true);
    demoSite.offline = true;
    // Offline, the answer is false unless the last argument allows keeping the tracks on the
    // device.
    expect(AddonModScorm.saveTracksSync(ids['near'], 1, status('failed'), scorm)).toBe(false);
    expect(AddonModScorm.saveTracksSync(ids['near'], 1, status('failed'), scorm, true)).toBe(true);
    // The call returns before the track is stored, so this has to wait. The single row also shows
    // that `passed`, which went to the site, was not stored on the device.
    await vi.waitFor(async () =>
      expect(await AddonModScormOffline.getScormStoredData(scorm.id, 1)).toMatchObject([
        { value: 'failed', synced: 0 },
      ]),
    );
  });

  it('goes offline with what the device has, and the site before', async () => {
    const bookmark = (value: string) => ({ element: 'cmi.core.lesson_location', value });
    const near = ids['near'];
    const score = (value: number) => ({ element: 'cmi.core.score.raw', value });
    await AddonModScorm.saveTracksOnline(scorm.id, near, 1, [bookmark('p1'), score(80), ...status('incomplete')]);
    // An empty text and a zero, to prove that values of the device win even when they are falsy. A
    // check for truthiness would bring back `p1` and 80 from the site.
    await AddonModScormOffline.saveTracks(scorm, near, 1, [bookmark(''), score(0)], {});
    await AddonModScormHelper.convertAttemptToOffline(scorm, 1);

    const tracks = await AddonModScormOffline.getScormStoredData(scorm.id, 1);
    const { snapshot } = await AddonModScormOffline.getAttempt(scorm.id, 1);
    const values = Object.fromEntries(
      tracks.filter(({ scoid }) => scoid === near).map(({ element, value }) => [element, value]),
    );
    // Bookmark and score are those of the device; the status, which the device didn't have, is
    // filled in from the site.
    expect(values).toEqual({
      'cmi.core.lesson_location': '',
      'cmi.core.score.raw': 0,
      'cmi.core.lesson_status': 'incomplete',
      isvisible: 'true',
    });
    // The snapshot keeps what the site had before the switch, not the merged values, so that a
    // later sync can tell what has changed.
    expect(snapshot?.[near]).toMatchObject({
      userdata: { 'cmi.core.lesson_location': 'p1', 'cmi.core.score.raw': '80' },
      defaultdata: {},
    });
    expect((await toc(true))[2]).toBe('near,1,true,far-pen-to-square');
  });

  it('begins on the device with what the site says of its parts', async () => {
    await AddonModScormHelper.createOfflineAttempt(scorm, 1, 0);
    const { [ids['far']]: far } = await AddonModScorm.getScormUserData(scorm.id, 1, { offline: true });
    // The prerequisites keep their `&amp;`, which the evaluation reads as `&`. The empty status is
    // what a part has before it is opened.
    expect(far.userdata).toMatchObject({
      prerequisites: 'near&amp;bridge',
      isvisible: 'true',
      status: '',
      entry: 'ab-initio',
      student_id: 'aino',
    });
    expect(far.defaultdata).toMatchObject({
      'cmi.core.student_id': 'aino',
      'cmi.core.entry': 'ab-initio',
      'cmi.launch_data': 'step.html',
    });
    // The attempt exists on the device alone, and still counts in the total and as the last one.
    expect(await AddonModScorm.getAttemptCount(scorm.id)).toEqual({
      online: [],
      offline: [1],
      total: 1,
      lastAttempt: { num: 1, offline: true },
    });

    demoSite.failNext('x', { functionName: 'mod_scorm_get_scorm_user_data' });
    // Drops what is cached, so that an answer kept from before can't stand in for the failing
    // request.
    await AddonModScorm.invalidateScormUserData(scorm.id);
    // The user is told what this means for the attempt, instead of getting the bare error of the
    // site.
    await expect(AddonModScormHelper.convertAttemptToOffline({ ...scorm, id: 1 }, 1)).rejects.toThrow(
      'kept on this device',
    );
  });

  it('keeps to the rules of the package', async () => {
    const forced = { ...scorm, forcecompleted: true };
    const near = ids['near'];
    const stored = async () =>
      Object.fromEntries(
        (await AddonModScormOffline.getScormStoredData(scorm.id, 1)).map(({ element, value }) => [element, value]),
      );
    const having = (userdata: AddonModScormDataMap): AddonModScormUserDataMap => ({
      [near]: { scoid: near, userdata, defaultdata: {} },
    });
    // With `forcecompleted`, a part that already has a score becomes completed even though the
    // track says incomplete.
    await AddonModScormOffline.saveTracks(forced, near, 1, status('incomplete'), having({ 'cmi.core.score.raw': 50 }));
    expect(await stored()).toEqual({ 'cmi.core.lesson_status': 'completed' });
    // Without the setting the status goes back to incomplete. This is needed for the next step:
    // the `completed` found at the end can then only come from saving the score.
    await AddonModScormOffline.saveTracks(scorm, near, 1, status('incomplete'), {});
    await AddonModScormOffline.saveTracks(
      forced,
      near,
      1,
      [{ element: 'cmi.core.score.raw', value: 85.456 }],
      having({ 'cmi.core.lesson_status': 'incomplete' }),
    );
    // A start time that the attempt already has is not overwritten, so this track is missing from
    // what is stored.
    await AddonModScormOffline.saveTracks(
      forced,
      near,
      1,
      [{ element: 'x.start.time', value: 2 }],
      having({ 'x.start.time': 1 }),
    );
    expect(await stored()).toEqual({ 'cmi.core.lesson_status': 'completed', 'cmi.core.score.raw': 85.456 });
    // The score is rounded to two decimals when read, while the stored track keeps 85.456.
    expect((await AddonModScormOffline.getScormUserData(scorm.id, 1))[near].userdata).toMatchObject({
      status: 'completed',
      score_raw: 85.46,
    });
  });
});
