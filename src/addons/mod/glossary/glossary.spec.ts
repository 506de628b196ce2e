/*
 * Exercises the glossary services against a simulated site: reading lists, adding, changing and
 * deleting entries, keeping them on the device and syncing them later. Apart from the table of
 * links at the end, each test logs in through `useSite`, drives the services and compares what the
 * device holds with what the demo site received or stored. Trouble is staged through the demo
 * site: `offline` cuts the line, `failNext` makes a call fail, and `breaksAfter` lets the site
 * carry out the named function but loses its answer. After such a loss the line stays cut, so a
 * test sets `offline` back to false before it goes on.
 */
import { expect, test, vi } from 'vitest';
import { addEntry, glossariesOf } from '../../../../demo-site/data/glossary-entries';
import type { DemoSite } from '../../../../demo-site/site';
import { GREETING } from '../../../../demo-site/text-filter';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreFile } from '@/core/services/file';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { getOfferedLists } from './classes/browse-modes';
import { AddonModGlossaryEntriesSource } from './classes/entries-source';
import { ADDON_MOD_GLOSSARY_AUTO_SYNCED, ADDON_MOD_GLOSSARY_COMPONENT } from './constants';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from './services/database';
import { AddonModGlossary } from './services/glossary';
import { AddonModGlossaryHelper } from './services/glossary-helper';
import { AddonModGlossaryOffline } from './services/glossary-offline';
import { AddonModGlossarySync } from './services/glossary-sync';
import { AddonModGlossaryEditLinkHandler } from './services/handlers/edit-link';
import { AddonModGlossaryEntryLinkHandler } from './services/handlers/entry-link';
import { AddonModGlossaryIndexLinkHandler } from './services/handlers/index-link';

/** The practice room with its largest glossary, and with one that takes each concept once. */
const COURSE = 90;
const CM = 9320;
const LARGE = 10_320;
/**
 * Refuses a concept that it already has, whereas `LARGE` takes the same one twice; tests that
 * count equal entries depend on this difference.
 */
const CHECKED = 10_322;
const ADD = 'mod_glossary_add_entry';

const useSite = (user = 'aino') =>
  useLoggedInSite(user, {
    schemas: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, CORE_RATING_SCHEMA],
  });
/**
 * Keeps the order in which the requests came in, so index 0 is the first call of that function.
 */
const sent = ({ received }: DemoSite, function_: string) => received.filter(({ name }) => name === function_);
/**
 * Writes straight to the offline store, past the checks of `addEntry`, so a test can also place an
 * entry that the site will refuse. `time` becomes `timecreated`, by which the entry is found
 * again.
 */
const store = (concept: string, time: number, glossary = LARGE) =>
  AddonModGlossaryOffline.addOfflineEntry(glossary, concept, '<p>D</p>', COURSE, time);
/**
 * Not limited to one glossary, so an empty list means that no entry is left over from any of them.
 */
const waiting = async () => (await AddonModGlossaryOffline.getAllOfflineEntries()).map(({ concept }) => concept);

/**
 * Hands out the source with its glossary loaded, because the tests read the browse modes from it
 * or switch modes straight away.
 */
async function useSource(prefix = ''): Promise<AddonModGlossaryEntriesSource> {
  const source = new AddonModGlossaryEntriesSource(COURSE, CM, prefix);
  await source.loadGlossary();
  return source;
}

test('five thousand entries come page by page, in each order that the glossary offers', async () => {
  const { demoSite } = await useSite();
  const source = await useSource();
  const { browsemodes } = source.glossary!;
  for (const { key } of getOfferedLists(browsemodes)) {
    // Switching has to start the list afresh: without that, the second order would go on from 50
    // instead of 0, and the check of `from` below would fail.
    source.switchMode(key);
    await source.load();
    await source.load();
    // Two loads of 25 make 50. The set of ids is as large as the list only if the second page
    // repeats nothing from the first, and `key` is included so that a failure names the order it
    // happened in.
    expect([
      key,
      source.onlineEntries.length,
      new Set(source.onlineEntries.map(({ id }) => id)).size,
      source.isCompleted(),
    ]).toEqual([key, 50, 50, false]);
  }
  // The prefix matches the functions of the different orders. Five pairs of '0' and '25' mean that
  // five orders are offered and that two requests were enough for each.
  const pages = demoSite.received.filter(({ name }) => name.startsWith('mod_glossary_get_entries_by'));
  expect(pages.map(({ params }) => params['from'])).toEqual(Array.from({ length: 5 }, () => ['0', '25']).flat());
});

