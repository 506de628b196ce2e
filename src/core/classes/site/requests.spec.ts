/*
 * Reads and writes through a logged-in site that talks to a demo site, and checks which answers
 * come from the device, which from the site, and how many requests that takes. Group mode tells
 * the two sources apart: it starts as 1, and a test changes it once an answer is stored, so old
 * and new answers differ. The demo site lists the calls it received, and moving the clock lets
 * stored answers age. The order of steps matters, as several tests change something while a call
 * is still under way.
 */
import { firstValueFrom, of, tap, toArray } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreSitesReadingStrategy, readingStrategyPreSets } from '@/core/services/sites/reading-strategy';
import { CoreUtils } from '@/core/services/utils';
import { holdAnswers, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreSiteUpdateFrequency } from './constants';
import { chainRequests, type CoreSite } from './site';
import type { CoreSiteWSPreSets } from './types';

const READ = 'core_group_get_activity_groupmode';
const MINUTE = 60000;
const DAY = 24 * 60 * MINUTE;

interface GroupMode {
  groupmode: number;
}

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => ({ demoSite, site } = await useLoggedInSite()));
// Gives the real clock back after passTime, so that the next test doesn't start in the future.
afterEach(() => void vi.useRealTimers());

const setGroupMode = (mode: number): void => {
  demoSite.courses[1].sections[1].modules[1].groupmode = mode;
};
/**
 * The strategy's settings are spread last, so they win over equal names in preSets.
 */
const read = (strategy?: CoreSitesReadingStrategy, preSets = {}): Promise<GroupMode> =>
  site.read<GroupMode>(READ, { cmid: 212 }, { ...preSets, ...readingStrategyPreSets(strategy) });
/**
 * Waits until the stream has completed, as toArray gives nothing before that, and returns the
 * modes in the order they came. onAnswer runs at each answer as it arrives, so a test can react to
 * the first one before the second exists.
 */
const allAnswers = async (strategy?: CoreSitesReadingStrategy, onAnswer?: () => void): Promise<number[]> => {
  const answers = site.readObservable<GroupMode>(READ, { cmid: 212 }, readingStrategyPreSets(strategy));
  return (await firstValueFrom(answers.pipe(tap(onAnswer), toArray()))).map(({ groupmode }) => groupmode);
};
/**
 * Without fake timers this moves only the date, while real timeouts such as the delay of the queue
 * go on working. Repeated calls add up.
 */
const passTime = (time: number): void => void vi.setSystemTime(Date.now() + time);

