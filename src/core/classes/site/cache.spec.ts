/*
 * Tests of the stored web-service answers of a site: how they are found, expire, are measured and
 * deleted, and how those for the first page are loaded ahead. Most tests store short texts through
 * one helper and ask with another whether they are still fresh. An expired answer stays in the
 * database and is given only to callers that accept any age. Two tests go down to the database
 * itself, to count its work and to fill it up.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent, watchFirstContent } from '@/core/singletons/first-content';
import { useLoggedInSite } from '@/testing/demo-site';
import { updateStored } from './invalidate';
import { CoreSite } from './site';
import type { CoreSiteWSPreSets } from './types';

const FUNCTION = 'core_course_get_contents';
/**
 * With omitExpires an answer is given even after it was invalidated.
 */
const ANY_AGE: CoreSiteWSPreSets = { getFromCache: true, omitExpires: true };

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
  // Expires what the login has stored, so that only the answers a test saves itself are fresh.
  await site.invalidateWsCache();
});

const save = (courseid: string, preSets: CoreSiteWSPreSets): Promise<void> =>
  site.saveToCache(FUNCTION, { courseid }, `course ${courseid}`, preSets);
/**
 * Reading without omitExpires rejects for an expired answer, which becomes false here.
 */
const isFresh = (courseid: string): Promise<boolean> =>
  CoreUtils.promiseWorks(site.getFromCache(FUNCTION, { courseid }, { getFromCache: true }));

it('finds answers by function and parameters, in whatever order', () => {
  const id = site.getCacheId(FUNCTION, {
    courseid: '5',
    kestrowssettingfilter: 'true',
    kestrowssettingfileurl: 'true',
  });
  // A fixed value on purpose: if the ids were made in another way, answers stored before could no
  // longer be found.
  expect(id).toBe('2402a3cfe2d350b618dc31d50c2cce45');
  expect(
    site.getCacheId(FUNCTION, { kestrowssettingfileurl: 'true', courseid: '5', kestrowssettingfilter: 'true' }),
  ).toBe(id);
});

it('invalidates by key, by the beginning of a key, or everything', async () => {
  await Promise.all([
    save('1', { cacheKey: 'quiz:1' }),
    save('2', { cacheKey: 'quiz:2' }),
    save('3', { cacheKey: 'forum:2' }),
  ]);
  const fresh = (): Promise<boolean[]> => Promise.all(['1', '2', '3'].map(isFresh));

  await site.invalidateWsCacheForKey('quiz:1');
  expect(await fresh()).toEqual([false, true, true]);
  await site.invalidateWsCacheForKeyStartingWith('quiz:');
  expect(await fresh()).toEqual([false, false, true]);
  // Every key begins with an empty text, so without special care this would expire everything.
  await site.invalidateWsCacheForKey('');
  await site.invalidateWsCacheForKeyStartingWith('');
  expect(await fresh()).toEqual([false, false, true]);

  // Starts listening before the invalidation, or the event could pass unnoticed.
  const told = CoreEvents.waitUntil(CoreEvents.WS_CACHE_INVALIDATED);
  await site.invalidateWsCache();
  expect(await fresh()).toEqual([false, false, false]);
  expect(await told).toEqual({ siteId: site.getId() });
  expect(await site.getFromCache(FUNCTION, { courseid: '1' }, ANY_AGE)).toMatchObject({ response: 'course 1' });
});

it('writes nothing that is old already', async () => {
  await save('1', { cacheKey: 'quiz:1' });
  // SQLite counts all rows changed over this connection, so the difference shows writes that would
  // otherwise go unseen.
  const changes = async (): Promise<number> => await site.getDb().getFieldSql<number>('SELECT total_changes()');
  const before = await changes();
  for (let i = 0; i < 3; i++)
    await Promise.all([site.invalidateWsCacheForKey('quiz:1'), site.invalidateWsCacheForKeyStartingWith('quiz')]);
  // Six calls match the same row, but only the first finds it fresh. The others must not write it
  // again.
  expect((await changes()) - before).toBe(1);
});

it('finds answers by their key when asked to', async () => {
  await save('1', { cacheKey: 'course' });
  await save('2', { cacheKey: 'course' });
  const preSets = { ...ANY_AGE, cacheKey: 'course', getCacheUsingCacheKey: true };
  const find = (courseid: string) => site.getFromCache(FUNCTION, { courseid }, preSets);
  // Two answers share the key, and the one with the same parameters is preferred. For parameters
  // that were never stored, either of them will do.
  expect((await find('2')).response).toBe('course 2');
  expect((await find('7')).response).toMatch(/course [12]/);

  // A unique key removes the other answers stored under it, so even the parameters of course 1 now
  // lead to course 3.
  await save('3', { cacheKey: 'course', uniqueCacheKey: true });
  expect((await find('1')).response).toBe('course 3');
});