test('what waits heads the list once, and a search leaves the list as it was', async () => {
  const { demoSite } = await useSite();
  // Stored out of alphabetical order, with the times 5000, 5001 and 5002, so the expected order
  // can come neither from the time nor from a comparison that puts capitals apart.
  for (const [index, concept] of ['gamma', 'Alpha', 'beta'].entries()) await store(concept, 5000 + index);
  const source = await useSource('mod_glossary/');
  source.stopSearch([], false); // nobody has searched
  // An unknown key must not leave the source without a list; it falls back to `letter_all`.
  source.switchMode('no such list');
  await source.load();
  // The second load adds a page from the site but must not add the three waiting entries again.
  await source.load();
  expect([source.fetchMode, ...source.offlineEntries.map(({ concept }) => concept)]).toEqual([
    'letter_all',
    'Alpha',
    'beta',
    'gamma',
  ]);
  // Waiting entries come before those of the site, so index 2 is 'gamma', which was stored with
  // the time 5000. The path is made of the prefix given to the source, `entry/new-` and that time.
  expect(source.getItemPath(source.getItems()![2])).toBe('mod_glossary/entry/new-5000');

  // The source doesn't remember the list over a search; the caller keeps it and hands it back to
  // `stopSearch`, which puts the 50 entries in place without loading them.
  const before = source.onlineEntries;
  source.startSearch();
  source.search('word number 4711.');
  await source.load();
  expect([source.onlineEntries.length, source.isCompleted()]).toEqual([1, true]);
  source.stopSearch(before, true);
  expect(source.onlineEntries).toHaveLength(50);
  // The first load after a search begins with the first page again: 3 waiting entries and 25 of
  // the site make 28. The count of 1 shows that this load no longer searches.
  await source.load();
  expect([source.getItems()!.length, sent(demoSite, 'mod_glossary_get_entries_by_search').length]).toEqual([28, 1]);
});

test('reads everything of a list, and stops where the site has counted wrongly', async () => {
  const { demoSite } = await useSite();
  const read = (options: object) => AddonModGlossary.getEntriesByLetter(LARGE, options);
  const all = await AddonModGlossary.fetchAllEntries(read);
  expect([all.length, new Set(all.map(({ id }) => id)).size]).toEqual([5000, 5000]);
  // Reports 9000 entries on the first page and 30 on later ones, with pages of 10. Reading on
  // until the reported number is reached would never end, as the site is cut down to 20 entries
  // below.
  const wrong = async (options: { from?: number }) => ({
    ...(await read({ ...options, limit: 10 })),
    count: options.from ? 30 : 9000,
  });
  glossariesOf(demoSite).entries.length = 20;
  // The pages read above are still remembered; without this, `read` could answer with entries from
  // before the cut.
  await AddonModGlossary.invalidateEntriesByLetter(LARGE);
  expect((await AddonModGlossary.fetchAllEntries(wrong)).length).toBeLessThan(21);
  expect(await AddonModGlossary.getAllCategories(LARGE)).toHaveLength(23);
});

test('without a connection an entry is found in the lists on the device', async () => {
  const { demoSite } = await useSite();
  // Reading this page is what makes its entries known to the device, together with the glossary
  // and the offset 50.
  const {
    entries: [entry],
  } = await AddonModGlossary.getEntriesByLetter(LARGE, { from: 50 });
  // lists with another page size are not remembered
  const {
    entries: [unseen],
  } = await AddonModGlossary.getEntriesByLetter(LARGE, { from: 100, limit: 5 });
  // The list is returned before the note about its entries is sure to be written, so this asks
  // repeatedly. The lookup rejects while there is no note, and `catch` turns that into another
  // attempt.
  await expect
    .poll(() => AddonModGlossary.getStoredDataForEntry(entry.id).catch(() => undefined))
    .toEqual({ glossaryId: LARGE, from: 50 });

  demoSite.offline = true;
  // The entry is taken from the remembered page, and `from` tells which page that was. The other
  // entry was seen as well, but in a list of 5, so nothing leads to it.
  expect(await AddonModGlossary.getEntry(entry.id)).toMatchObject({ entry: { concept: entry.concept }, from: 50 });
  await expect(AddonModGlossary.getEntry(unseen.id)).rejects.toThrow();
});