describe('a stored answer', () => {
  // Stores mode 1 and only then sets 2 on the site, so in these tests 1 means the stored answer
  // and 2 a new one. The list of calls is emptied to count only what the test itself causes.
  beforeEach(async () => {
    await read();
    setGroupMode(2);
    demoSite.received.length = 0;
  });

  // Each row gives the age of the stored answer, the strategy and the mode expected first. Only
  // the first answer is compared, because updating in the background can give two: after 3 days
  // the stored 1 comes first and 2 follows, while after 8 days 2 comes first.
  it.each<[string, number, CoreSitesReadingStrategy | undefined, groupmode: number]>([
    ['is enough while it is fresh', 6 * MINUTE, undefined, 1],
    ['is refreshed after that', 8 * MINUTE, undefined, 2],
    ['is preferred at any age', 100 * DAY, CoreSitesReadingStrategy.PREFER_CACHE, 1],
    ['is the only choice', 100 * DAY, CoreSitesReadingStrategy.ONLY_CACHE, 1],
    ['is left aside', 0, CoreSitesReadingStrategy.PREFER_NETWORK, 2],
    ['is left aside altogether', 0, CoreSitesReadingStrategy.ONLY_NETWORK, 2],
    ['is shown for a week while a new one comes', 3 * DAY, CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND, 1],
    ['is not shown after that', 8 * DAY, CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND, 2],
  ])('%s', async (_, age, strategy, groupmode) => {
    passTime(age);
    expect((await allAnswers(strategy))[0]).toBe(groupmode);
  });

  // Another cmid is used, as the one from the set-up already has a proper answer. One minute is
  // less than the six after which an ordinary answer is still fresh, so it is the empty list that
  // makes the second read ask again.
  it('is not taken for fresh when it is an empty list, as something else may have answered it', async () => {
    demoSite.rubbish = '[]';
    const preSets = { updateFrequency: CoreSiteUpdateFrequency.RARELY };
    await site.read(READ, { cmid: 213 }, preSets);
    demoSite.rubbish = undefined;
    passTime(MINUTE);
    expect(await site.read(READ, { cmid: 213 }, preSets)).toHaveProperty('groupmode');
  });

  it('costs one look-up, and is parsed once', async () => {
    const execute = vi.spyOn(site.getDb(), 'execute');
    const parse = vi.spyOn(JSON, 'parse');
    await read();
    expect([execute.mock.calls.length, parse.mock.calls.length]).toEqual([1, 1]);
  });

  it('serves offline, however old it is', async () => {
    passTime(100 * DAY);
    playConnection('none');
    expect(await read()).toMatchObject({ groupmode: 1 });
  });

  // The second step brings the age to 11 minutes. On the usual connection, 8 minutes are already
  // too old.
  it('stays fresh for longer on mobile data', async () => {
    playConnection('cellular');
    passTime(10 * MINUTE);
    expect(await read()).toMatchObject({ groupmode: 1 });
    passTime(MINUTE);
    expect(await read()).toMatchObject({ groupmode: 2 });
  });

  it('is followed by the new one', async () => {
    passTime(8 * MINUTE);
    expect(await allAnswers(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND)).toEqual([1, 2]);
  });

  // The refusal is stored in place of mode 1, and the second read gets it from there, since the
  // site fails only once. After 8 minutes the stored refusal is old, so readOrCall skips it and
  // waits for the site, which leaves 2 as the only answer.
  it('that refuses is not shown while a new one comes', async () => {
    demoSite.failNext('nopermission');
    await expect(read(CoreSitesReadingStrategy.PREFER_NETWORK)).rejects.toMatchObject({ errorcode: 'nopermission' });
    await expect(read(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND)).rejects.toMatchObject({
      errorcode: 'nopermission',
    });
    passTime(8 * MINUTE);
    expect(await allAnswers(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND)).toEqual([2]);
  });

  it('once invalidated is refreshed, and still serves when the site fails', async () => {
    // Reads again with a key, so that the invalidation below has a stored answer to find under it.
    await read(CoreSitesReadingStrategy.PREFER_NETWORK, { cacheKey: 'groups:212' });
    await site.invalidateWsCacheForKey('groups:212');
    setGroupMode(0);
    demoSite.offline = true;
    expect(await read()).toMatchObject({ groupmode: 2 });
    demoSite.offline = false;
    // Serving the old answer during the failure must not make it count as fresh, or this would
    // still be 2.
    expect(await read()).toMatchObject({ groupmode: 0 });
  });
});

it('asks nobody for what only the device may give', async () => {
  await expect(read(CoreSitesReadingStrategy.ONLY_CACHE)).rejects.toThrow('Cannot connect');
  expect(demoSite.received).toEqual([]);
});