it('measures and frees what belongs to a component', async () => {
  await Promise.all([
    save('1', { component: 'quiz', componentId: 1 }),
    save('2', { component: 'quiz', componentId: 2 }),
    save('3', {}),
  ]);
  // The size is the length of the stored JSON: 'course 1' has 8 characters and 2 quotes, so 10,
  // and two entries make 20.
  const entry = JSON.stringify('course 1').length;
  expect(await site.getComponentCacheSize('quiz')).toBe(2 * entry);
  expect(await site.getComponentCacheSize('quiz', 1)).toBe(entry);
  await site.deleteComponentFromCache('quiz', 1);
  expect(await site.getComponentCacheSize('quiz')).toBe(entry);
  await site.deleteComponentFromCache('quiz');
  expect(await site.getComponentCacheSize('quiz')).toBe(0);
  // Answer 3 has no component and is still there, so the total is at least one entry.
  expect(await site.getCacheUsage()).toBeGreaterThanOrEqual(entry);
});

it('is no concern of a site without an account', async () => {
  const stranger = new CoreSite(undefined, demoSite.url);
  // Saving is silently skipped without an account, while reading rejects.
  await stranger.saveToCache(FUNCTION, {}, 'x', {});
  await expect(stranger.getFromCache(FUNCTION, {}, ANY_AGE)).rejects.toThrow('disabled');
});

it('has the answers for the first page before that asks for them, as long as they don’t change', async () => {
  await Promise.all([save('1', {}), save('2', { cacheKey: 'quiz:2' }), save('3', {})]);
  const read = async (courseid: string, preSets = ANY_AGE): Promise<unknown> =>
    (await site.getFromCache(FUNCTION, { courseid }, preSets)).response;
  // One answer is found by its parameters and one only by its key, as both ways have to work from
  // the prepared answers.
  const readFirst = (): Promise<unknown[]> =>
    Promise.all([read('1'), read('other', { ...ANY_AGE, cacheKey: 'quiz:2', getCacheUsingCacheKey: true })]);
  const start = async (): Promise<void> => {
    watchFirstContent();
    await site.prepareCache();
  };
  const showFirstPage = async (): Promise<void> => {
    CoreEvents.trigger(CoreEvents.CORE_LOADING_CHANGED, { loaded: true, uniqueId: '' });
    await afterFirstContent();
  };

  // The first start only notes which answers are read until the first page is shown. The list is
  // stored some time after that, hence the waiting.
  await start();
  await readFirst();
  await showFirstPage();
  await vi.waitFor(async () => expect(await site.getLocalSiteConfig('firstAnswers', '')).toContain('quiz:2'));

  await start();
  // Set up after prepareCache, so that its own query isn't counted.
  const asked = vi.spyOn(site.getDb(), 'execute');
  expect(await readFirst()).toEqual(['course 1', 'course 2']);
  expect(asked).not.toHaveBeenCalled();
  // This answer wasn't read on the first start, so it costs a query.
  expect(await read('3')).toBe('course 3');
  expect(asked).toHaveBeenCalledOnce();

  // A saved answer has to replace the prepared one, or the page would show old content.
  await site.saveToCache(FUNCTION, { courseid: '1' }, 'new', {});
  expect(await readFirst()).toEqual(['new', 'course 2']);
  await showFirstPage();

  // an account that is opened later has no first page
  const query = vi.spyOn(site.getDb(), 'getRecordsSql');
  await site.prepareCache();
  expect(query).not.toHaveBeenCalledWith(expect.stringContaining('SELECT'));
});

it('never answers on a full device what was there before a change', async () => {
  const cacheKey = 'course';
  const old = 'old '.repeat(10_000);
  const find = () => site.getFromCache(FUNCTION, { courseid: '1' }, ANY_AGE);
  await site.saveToCache(FUNCTION, { courseid: '1' }, old, { cacheKey });
  const db = site.getDb();
  await db.execute('PRAGMA max_page_count = 1'); // no more than it has
  // Lifts the limit again, even if the test fails, so that the database can grow afterwards.
  onTestFinished(async () => void (await db.execute('PRAGMA max_page_count = 4294967294')));
  const fill = (id: number) => site.saveToCache(FUNCTION, { courseid: `f${id}` }, '-'.repeat(3000), {});
  // Adds entries until the first one no longer fits, so the device counts as full from here on.
  for (let id = 0; await CoreUtils.promiseWorks(fill(id)); id++);

  expect(await isFresh('1')).toBe(true);
  // 'old' and 'new' are equally long, so the changed answer fits in the room of the old one. It is
  // expired all the same, and is asked for again when there is a connection.
  await updateStored(cacheKey, () => old.replaceAll('old', 'new'), site.getId());
  expect(await isFresh('1')).toBe(false);
  expect(await find()).toMatchObject({ response: old.replaceAll('old', 'new') });
  // 100,000 characters in place of 40,000 can't be stored. The old answer then has to go, so that
  // not even a caller that accepts any age gets it.
  await updateStored(cacheKey, () => 'newer'.repeat(20_000), site.getId());
  await expect(find()).rejects.toThrow();
});