test('what the site has got is in the lists at once, also when the line breaks then', async () => {
  const { demoSite } = await useSite();
  // Called with the line cut after each change below, so it can only show what the change itself
  // has brought to the device. Refreshing the lists at the next read would be too late.
  const read = async () => (await AddonModGlossary.getEntriesByLetter(CHECKED)).entries.map(({ concept }) => concept);
  const before = await read();
  const id = await AddonModGlossary.addEntryOnline(CHECKED, 'Q & A', 'D');
  demoSite.offline = true;
  // The new concept stands first and with its ampersand escaped, unlike the text that was passed
  // in.
  expect(await read()).toEqual(['Q &amp; A', ...before]);
  demoSite.offline = false;
  await AddonModGlossary.updateEntry(CHECKED, id, 'Quay', 'D');
  demoSite.offline = true;
  // Checks that the new name is there beside the old entries, whatever its place in the order.
  expect(await read()).toEqual(expect.arrayContaining(['Quay', ...before]));
  demoSite.offline = false;
  await AddonModGlossary.deleteEntry(CHECKED, id);
  demoSite.offline = true;
  expect(await read()).toEqual(before);
});

test('an entry waits when it may, and the site has the last word', async () => {
  const { demoSite } = await useSite();
  // `usedynalink` is deliberately undefined: an option without a value must be left out of the
  // request, which the check of `options` below confirms. A number for `attachments` travels as
  // the option `attachmentsid`, with 55 as the text '55'.
  const add = (concept: string, attachments?: number, allowOffline = true) =>
    AddonModGlossary.addEntry(CHECKED, concept, 'D', COURSE, { aliases: 'A', usedynalink: undefined }, attachments, {
      allowOffline,
      checkDuplicates: true,
    });
  expect(await add('Pier', 55)).toEqual(expect.any(Number));
  expect(sent(demoSite, ADD)[0].params['options']).toEqual([
    { name: 'aliases', value: 'A' },
    { name: 'attachmentsid', value: '55' },
  ]);
  // The line is open here, so the refusal comes from the site and keeps its error code.
  await expect(add('Pier')).rejects.toMatchObject({ errorcode: 'errconceptalreadyexists' });

  // Puts the list on the device. The check for 'Abutment' without a connection relies on it, as
  // the site can't be asked then.
  await AddonModGlossary.getEntriesByLetter(CHECKED);
  playConnection('none');
  // False means that the entry waits on the device; an entry that the site took gives its id
  // instead.
  expect(await add('Rail')).toBe(false);
  // 'Rail' is found among the waiting entries, 'Abutment' in the list read before. Files that were
  // already handed to the site as number 55 can't wait with an entry, and without `allowOffline`
  // nothing may wait. None of the four attempts leaves anything behind.
  await expect(add('Rail')).rejects.toThrow('already has an entry');
  await expect(add('Abutment')).rejects.toThrow('already has an entry');
  await expect(add('Rope', 55)).rejects.toThrow('Error adding entry.');
  await expect(add('Rope', undefined, false)).rejects.toThrow();
  expect(await waiting()).toEqual(['Rail']);
});

test('an entry that waits keeps its time, and its files have a folder of their own', async () => {
  await useSite();
  await store('A', 5000, 7);
  expect(await AddonModGlossaryOffline.getOfflineEntry(7, 5000)).toEqual({
    glossaryid: 7,
    courseid: COURSE,
    concept: 'A',
    definition: '<p>D</p>',
    definitionformat: 'html',
    userid: expect.any(Number) as number,
    timecreated: 5000,
    options: {},
  });
  // An entry must not count as its own duplicate when it is edited. With the time 5000 the stored
  // entry is passed over, giving false; with 0, as for a new entry, it counts, giving true.
  expect(await Promise.all([5000, 0].map((time) => AddonModGlossaryOffline.isConceptUsed(7, 'A', time)))).toEqual([
    false,
    true,
  ]);

  // The concept is part of what identifies the stored entry, so after the change from 'A' to 'B'
  // this key no longer fits, although the time is still 5000.
  const key = { glossaryid: 7, courseid: COURSE, concept: 'A', timecreated: 5000 };
  await AddonModGlossaryOffline.updateOfflineEntry(key, 'B', 'D', { aliases: 'C' });
  // the stored entry has another concept by now
  await expect(AddonModGlossaryOffline.updateOfflineEntry(key, 'C', 'D')).rejects.toThrow();
  expect(await AddonModGlossaryOffline.getOfflineEntry(7, 5000)).toMatchObject({
    concept: 'B',
    options: { aliases: 'C' },
  });
  expect(await AddonModGlossaryOffline.getEntryFolder(7, 'Photosynthesis', 5000)).toMatch(
    /\/offlineglossary\/7\/newentry_Photosynthesis_5000$/,
  );
  // Slashes in a concept must not make further folders or lead out of the glossary's own: the
  // pattern allows one name after `7/` and no more.
  expect(await AddonModGlossaryOffline.getEntryFolder(7, '../TCP/IP', 5000)).toMatch(/\/offlineglossary\/7\/[^/]+$/);
});