describe('calls made at once', () => {
  it('share one answer, each as a copy of its own', async () => {
    const ask = (params: object): Promise<{ groups: unknown[] }> =>
      site.read('core_group_get_activity_allowed_groups', params);
    // The parameters come in a different order on purpose: both calls must still get the same
    // cacheId to share one request.
    const [first, second] = await Promise.all([ask({ cmid: 212, userid: 3 }), ask({ userid: 3, cmid: 212 })]);
    expect(demoSite.received).toHaveLength(1);
    first.groups.length = 0;
    expect(second.groups).toHaveLength(2);
  });

  // The last column says whether an answer is stored beforehand, in which case no request is
  // expected. In the last row the settings differ, but one request is still enough, as the queue
  // compares calls by cacheId alone.
  it.each<[string, CoreSiteWSPreSets, isStored: boolean]>([
    ['from the site', {}, false],
    ['from the device', {}, true],
    ['while a new one comes', readingStrategyPreSets(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND), true],
    ['though they would not take the same ones', { emergencyCache: false }, false],
  ])('may change what they get %s', async (_, preSets, isStored) => {
    const ask = (options: CoreSiteWSPreSets): Promise<{ groups?: unknown }> =>
      site.read('core_group_get_activity_allowed_groups', { cmid: 212, userid: 3 }, options);
    if (isStored) await ask({});
    demoSite.received.length = 0;
    // Awaiting the same promise twice gives the same object, so the second look confirms that the
    // property is gone from what this caller holds.
    const spoil = async (answer: Promise<{ groups?: unknown }>): Promise<boolean> =>
      delete (await answer).groups && !('groups' in (await answer));
    const stream = site.readObservable<{ groups?: unknown }>(
      'core_group_get_activity_allowed_groups',
      { cmid: 212, userid: 3 },
      preSets,
    );
    const [first, ...others] = [ask({}), ask(preSets), firstValueFrom(stream)];
    expect(await spoil(first)).toBe(true);
    for (const other of others) expect(await other).toHaveProperty('groups');
    // A late subscriber must get an unspoilt answer too, although the first caller has changed its
    // own by now.
    expect(await firstValueFrom(stream)).toHaveProperty('groups');
    expect(demoSite.received).toHaveLength(isStored ? 0 : 1);
  });

  // Writes don't set reusePending, so the queue keeps two equal ones as two items. The calls are
  // counted by name, because a batch is itself listed as received.
  it('do not make one of two changes', async () => {
    await Promise.all([0, 1].map(() => site.write('core_files_delete_draft_files', { draftitemid: 1, files: [] })));
    expect(demoSite.received.filter(({ name }) => name === 'core_files_delete_draft_files')).toHaveLength(2);
  });

  it('are asked anew after a change, as the site may have answered the first one before it', async () => {
    const preSets = { cacheKey: 'groups:212' };
    const answered = demoSite.received.length + 1;
    demoSite.delay = 200;
    const early = read(undefined, preSets);
    // The site must have the first question before the invalidation, otherwise the two reads would
    // not be on different sides of the change.
    await vi.waitFor(() => expect(demoSite.received).toHaveLength(answered));
    await site.invalidateWsCacheForKey('groups:212');
    setGroupMode(2);
    demoSite.delay = 0;
    expect(await read(undefined, preSets)).toMatchObject({ groupmode: 2 });
    await early;
    // storing the answer is not awaited, and takes a moment
    await CoreUtils.wait(30);
    // The early answer arrives after the newer one and must not replace it. The count below shows
    // that this read came from the device.
    expect(await read(undefined, preSets)).toMatchObject({ groupmode: 2 });
    expect(demoSite.received).toHaveLength(answered + 1);
  });

  it('do not share what one of them may not have', async () => {
    const onlyStored = CoreUtils.ignoreErrors(read(CoreSitesReadingStrategy.ONLY_CACHE), 'nothing');
    expect(await read()).toMatchObject({ groupmode: 1 });
    expect(await onlyStored).toBe('nothing');
  });

  it('get the stored answer at once, also while a new one is coming', async () => {
    await read();
    passTime(DAY);
    const { asked, release } = holdAnswers(demoSite);
    await read(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND);
    await asked;
    setGroupMode(2);
    // The answer of the site is held until the stored one has been passed on. If this reader had
    // to wait for the new answer first, nothing would release it and the test would hang. The two
    // calls received are the first read and one shared update.
    expect(await allAnswers(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND, release)).toEqual([1, 2]);
    expect(demoSite.received).toHaveLength(2);
  });
});

it('an answer that was asked for before a change counts as old, but is newer than the one before', async () => {
  const preSets = { cacheKey: 'groups:212' };
  await read(undefined, preSets);
  await site.invalidateWsCacheForKey('groups:212');
  setGroupMode(2);
  const { asked, release } = holdAnswers(demoSite);
  const before = read(undefined, preSets);
  await asked;
  // The question is still open at this second invalidation, so its answer is marked as old when it
  // comes. It is stored all the same, replacing 1 with 2, but the next plain read asks again and
  // gets 0.
  await site.invalidateWsCacheForKey('groups:212');
  release();
  await before;
  await vi.waitFor(async () => expect(await read(CoreSitesReadingStrategy.ONLY_CACHE)).toMatchObject({ groupmode: 2 }));
  setGroupMode(0);
  expect(await read()).toMatchObject({ groupmode: 0 });
});

it('an answer that was asked for before a change doesn’t undo it', async () => {
  const preSets = { cacheKey: 'groups:212' };
  await read(undefined, preSets);
  await site.invalidateWsCacheForKey('groups:212');
  const { asked, release } = holdAnswers(demoSite);
  const before = read(undefined, preSets);
  await asked;
  // The site still answers 1 here, so the 2 that the waiting caller gets can only come from this
  // change being applied to the late answer.
  await site.changeInCache<GroupMode>('groups:212', (answer) => void (answer.groupmode = 2));
  release();
  expect(await before).toMatchObject({ groupmode: 2 });
  // storing the answer is not awaited, and takes a moment
  await CoreUtils.wait(30);
  expect(await read(CoreSitesReadingStrategy.ONLY_CACHE)).toMatchObject({ groupmode: 2 });
});

it('says how answers are wanted', async () => {
  const pictures = (preSets: object): Promise<{ profileimageurl: string }[]> =>
    site.read('core_user_get_users_by_field', { field: 'id', values: [3] }, preSets);
  expect((await pictures({}))[0].profileimageurl).toContain('/webservice/pluginfile.php/');
  // The settings for filters and file addresses are part of the parameters that make up the
  // cacheId, so this call doesn't find the answer stored by the one before.
  expect((await pictures({ rewriteurls: false, lang: 'pt-br' }))[0].profileimageurl).not.toContain('/webservice/');
  expect(demoSite.received.map(({ language }) => language)).toEqual(['en_us', 'pt_br']);
});

describe('a read that follows from another', () => {
  // Records each answer together with the strategy that chainRequests hands to the read that
  // follows. The follow-up itself is only a placeholder that gives the mode back.
  const follow = async (
    strategy: CoreSitesReadingStrategy,
  ): Promise<[number, CoreSitesReadingStrategy | undefined][]> => {
    const seen: [number, CoreSitesReadingStrategy | undefined][] = [];
    const first = site.readObservable<GroupMode>(READ, { cmid: 212 }, readingStrategyPreSets(strategy));
    await firstValueFrom(
      first.pipe(
        chainRequests(strategy, ({ groupmode }, next) => {
          seen.push([groupmode, next]);
          return of(groupmode);
        }),
        toArray(),
      ),
    );
    return seen;
  };

  it('takes what is stored while fresher data are coming', async () => {
    await read();
    setGroupMode(2);
    const { UPDATE_IN_BACKGROUND, PREFER_CACHE, PREFER_NETWORK } = CoreSitesReadingStrategy;
    expect(await follow(UPDATE_IN_BACKGROUND)).toEqual([[1, UPDATE_IN_BACKGROUND]]);
    passTime(DAY);
    // With an old stored answer the follow-up runs twice: first beside the stored 1, taking stored
    // data at any age, then beside the new 2 with no special strategy. A single answer passes the
    // strategy on unchanged.
    expect(await follow(UPDATE_IN_BACKGROUND)).toEqual([
      [1, PREFER_CACHE],
      [2, undefined],
    ]);
    expect(await follow(PREFER_NETWORK)).toEqual([[2, PREFER_NETWORK]]);
  });
});