test('sends what waits with its files; what does not arrive stays, and what did is seen', async () => {
  const { demoSite } = await useSite();
  const synced: unknown[] = [];
  // Collects the announcements of automatic syncs, to show at the end that one was made and for
  // which glossary.
  CoreEvents.on(ADDON_MOD_GLOSSARY_AUTO_SYNCED, ({ glossaryId, warnings }) =>
    synced.push([glossaryId, warnings.length]),
  );
  const { count } = await AddonModGlossary.getEntriesByLetter(CHECKED);
  await store('Abutment', 1000, CHECKED); // refused: the site has it
  // `offline: 1` promises one file in the entry's folder; the two steps below put it there.
  await AddonModGlossaryOffline.addOfflineEntry(
    CHECKED,
    'Weir',
    'D',
    COURSE,
    2000,
    { aliases: 'Dam' },
    { online: [], offline: 1 },
  );
  const folder = await AddonModGlossaryOffline.getEntryFolder(CHECKED, 'Weir', 2000);
  await CoreFile.writeFile(`${folder}/weir.txt`, 'Water');

  const syncId = AddonModGlossarySync.getGlossarySyncId(CHECKED);
  // Stands for a form that is open. A sync must refuse to run until the block is lifted with the
  // same component and id.
  CoreSync.blockOperation(ADDON_MOD_GLOSSARY_COMPONENT, syncId);
  await expect(AddonModGlossarySync.syncGlossaryEntries(CHECKED)).rejects.toThrow('being worked on');
  CoreSync.unblockOperation(ADDON_MOD_GLOSSARY_COMPONENT, syncId);

  await store('Lost', 3000, CHECKED);
  // Fails one add request, whichever of the three entries it belongs to. The other two must still
  // be dealt with, by being sent or refused, so one entry is left.
  demoSite.failNext('sitemaintenance', { functionName: ADD });
  await expect(AddonModGlossarySync.syncGlossaryEntries(CHECKED)).rejects.toThrow();
  expect(await waiting()).toHaveLength(1);
  await AddonModGlossarySync.syncAllGlossaries();
  // The number of warnings is left open, because it depends on whether 'Abutment' was refused in
  // this sync or in the one before. The syncs that were rejected above announced nothing.
  expect([await waiting(), synced]).toEqual([[], [[CHECKED, expect.any(Number)]]]);

  const { count: countNow, entries } = await AddonModGlossary.getEntriesByLetter(CHECKED);
  // 'Weir' and 'Lost' arrived and 'Abutment' was refused, which makes two more than before.
  expect([
    countNow,
    entries.find(({ concept }) => concept === 'Weir')?.attachments?.map(({ filename }) => filename),
  ]).toEqual([count + 2, ['weir.txt']]);
  // The folder goes once its entry has been sent, so reading it rejects.
  await expect(AddonModGlossaryHelper.getStoredFiles(CHECKED, 'Weir', 2000)).rejects.toThrow();
});

test('an entry whose answer was lost is there once', async () => {
  const { demoSite } = await useSite();
  const add = (concept: string) =>
    AddonModGlossary.addEntry(LARGE, concept, `${GREETING}<p><img src="q.svg"></p>`, COURSE, {}, undefined, {
      allowOffline: true,
    });
  // the answer comes from something between the app and the site
  demoSite.rubbish = '{}';
  expect(await add('Weir')).toBe(false);
  demoSite.rubbish = undefined;
  // The site stores 'Quay' but the app doesn't learn of it, so the entry waits although it has
  // arrived.
  demoSite.breaksAfter = ADD;
  expect(await add('Quay')).toBe(false);
  // an entry that the site doesn't have
  await store('Quay', 5000);
  demoSite.offline = false;
  expect(await AddonModGlossarySync.syncGlossaryEntries(LARGE)).toEqual({ updated: true, warnings: [] });
  const concepts = glossariesOf(demoSite)
    .entries.map(({ concept }) => concept)
    .filter((concept) => ['Quay', 'Weir'].includes(concept));
  // The sync has to tell the two waiting entries named 'Quay' apart: one is already on the site
  // and is dropped, the other, with a different definition, is sent. That gives two, beside one
  // 'Weir'.
  expect([await waiting(), concepts.sort()]).toEqual([[], ['Quay', 'Quay', 'Weir']]);
});