describe('the queue', () => {
  // Each call has its own courseid, from 0 to count - 1, so the queue can't merge them as equal.
  const readMany = (count: number): Promise<unknown[]> =>
    Promise.all(
      Array.from({ length: count }, (_, courseid) =>
        site.read('core_group_get_course_user_groups', { courseid, userid: 3 }),
      ),
    );
  // True stands for a call inside a batch, false for a request of its own, which includes the
  // batch that carried the others.
  const batches = (): boolean[] => demoSite.received.map(({ batched }) => batched);

  it('sends ten calls as one, at once', async () => {
    // With a delay of a minute the timer can't be what sends the calls, so it must be the limit on
    // the length of the queue.
    CoreConstants.CONFIG.wsrequestqueuedelay = 60000;
    expect(await readMany(10)).toHaveLength(10);
    expect(batches()).toEqual([...Array.from({ length: 10 }, () => true), false]);
  });

  it('stores once what equal calls get together', async () => {
    const changes = (): Promise<number> => site.getDb().getFieldSql<number>('SELECT total_changes()');
    const before = await changes();
    const answers = await Promise.all([1, 2, 3].map(() => read(CoreSitesReadingStrategy.PREFER_NETWORK)));
    expect(new Set(answers).size).toBe(3);
    expect(demoSite.received).toHaveLength(1);
    expect(await read(CoreSitesReadingStrategy.ONLY_CACHE)).toEqual(answers[0]);
    // SQLite counts the rows changed on the connection, so a difference of 1 means one stored row
    // for three callers. The read from the device in between changes none.
    expect((await changes()) - before).toBe(1);
  });

  // A batch of one would show as true and then false.
  it('sends a call without company as it is', async () => {
    await readMany(1);
    expect(batches()).toEqual([false]);
  });

  it('keeps what plugins answer apart from the rest, which need not wait for them', async () => {
    const contents = [1, 2].map((page) =>
      site.read('tool_mobile_get_content', { component: 'mod_x', method: 'main', page }),
    );
    // Only the grouping matters here, so a failed call is accepted. A mixed batch would appear
    // below as one request containing both names.
    await Promise.allSettled([...contents, readMany(2)]);
    const requests = demoSite.received.filter(({ batched }) => !batched).map(({ params }) => JSON.stringify(params));
    expect(requests.map((text) => [text.includes('user_groups'), text.includes('get_content')])).toEqual([
      [true, false],
      [false, true],
    ]);
  });

  // The batch answers two of three calls. The third has no response at its index, so settle puts
  // it back in the queue, and it then goes out alone: two batched calls, their batch, and one
  // single request.
  it('sends those again that the site had no time for', async () => {
    demoSite.batchAnswers = 2;
    expect(await readMany(3)).toHaveLength(3);
    expect(batches()).toEqual([true, true, false, false]);
  });

  // Both calls travel in one batch, and the failure is tied to one function, so only that item's
  // promise may be rejected.
  it('gives each caller its own failure', async () => {
    demoSite.failNext('nopermission', { functionName: READ });
    const results = await Promise.allSettled([readMany(1), read()]);
    expect(results.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  });

  // Three ids with at most two per call make portions of two and one, which come back as one list.
  // The other reads give the queue something this call could wrongly have joined.
  it('leaves lists to the transport that the site takes in portions only', async () => {
    const values = [3, 4, 5];
    const [people] = await Promise.all([
      site.read(
        'core_user_get_users_by_field',
        { field: 'id', values },
        { splitRequest: { param: 'values', maxLength: 2 } },
      ),
      readMany(2),
    ]);
    expect(people).toHaveLength(3);
  });
});