test('an entry whose answer was lost is listed once, and no longer when it is deleted', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = ADD;
  await AddonModGlossary.addEntry(CHECKED, 'Weir', '<p>A</p>', COURSE, {}, undefined, { allowOffline: true });
  demoSite.offline = false;
  // Builds a new source each time, so the number can't come from a list loaded earlier.
  const count = async () => {
    const list = new AddonModGlossaryEntriesSource(COURSE, 9322, '');
    await list.loadGlossary();
    list.switchMode('letter_all');
    await list.load();
    return list.getItems()?.filter(({ concept }) => concept === 'Weir').length;
  };
  expect(await count()).toBe(1);
  // No sync runs in between: the mark on the device alone must hide the copy that the site still
  // lists.
  await AddonModGlossaryOffline.markAsDeleted((await AddonModGlossaryOffline.getAllOfflineEntries())[0]);
  expect(await count()).toBe(0);
});

test('an entry that got lost is not taken for an equal one that the site has just got', async () => {
  const { demoSite } = await useSite();
  const add = () =>
    AddonModGlossary.addEntry(LARGE, 'Crane', '<p>A bird</p>', COURSE, {}, undefined, { allowOffline: true });
  // This one gets its answer, so its entry on the site is accounted for. Matching the waiting one
  // by text alone would find that entry and drop the second without sending it.
  await add();
  demoSite.offline = true;
  await add();
  demoSite.offline = false;
  await AddonModGlossarySync.syncGlossaryEntries(LARGE);
  expect(glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Crane')).toHaveLength(2);
});

test('an entry that is changed on the device after its answer was lost is changed on the site, if the site lets people do so', async () => {
  const { demoSite } = await useSite();
  // Runs one round: add with a lost answer, rename on the device, sync. It returns the concepts on
  // the site that begin with the given one, so both the old and the new name are caught.
  const conceptsAfter = async (concept: string, isOpen: boolean) => {
    demoSite.breaksAfter = ADD;
    await AddonModGlossary.addEntry(LARGE, concept, '<p>A</p>', COURSE, {}, undefined, { allowOffline: true });
    demoSite.offline = false;
    // Takes the first waiting entry, so the round before must have left none.
    const [{ timecreated }] = await AddonModGlossaryOffline.getAllOfflineEntries();
    await AddonModGlossaryOffline.updateOfflineEntry(
      { glossaryid: LARGE, courseid: COURSE, concept, timecreated },
      `${concept} 2`,
      '<p>B</p>',
    );
    if (!isOpen) {
      // the new version becomes another entry, and its answer gets lost, too
      demoSite.failNext('nope', { functionName: 'mod_glossary_get_entry_by_id' });
      demoSite.breaksAfter = ADD;
      await expect(AddonModGlossarySync.syncGlossaryEntries(LARGE)).rejects.toThrow();
      demoSite.offline = false;
      // A staged failure is used up by one call, so the second sync needs its own. That sync must
      // recognise 'Weir 2' on the site and not add a third entry.
      demoSite.failNext('nope', { functionName: 'mod_glossary_get_entry_by_id' });
    }
    expect(await AddonModGlossarySync.syncGlossaryEntries(LARGE)).toEqual({ updated: true, warnings: [] });
    return glossariesOf(demoSite)
      .entries.map((entry) => entry.concept)
      .filter((name) => name.startsWith(concept));
  };
  // The elements are awaited from left to right, so the rounds don't overlap and `waiting` runs
  // last.
  expect([await conceptsAfter('Quay', true), await conceptsAfter('Weir', false), await waiting()]).toEqual([
    ['Quay 2'],
    ['Weir', 'Weir 2'],
    [],
  ]);
});

test('where apps can’t change entries, what is changed on the device is another entry, and who deletes it there hears that it stays', async () => {
  // The original is bound before the spy takes its place; calling `site.wsAvailable` from inside
  // the spy would call the spy itself.
  const { demoSite, site } = await useSite();
  const isAvailable = site.wsAvailable.bind(site);
  vi.spyOn(site, 'wsAvailable').mockImplementation(
    (name) => !['mod_glossary_update_entry', 'mod_glossary_delete_entry'].includes(name) && isAvailable(name),
  );
  for (const concept of ['Quay', 'Weir']) {
    demoSite.breaksAfter = ADD;
    await AddonModGlossary.addEntry(LARGE, concept, '<p>A</p>', COURSE, {}, undefined, { allowOffline: true });
    demoSite.offline = false;
  }
  const [quay, weir] = await AddonModGlossaryOffline.getAllOfflineEntries();
  await AddonModGlossaryOffline.updateOfflineEntry(quay, 'Quay 2', '<p>B</p>');
  await AddonModGlossaryOffline.markAsDeleted(weir);
  // Only the deletion gives a warning. The change of 'Quay' is carried out in another way, by
  // adding 'Quay 2' beside the old entry.
  expect((await AddonModGlossarySync.syncGlossaryEntries(LARGE)).warnings).toEqual([expect.stringContaining('Weir')]);
  const added = glossariesOf(demoSite).entries.filter(({ concept }) => /^(Quay|Weir)/.test(concept));
  expect([added.map(({ concept }) => concept).sort(), await waiting()]).toEqual([['Quay', 'Quay 2', 'Weir'], []]);
});

test('a link that is corrected on the device after the answer was lost is corrected on the site', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = ADD;
  await AddonModGlossary.addEntry(LARGE, 'Quay', '<a href="a">A</a>', COURSE, {}, undefined, { allowOffline: true });
  demoSite.offline = false;
  const [entry] = await AddonModGlossaryOffline.getAllOfflineEntries();
  // The visible text stays 'A' and just the target of the link differs, so a comparison of plain
  // text would miss the change. The expected list of one entry also rules out a second copy.
  await AddonModGlossaryOffline.updateOfflineEntry(entry, 'Quay', '<a href="b">A</a>');
  await AddonModGlossarySync.syncGlossaryEntries(LARGE);
  expect(glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Quay')).toMatchObject([
    { definition: '<a href="b">A</a>' },
  ]);
});

test('an entry can be deleted again after the answer was lost, but not by somebody else', async () => {
  const { demoSite } = await useSite();
  const [own, other] = ['aino', 'bilal'].map(
    (username) => addEntry(demoSite, { glossary: LARGE, concept: 'Quay', definition: 'D', username }).id,
  );
  demoSite.breaksAfter = 'mod_glossary_delete_entry';
  await expect(AddonModGlossary.deleteEntry(LARGE, own)).rejects.toThrow();
  demoSite.offline = false;
  // The entry is already gone from the site, and this must count as done. The last call shows that
  // not every refusal is taken that way: the entry of another user still rejects.
  await AddonModGlossary.deleteEntry(LARGE, own);
  await expect(AddonModGlossary.deleteEntry(LARGE, other)).rejects.toThrow();
});

test('a changed entry is refused with what the site says', async () => {
  const { demoSite } = await useSite('teacher');
  const { id } = addEntry(demoSite, { glossary: CHECKED, concept: 'Quay', definition: 'D', username: 'teacher' });
  await expect(AddonModGlossary.updateEntry(CHECKED, id, 'Abutment', 'D')).rejects.toThrow('No duplicates');
});

// The three values stand for the index, edit and entry handlers, in this order. An address with
// `mode=entry` belongs to the entry handler alone, `mode=cat` to none, and the edit form needs
// `cmid` as well as `id`.
test.each([
  ['/mod/glossary/view.php?id=5', [true, false, false]],
  ['/mod/glossary/view.php?g=7', [true, false, false]],
  ['/mod/glossary/view.php?id=5&mode=entry&hook=12', [false, false, true]],
  ['/mod/glossary/view.php?id=5&mode=cat&hook=3', [false, false, false]],
  ['/mod/glossary/showentry.php?eid=12', [false, false, true]],
  ['/mod/glossary/edit.php?cmid=5&id=12', [false, true, false]],
  ['/mod/glossary/edit.php?id=12', [false, false, false]],
])('%s is a link to a glossary, a form, an entry: %j', (url, expected) => {
  const params = Object.fromEntries(new URLSearchParams(url.split('?')[1]));
  expect(
    [AddonModGlossaryIndexLinkHandler, AddonModGlossaryEditLinkHandler, AddonModGlossaryEntryLinkHandler].map(
      (handler) => handler.handles(url) && handler.isEnabled('', url, params),
    ),
  ).toEqual(expected);
});
