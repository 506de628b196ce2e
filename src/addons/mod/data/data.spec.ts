/*
 * Runs the database activity's services, forms and sync against a simulated site that keeps its
 * entries in memory. Most tests save something while the connection or the answer is missing,
 * bring the site back, sync, and then compare three things: what still waits on the device, which
 * calls the site received, and what the site now holds. The site's objects are live, so an entry
 * picked up early shows later changes, and tests also alter them directly. Negative ids stand for
 * entries that the device has created and for which it has no id from the site yet.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { CLASS } from '../../../../demo-site/data/users';
import { databasesOf } from '../../../../demo-site/databases/databases';
import { addComment } from '../../../../demo-site/functions/comments';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { controlName } from './classes/control-name';
import { findEntryAt } from './classes/find-entry';
import { saveEntry } from './classes/save-entry';
import { AddonModDataActionComponent } from './components/action/action';
import {
  ADDON_MOD_DATA_AUTO_SYNCED,
  ADDON_MOD_DATA_COMPONENT,
  AddonModDataEntryAction,
  AddonModDataRenderMode,
  AddonModDataTemplateName,
} from './constants';
import { setFormFiles } from './fields/file/stored-files';
import { AddonModDataEditPage } from './pages/edit/edit';
import { AddonModData } from './services/data';
import { AddonModDataHelper } from './services/data-helper';
import { AddonModDataOffline } from './services/data-offline';
import { AddonModDataSync } from './services/data-sync';
import { AddonModDataOfflineDbSchema } from './services/database';
import { AddonModDataPrefetchHandler } from './services/handlers/prefetch';
import type { AddonModDataEditItem } from './types';

/** Ids of the course "The practice room", and of its database with recipes, in which entries need approval. */
const COURSE = 90;
const RECIPES = 10201;
/**
 * This database has a field of type `file`, so the tests about uploads use it.
 */
const TRIPS = 10200;
/**
 * With 80 entries this one fills several pages of a list, which the tests on paging and offsets
 * rely on.
 */
const WORDS = 10203;
const { ADD, EDIT, DELETE, APPROVE, DISAPPROVE } = AddonModDataEntryAction;

/**
 * The offline store and the ratings need their tables before a test touches them, so both schemas
 * are created along with the login. Tests that approve or disapprove log in as `teacher` instead
 * of the default user.
 */
const useSite = (user = 'aino') =>
  useLoggedInSite(user, { schemas: [AddonModDataOfflineDbSchema, CORE_RATING_SCHEMA] });
/**
 * Lists the calls that reached the site, including those whose answer got lost afterwards. That is
 * how a test can tell a repeated request from one that was skipped.
 */
const sent = ({ received }: DemoSite, name: string) => received.filter((call) => call.name === `mod_data_${name}`);
/**
 * Reduces what waits for a database to pairs such as `[-42, ADD]`. An empty list means that
 * nothing is left to send.
 */
const actionsOf = async (dataId: number) =>
  (await AddonModDataOffline.getDatabaseEntries(dataId)).map(({ entryid, action }) => [entryid, action]);
/**
 * Besides giving the ids of the fields, this leaves the database and its fields in the cache, so a
 * test can call it first and then cut the connection.
 */
const read = async (dataId: number) => ({
  database: await AddonModData.getDatabaseById(COURSE, dataId),
  fields: await AddonModData.getFields(dataId),
});

/** Opens a form that nobody sees. */
async function openForm(params: object): Promise<AddonModDataEditPage> {
  // The page is built outside a rendered route, so a child injector supplies an empty
  // `ActivatedRoute` and leaves everything else to the test bed.
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: ActivatedRoute, useValue: {} }],
  });
  // The constructor may call `inject`, which works only inside an injection context.
  const page = runInInjectionContext(injector, () => new AddonModDataEditPage());
  // These values take the place of route parameters, so they have to be set before the data is
  // fetched.
  Object.assign(page, { courseId: COURSE, ...params });
  // Bracket access reaches a method that TypeScript would not let the test call by its plain name.
  // Awaiting it means that the page's state is settled when the page is returned.
  await page['fetchEntryData']();
  // No view owns this page, so Angular would not call the hook. What the fetch has set can still
  // be read afterwards.
  page.ngOnDestroy();
  return page;
}

/** Creates values for the fields of a database, in the order of the fields. */
async function write(dataId: number, ...texts: string[]): Promise<AddonModDataEditItem[]> {
  // Texts are matched to fields by position, so there must not be more texts than fields. Fields
  // beyond the last text get no item at all.
  const { fields } = await read(dataId);
  // An empty text stays an empty string instead of becoming a pair of quotes in JSON, so it counts
  // as a field left blank: `Soup` gives `"Soup"` with its quotes, while a blank gives nothing.
  return texts.map((text, index) => ({ fieldid: fields[index].id, subfield: '', value: text && JSON.stringify(text) }));
}

test('reads all pages of a list, each entry with its contents by field', async () => {
  const { demoSite } = await useSite();
  // The 80 entries come in pages of 25, so the list takes four requests: 25 + 25 + 25 + 5.
  const entries = await AddonModData.fetchAllEntries(WORDS);
  const { fields } = await read(WORDS);
  expect([entries.length, sent(demoSite, 'get_entries').length, entries[0].contents[fields[0].id]?.content]).toEqual([
    80,
    4,
    'Narrow bench',
  ]);
  expect([AddonModData.getEntriesCacheKey(3, 4), AddonModData.getEntryCacheKey(3, 9)]).toEqual([
    'qzaModData:3:entries:4',
    'qzaModData:3:entry:9',
  ]);
  await expect(AddonModData.getDatabase(COURSE, 1)).rejects.toThrow();
});

test('an entry waits on the device until the site has accepted it', async () => {
  const { demoSite } = await useSite();
  const { fields } = await read(RECIPES);
  const add = (items: AddonModDataEditItem[]) => AddonModData.addEntry(RECIPES, -42, COURSE, items, 0, fields);
  // The second set leaves the first field, `Dish`, blank. Both are made while there is a
  // connection, as they need the ids of the fields.
  const [good, bad] = [await write(RECIPES, 'Soup', '<p>Stir.</p>'), await write(RECIPES, '', '<p>Stir.</p>')];
  playConnection('none');
  // Without a connection the device itself checks the required fields, and reports the blank one
  // in the same form as the site does.
  expect(await add(bad)).toMatchObject({ fieldnotifications: [{ fieldname: 'Dish' }] });
  expect([await add(good), await actionsOf(RECIPES)]).toEqual([{ newentryid: -42, sent: false }, [[-42, ADD]]]);

  playConnection('wifi');
  // `sent: true` says that the site has answered, not that it took the entry. The refusal shows in
  // the id 0 and in the notification.
  expect(await add(bad)).toMatchObject({ newentryid: 0, sent: true, fieldnotifications: [{ fieldname: 'Dish' }] });
  demoSite.failNext('nope', { functionName: 'mod_data_add_entry' });
  // An error that the site gives as its answer is passed on to the caller. The copy saved earlier
  // has to survive it, or the user's text would be lost.
  await expect(add(good)).rejects.toMatchObject({ errorcode: 'nope' });
  expect(await actionsOf(RECIPES)).toHaveLength(1);
  // A positive id is the proof that the site has the entry, and with it the waiting copy goes.
  expect((await add(good)).newentryid).toBeGreaterThan(0);
  expect(await actionsOf(RECIPES)).toEqual([]);
});

test('what is done with an entry cancels out, and follows it', async () => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  playConnection('none');
  // The disapproval is stored on the device, which is what `sent: false` reports.
  expect(await AddonModData.approveEntry(RECIPES, id, false, COURSE)).toEqual({ sent: false });
  playConnection('wifi');
  // The approval meets a waiting disapproval that was not sent, so the two cancel out: the result
  // is undefined, the store is empty, and the count further down shows that no approval call was
  // made.
  expect([await AddonModData.approveEntry(RECIPES, id, true, COURSE), await actionsOf(RECIPES)]).toEqual([
    undefined,
    [],
  ]);

  const items = await write(RECIPES, 'Soup', 'Stir');
  await AddonModDataOffline.saveEntry(RECIPES, -42, ADD, COURSE, 0, items);
  // There is a connection here, yet the approval is stored: the site does not know the id -42, so
  // the decision has to wait for its entry.
  expect(await AddonModData.approveEntry(RECIPES, -42, true, COURSE)).toEqual({ sent: false });
  // Deleting an entry that exists only on the device removes both its content and the approval,
  // and needs no call to the site.
  await AddonModData.deleteEntry(RECIPES, -42, COURSE);
  expect([
    await actionsOf(RECIPES),
    sent(demoSite, 'approve_entry').length,
    sent(demoSite, 'delete_entry').length,
  ]).toEqual([[], 0, 0]);

  await AddonModDataOffline.saveEntry(RECIPES, id, EDIT, COURSE, 0, items);
  // This entry does exist on the site, so one deletion is sent, and the edit that was waiting is
  // dropped with it.
  await AddonModData.deleteEntry(RECIPES, id, COURSE);
  expect([await actionsOf(RECIPES), sent(demoSite, 'delete_entry').length]).toEqual([[], 1]);
});

test('sends an entry before what was said of it, and tells its new id', async () => {
  const { demoSite } = await useSite('teacher');
  const events: unknown[] = [];
  // Collects the event by which open pages can learn that -42 has become an entry with an id of
  // the site.
  CoreEvents.on(ADDON_MOD_DATA_AUTO_SYNCED, ({ dataId, entryId, offlineEntryId, warnings }) =>
    events.push([dataId, entryId, offlineEntryId, warnings]),
  );
  await AddonModDataOffline.saveEntry(RECIPES, -42, ADD, COURSE, 0, await write(RECIPES, 'Soup', 'Stir'));
  // The site approves a teacher's new entry by itself, so the disapproval makes a visible
  // difference once it arrives.
  await AddonModDataOffline.saveEntry(RECIPES, -42, DISAPPROVE, COURSE);

  // A blocked database, such as one that is being saved, makes the sync reject instead of sending
  // data that may still change. The block has to be lifted by the same component and id.
  CoreSync.blockOperation(ADDON_MOD_DATA_COMPONENT, RECIPES);
  await expect(AddonModDataSync.syncDatabase(RECIPES)).rejects.toThrow('being worked on');
  CoreSync.unblockOperation(ADDON_MOD_DATA_COMPONENT, RECIPES);
  expect(await AddonModDataSync.syncDatabase(RECIPES)).toEqual({ updated: true, warnings: [] });

  // The simulated site appends new entries, so the last one is the entry just sent. Its id must be
  // the one in the event, next to the old -42.
  const entry = databasesOf(demoSite).entries.at(-1)!;
  expect([entry.approved, events, await actionsOf(RECIPES)]).toEqual([false, [[RECIPES, entry.id, -42, []]], []]);
});

test('what was said of an entry still counts when only the entry has arrived', async () => {
  const { demoSite } = await useSite('teacher');
  await AddonModDataOffline.saveEntry(RECIPES, -42, ADD, COURSE, 0, await write(RECIPES, 'Soup', 'Stir'));
  await AddonModDataOffline.saveEntry(RECIPES, -42, DISAPPROVE, COURSE);
  // The entry gets through, but the decision about it fails, so the sync stops halfway.
  demoSite.failNext('sitemaintenance', { functionName: 'mod_data_approve_entry' });
  await AddonModDataSync.syncDatabase(RECIPES);
  const entry = databasesOf(demoSite).entries.at(-1)!;
  // The waiting decision has moved from -42 to the id given by the site. Left under -42, it would
  // refer to an entry that no longer exists, and the next sync could not send it.
  expect([entry.approved, await actionsOf(RECIPES)]).toEqual([true, [[entry.id, DISAPPROVE]]]);
  expect(await AddonModDataSync.syncDatabase(RECIPES)).toEqual({ updated: true, warnings: [] });
  expect(entry.approved).toBe(false);
});

// The first case leaves a required field blank, so the site refuses it. The second is an edit
// whose early time makes it older than the site's version.
test.each([
  ['refused', { ADD: ['', 'Stir'] }, 'You must supply a value here.'],
  ['older than that of the site', { EDIT: ['Soup', 'Stir'] }, 'changed on the site'],
])('an entry that is %s goes with a reason', async (_, actions, reason) => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  // Each case has a single action, so the first pair of key and texts is the whole case.
  const [[kind, texts]] = Object.entries(actions) as ['ADD' | 'EDIT', string[]][];
  const entryId = kind === 'ADD' ? -42 : id;
  await AddonModDataOffline.saveEntry(
    RECIPES,
    entryId,
    AddonModDataEntryAction[kind],
    COURSE,
    0,
    await write(RECIPES, ...texts),
    1000,
  );
  // The approval is later than the entry it belongs to, but it must go with it: approving an entry
  // whose content was refused would confirm something the user did not see.
  await AddonModDataOffline.saveEntry(RECIPES, entryId, APPROVE, COURSE, 0, [], 2000);
  const { warnings } = await AddonModDataSync.syncDatabase(RECIPES);
  expect(warnings).toEqual([expect.stringContaining(reason)]);
  expect([await actionsOf(RECIPES), sent(demoSite, 'approve_entry')]).toEqual([[], []]);
  // The refused text is kept for its author with blanks left out: the first case gives `Stir`, the
  // second `Soup` and `Stir` with an empty line between them.
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ text: texts.filter((text) => !!text).join('\n\n') }]);
});

// A stored value may be a JSON string or a bare number, and both have to end up as readable text,
// so 12 becomes `12`.
test.each(['It pushes', 12])('%j in a field that is removed by now is kept for its author', async (typed) => {
  const { demoSite } = await useSite();
  const values = await write(WORDS, 'Arch', '-');
  values[1].value = JSON.stringify(typed);
  await AddonModDataOffline.saveEntry(WORDS, -42, ADD, COURSE, 0, values);
  const { fields } = databasesOf(demoSite);
  // The field disappears from the site after the entry was written, while the device still has a
  // value for it.
  fields.splice(
    fields.findIndex(({ id }) => id === values[1].fieldid),
    1,
  );
  const { warnings } = await AddonModDataSync.syncDatabase(WORDS);
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: String(typed) }]);
  // The entry is sent all the same with what still fits. The value without a field is set aside
  // together with the warning that the user gets.
  expect(sent(demoSite, 'add_entry')).toHaveLength(1);
});

test('an approval that waits is sent with the entry that is saved', async () => {
  const { demoSite } = await useSite('teacher');
  const { fields } = await read(RECIPES);
  // This is the site's own object, so its `approved` shows at the end whether the decision has
  // arrived.
  const waiting = databasesOf(demoSite).entries.find(({ dataid, approved }) => dataid === RECIPES && !approved)!;
  playConnection('none');
  await AddonModData.approveEntry(RECIPES, waiting.id, true, COURSE);
  // Here the decision is stored before there is any content for -42. Adding the entry below has to
  // find it and send it under the new id.
  await AddonModData.approveEntry(RECIPES, -42, false, COURSE);
  playConnection('wifi');
  await AddonModData.editEntry(RECIPES, waiting.id, COURSE, await write(RECIPES, 'Soup', 'Stir'), fields);
  await AddonModData.addEntry(RECIPES, -42, COURSE, await write(RECIPES, 'Soup', 'Stir'), 0, fields);
  expect([waiting.approved, databasesOf(demoSite).entries.at(-1)!.approved, await actionsOf(RECIPES)]).toEqual([
    true,
    false,
    [],
  ]);
});

test('who deletes an entry may have to add another one', async () => {
  await useSite();
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  // Resolving the dialog stands for a user who confirms; a rejection would stand for one who
  // cancels.
  vi.spyOn(domUtils, 'showDeleteConfirm').mockResolvedValue(undefined);
  vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
  vi.spyOn(domUtils, 'showToast').mockResolvedValue(undefined as never);
  const BOOKS = 10202;
  const { newentryid } = await AddonModData.addEntry(
    BOOKS,
    -42,
    COURSE,
    await write(BOOKS, 'Tales'),
    0,
    (await read(BOOKS)).fields,
  );
  // The access information is cached, so the count can go up after the deletion only if that
  // cached answer is not used again.
  const countLeft = async () => (await AddonModData.getDatabaseAccessInformation(BOOKS)).entrieslefttoadd;
  const before = await countLeft();
  await AddonModDataHelper.showDeleteEntryModal(BOOKS, newentryid!, COURSE);
  expect(await countLeft()).toBe(before + 1);
});

test('a deletion is all that is sent of an entry; what does not arrive stays', async () => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  // An edit and a deletion wait for the same entry. Sending the edit first would be wasted, and
  // could fail on its own.
  await AddonModDataOffline.saveEntry(RECIPES, id, EDIT, COURSE, 0, await write(RECIPES, 'Soup', 'Stir'));
  await AddonModDataOffline.saveEntry(RECIPES, id, DELETE, COURSE);
  demoSite.failNext('sitemaintenance', { functionName: 'mod_data_delete_entry' });
  // The site is out of reach for the deletion, so the sync rejects and both rows stay. Dropping
  // the edit at this point would lose work if the user then restored the entry.
  await expect(AddonModDataSync.syncDatabase(RECIPES)).rejects.toThrow();
  expect(await actionsOf(RECIPES)).toHaveLength(2);
  await AddonModDataSync.syncDatabase(RECIPES);
  expect([await actionsOf(RECIPES), sent(demoSite, 'update_entry')]).toEqual([[], []]);
});

test('who restores an entry hears that the site has deleted it, though the answer got lost, and no longer sees it then', async () => {
  const { demoSite } = await useSite('teacher');
  const { database } = await read(RECIPES);
  const [entry] = await AddonModData.fetchAllEntries(RECIPES);
  const menu = TestBed.runInInjectionContext(() => new AddonModDataActionComponent());
  Object.assign(menu, { entry, database });
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
  const showError = vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue(null);
  // Gives the number of error messages so far and what still waits, so 0 and an empty list mean a
  // restoration that succeeded.
  const restore = async () => {
    await menu.undoDelete();
    return [showError.mock.calls.length, await actionsOf(RECIPES)];
  };
  await AddonModDataOffline.saveEntry(RECIPES, entry.id, DELETE, COURSE);
  expect(await restore()).toEqual([0, []]);

  await AddonModDataOffline.saveEntry(RECIPES, entry.id, DELETE, COURSE);
  // The site carries out this call, but the connection breaks before its answer arrives and stays
  // broken until `offline` is reset. The device then cannot know whether the deletion took place.
  demoSite.breaksAfter = 'mod_data_delete_entry';
  await expect(AddonModDataSync.syncDatabase(RECIPES)).rejects.toThrow();
  demoSite.offline = false;
  // The entry is already gone from the site, so the restoration ends in an error message and the
  // deletion stays in the store, for the next sync to settle.
  expect(await restore()).toEqual([1, [[entry.id, DELETE]]]);
  await AddonModDataSync.syncDatabase(RECIPES);
  // Without the site the list comes from the cache, which must have lost the deleted entry too.
  demoSite.offline = true;
  expect((await AddonModData.fetchAllEntries(RECIPES)).some(({ id }) => id === entry.id)).toBe(false);
});

test('a change is sent although the device’s clock was set back before it', async () => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  // The site counts in seconds, `Date.now` in milliseconds. The version is set to this very moment
  // so that any earlier time on the device looks older.
  databasesOf(demoSite).entries.find((entry) => entry.id === id)!.timemodified = Math.floor(Date.now() / 1000);
  // The device has to read the new version before the change is made: the change is then based on
  // it, whatever the clock says.
  await AddonModData.getEntry(RECIPES, id);
  // The argument still reads the real time, since the spy passes calls on until it gets a value.
  // The clock then stands two hours back, which is 7,200,000 ms.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 7_200_000);
  await AddonModDataOffline.saveEntry(RECIPES, id, EDIT, COURSE, 0, await write(RECIPES, 'Soup', 'Stir'));
  clock.mockRestore();
  // Going by the times alone, the edit would be two hours too old and would be turned down with a
  // warning.
  expect(await AddonModDataSync.syncDatabase(RECIPES)).toEqual({ updated: true, warnings: [] });
  expect(sent(demoSite, 'update_entry')).toHaveLength(1);
});

test('what has arrived is not sent again, though nobody has heard of it', async () => {
  const { demoSite } = await useSite();
  const sync = async () => {
    // A lost answer leaves the site offline, so each attempt has to bring it back first.
    demoSite.offline = false;
    return AddonModDataSync.syncDatabase(WORDS);
  };
  const { fields } = await read(WORDS);
  const countOf = (text: string) =>
    databasesOf(demoSite).entries.filter(({ contents }) => contents.get(fields[0].id)?.content === text).length;
  demoSite.breaksAfter = 'mod_data_add_entry';
  // For the device this looks like an entry that was not sent, although the site already holds it.
  expect(await AddonModData.addEntry(WORDS, -42, COURSE, await write(WORDS, 'Once'), 0, fields)).toMatchObject({
    sent: false,
  });
  // a second entry with the same content
  await AddonModDataOffline.saveEntry(WORDS, -43, ADD, COURSE, 0, await write(WORDS, 'Once'));
  // The sync has to recognise the first entry as arrived, yet send the second one with the same
  // content. So the count is 2: sending both again would make 3, and taking both for the one on
  // the site would leave 1.
  expect([await sync(), countOf('Once')]).toEqual([{ updated: true, warnings: [] }, 2]);

  const entry = databasesOf(demoSite).entries.at(-1)!;
  for (const [action, name, items] of [
    [EDIT, 'update', await write(WORDS, 'Twice')],
    [DELETE, 'delete', []],
  ] as const) {
    // An update gives the entry a new time, so each round sets it far back. The change, made five
    // seconds ago, then counts as the newer one.
    entry.timemodified = 1000;
    await AddonModDataOffline.saveEntry(WORDS, entry.id, action, COURSE, 0, [...items], Date.now() - 5000);
    demoSite.breaksAfter = `mod_data_${name}_entry`;
    await expect(AddonModDataSync.syncDatabase(WORDS)).rejects.toThrow();
    // The first attempt was carried out without an answer. The second finds that the site is
    // already in the wanted state, clears the store and sends nothing, so the call is counted
    // once.
    expect([await sync(), await actionsOf(WORDS), sent(demoSite, `${name}_entry`).length]).toEqual([
      { updated: true, warnings: [] },
      [],
      1,
    ]);
  }
  // Of the two equal entries one was changed to `Twice` and then deleted, which leaves one `Once`.
  expect([countOf('Once'), countOf('Twice')]).toEqual([1, 0]);
});

test('an entry that got lost is not taken for an equal one that the site has just got', async () => {
  const { demoSite } = await useSite();
  const { fields } = await read(WORDS);
  const add = async (id: number) => AddonModData.addEntry(WORDS, id, COURSE, await write(WORDS, 'Crane'), 0, fields);
  const before = databasesOf(demoSite).entries.length;
  await add(-42);
  demoSite.offline = true;
  // This entry did not reach the site, but an equal one did just before. Taking that for this one
  // would lose the second, so the total must rise by two.
  await add(-43);
  demoSite.offline = false;
  await AddonModDataSync.syncDatabase(WORDS);
  expect(databasesOf(demoSite).entries).toHaveLength(before + 2);
});

test('an entry whose answer was lost is listed once, as it was written last', async () => {
  const { demoSite } = await useSite();
  const { database, fields } = await read(WORDS);
  demoSite.breaksAfter = 'mod_data_add_entry';
  await AddonModData.addEntry(WORDS, -42, COURSE, await write(WORDS, 'Crane'), 0, fields);
  // The site has `Crane` under its own id, while the device now has `Heron` under -42.
  await AddonModDataOffline.saveEntry(WORDS, -42, ADD, COURSE, 0, await write(WORDS, 'Heron'));
  demoSite.offline = false;
  // The list joins entries of the site with those that wait. The site's copy has to be recognised
  // as -42 and left out, or the same entry would appear twice with different words.
  const { entries, offlineEntries } = await AddonModDataHelper.fetchEntries(database, fields);
  const words = [...offlineEntries, ...entries].map(({ contents }) => contents[fields[0].id]?.content);
  expect(words.filter((word) => word === 'Crane' || word === 'Heron')).toEqual(['Heron']);
});

test('a changed entry is sent with its approval, though nobody knows whether another one has arrived', async () => {
  const { demoSite } = await useSite('teacher');
  const { fields } = await read(RECIPES);
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  // The edit and the disapproval belong to an entry of the site, while the unanswered addition
  // below is another one. Clearing up the doubt about that one must not hold back these two.
  await AddonModDataOffline.saveEntry(RECIPES, id, EDIT, COURSE, 0, await write(RECIPES, 'Soup', 'Stir'));
  await AddonModDataOffline.saveEntry(RECIPES, id, DISAPPROVE, COURSE);
  demoSite.breaksAfter = 'mod_data_add_entry';
  await AddonModData.addEntry(RECIPES, -42, COURSE, await write(RECIPES, 'Stew', 'Stir'), 0, fields);
  demoSite.offline = false;
  await AddonModDataSync.syncDatabase(RECIPES);
  expect(await actionsOf(RECIPES)).toEqual([]);
});

test('the site learns of the last word, and changes an entry that it has', async () => {
  const { demoSite } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  const entryOf = (entryId: number) => databasesOf(demoSite).entries.find((entry) => entry.id === entryId)!;
  demoSite.breaksAfter = 'mod_data_approve_entry';
  expect(await AddonModData.approveEntry(RECIPES, id, false, COURSE)).toEqual({ sent: false });
  demoSite.offline = false;
  // Unlike two decisions made without a connection, this pair must not cancel out: the site may
  // have taken the disapproval already, and here it has, so the approval is really sent.
  expect(await AddonModData.approveEntry(RECIPES, id, true, COURSE)).toEqual({ sent: true });
  expect([entryOf(id).approved, await actionsOf(RECIPES)]).toEqual([true, []]);
  demoSite.offline = true;
  // This attempt fails as well, but the device still thinks it is connected and cannot tell how
  // far the call got. The two decisions that follow have to keep that doubt, and the last one, a
  // disapproval, has to be sent.
  await AddonModData.approveEntry(RECIPES, id, false, COURSE);
  playConnection('none');
  for (const approve of [true, false]) await AddonModData.approveEntry(RECIPES, id, approve, COURSE);
  demoSite.offline = false;
  playConnection('wifi');
  await AddonModDataSync.syncDatabase(RECIPES);
  expect(entryOf(id).approved).toBe(false);

  const { fields } = await read(WORDS);
  const count = () => databasesOf(demoSite).entries.length;
  // Leaves the entry both on the site and, under -42, on the device, with the site back in reach.
  const addWithoutAnswer = async () => {
    demoSite.breaksAfter = 'mod_data_add_entry';
    await AddonModData.addEntry(WORDS, -42, COURSE, await write(WORDS, 'Once'), 0, fields);
    demoSite.offline = false;
  };
  const before = count();
  await addWithoutAnswer();
  const meanwhile = count();
  // The site has a copy that the device knows only as -42. Deleting just the local row would leave
  // that copy behind, so the count has to return from `before + 1` to `before`.
  await AddonModData.deleteEntry(WORDS, -42, COURSE);
  await AddonModDataSync.syncDatabase(WORDS);
  expect([meanwhile, count(), await actionsOf(WORDS)]).toEqual([before + 1, before, []]);

  await addWithoutAnswer();
  const form = { cmId: (await read(WORDS)).database.coursemodule, entryId: -42 };
  const page = await openForm(form);
  // With the site in reach the form finds the copy there and edits it under its real id, instead
  // of adding it a second time.
  expect([page.entryId, page.isEditing, page['offline']]).toEqual([
    databasesOf(demoSite).entries.at(-1)!.id,
    true,
    false,
  ]);

  await addWithoutAnswer();
  demoSite.offline = true;
  // the site would take it for another entry
  expect((await openForm(form))['offline']).toBe(true);
});

test('a change without a connection begins with the latest version', async () => {
  const { demoSite, site } = await useSite('teacher');
  const { database, fields } = await read(RECIPES);
  const [{ id: entryId }] = await AddonModData.fetchAllEntries(RECIPES);
  // Opens the form while the site is out of reach, so its content can come only from the cache,
  // and brings the site back afterwards.
  const readOffline = async () => {
    demoSite.offline = true;
    const { entry } = await openForm({ cmId: database.coursemodule, entryId });
    demoSite.offline = false;
    return entry!.contents[fields[0].id]!.content;
  };

  const { entry } = await openForm({ cmId: database.coursemodule, entryId });
  // Every field gets the same value under the name of its control, but only the first two count as
  // shown in the form.
  const values = Object.fromEntries(fields.map((field) => [controlName(field), 'Soup']));
  const form = {
    database,
    id: entryId,
    courseId: COURSE,
    groupId: 0,
    isEditing: true,
    values,
    fields,
    siteId: site.getId(),
  };
  await saveEntry({ ...form, contents: entry!.contents, shownFields: fields.slice(0, 2) }, false);
  // Saving must have renewed the cached entry; otherwise the user would go on from the content
  // before `Soup` and overwrite it.
  expect(await readOffline()).toBe('Soup');

  const items = await write(RECIPES, 'Stew', 'Stir.');
  // The time lies five seconds ahead so that this edit counts as newer than the version saved a
  // moment ago.
  await AddonModDataOffline.saveEntry(RECIPES, entryId, EDIT, COURSE, 0, items, Date.now() + 5000);
  await AddonModDataSync.syncDatabase(RECIPES);
  expect(await readOffline()).toBe('Stew');
});

test('a new entry is there at once, also when the line breaks right after that', async () => {
  const { demoSite, site } = await useSite('teacher');
  const { database, fields } = await read(RECIPES);
  // Reading the list first puts it in the cache, and the later check shows that this cached list
  // has been brought up to date.
  const known = await AddonModData.fetchAllEntries(RECIPES);
  const values = Object.fromEntries(fields.map((field) => [controlName(field), 'Soup']));
  const form = { database, courseId: COURSE, groupId: 0, isEditing: false, contents: {}, values, fields };
  const shownFields = fields.slice(0, 2);
  const save = async (id: number) =>
    (await saveEntry({ ...form, id, shownFields, siteId: site.getId() }, false)).newentryid!;
  const newId = await save(-1);
  // The disapproval waits under -2 before that entry is saved, so the entry must not be cached as
  // approved.
  await AddonModDataOffline.saveEntry(RECIPES, -2, DISAPPROVE, COURSE);
  const disapprovedId = await save(-2);
  demoSite.offline = true;
  const entries = await AddonModData.fetchAllEntries(RECIPES);
  expect(entries.map(({ id }) => id)).toEqual([...known.map(({ id }) => id), newId, disapprovedId]);
  // Looks at both places an entry can be read from: the answer for a single entry and the end of
  // the list. The first entry is approved in both, the second is not.
  const added = [(await AddonModData.getEntry(RECIPES, newId)).entry, ...entries.slice(-2)];
  expect(added.map(({ contents, approved }) => [contents[fields[0].id]!.content, approved])).toEqual([
    ['Soup', true],
    ['Soup', true],
    ['Soup', false],
  ]);
});

test('a link to the form leads to the group for which the user may add entries', async () => {
  const { demoSite } = await useSite(CLASS[10]); // this student is in the second group
  Object.assign(demoSite.module(9204).module, { groupmode: 2 });
  const page = await openForm({ cmId: 9204 });
  // The page is given no group, so it has to settle on 92 by itself, the one group it offers this
  // user.
  expect([page.selectedGroup, page.groupInfo?.groups.map(({ id }) => id), !!page.entry]).toEqual([92, [92], true]);
});

test('an entry that is being sent while the user deletes it is not called deleted', async () => {
  const { demoSite } = await useSite();
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(domUtils, 'showDeleteConfirm').mockResolvedValue(undefined);
  vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
  const errors = vi.spyOn(domUtils, 'showErrorModalDefault').mockResolvedValue(null);
  const toasts = vi.spyOn(domUtils, 'showToast').mockResolvedValue(undefined as never);
  await AddonModDataOffline.saveEntry(WORDS, -42, ADD, COURSE, 0, await write(WORDS, 'Once'));
  // The sync is started first and is under way when the deletion begins, so this order matters.
  // The entry arrives on the site, the deletion ends in an error, and no message claims that it
  // succeeded.
  await Promise.all([
    AddonModDataSync.syncDatabase(WORDS),
    AddonModDataHelper.showDeleteEntryModal(WORDS, -42, COURSE),
  ]);
  expect([sent(demoSite, 'add_entry').length, errors.mock.calls.length, toasts.mock.calls.length]).toEqual([1, 1, 0]);
});

test('files that wait on the device are sent with their entry', async () => {
  const { demoSite } = await useSite();
  const { database, fields } = await read(TRIPS);
  const route = fields.find(({ type }) => type === 'file')!;
  const file = await CoreFile.writeFile('tmp/map.txt', 'Left');
  // The files are put in the place kept for this entry and field. The entry itself stores just the
  // description that comes back, so both have to be there when it is sent.
  const stored = await AddonModDataHelper.storeFiles(TRIPS, -42, route.id, [file]);
  const items = [
    ...(await write(TRIPS, 'A trip')),
    { fieldid: route.id, subfield: 'file', value: JSON.stringify(stored) },
  ];
  await AddonModDataOffline.saveEntry(TRIPS, -42, ADD, COURSE, 0, items);
  const { entry } = await AddonModDataHelper.fetchEntry(database, fields, -42);
  // An entry that waits can be shown like one from the site, with the file's name as the content
  // of its field.
  expect([entry.hasOffline, entry.contents[route.id]?.content]).toEqual([true, 'map.txt']);

  await AddonModDataSync.syncDatabase(TRIPS);
  const [newest] = (await AddonModData.getEntries(TRIPS)).entries;
  expect([
    newest.contents[route.id]?.files?.length,
    databasesOf(demoSite).entries.at(-1)?.contents.get(route.id)?.content,
  ]).toEqual([1, 'map.txt']);
});

test('a file that stays is sent again as the site has it, and never what has answered in its place', async () => {
  const { demoSite } = await useSite('teacher');
  const { fields } = await read(TRIPS);
  const route = fields.find(({ type }) => type === 'file')!;
  const entries = await AddonModData.fetchAllEntries(TRIPS);
  const { id, contents } = entries.find((entry) => entry.contents[route.id]?.content === 'route.txt')!;
  // The file has not been changed, but an edit sends the whole field, so the file that the site
  // has is stored as part of the change.
  const stored = await AddonModDataHelper.storeFiles(TRIPS, id, route.id, contents[route.id]!.files!);
  const items = [
    ...(await write(TRIPS, 'Changed')),
    { fieldid: route.id, subfield: 'file', value: JSON.stringify(stored) },
  ];
  await AddonModDataOffline.saveEntry(TRIPS, id, EDIT, COURSE, 0, items);
  const answer = demoSite.fetch.bind(demoSite);
  // Plays a network that answers with its login page. The response has status 200, so success
  // alone does not prove that the file came.
  demoSite.fetch = async (request) =>
    request.url.includes('route.txt') ? new Response('Log in to this network') : answer(request);
  await expect(AddonModDataSync.syncDatabase(TRIPS)).rejects.toThrow('could not be transferred');
  demoSite.fetch = answer;
  await AddonModDataSync.syncDatabase(TRIPS);
  const { entry } = await AddonModData.getEntry(TRIPS, id);
  // The size tells the two apart: the site's file has 33 bytes, the login text has 22.
  expect([entry.contents[fields[0].id]?.content, entry.contents[route.id]?.files]).toMatchObject([
    'Changed',
    [{ filename: 'route.txt', filesize: 33 }],
  ]);
});

// The upload succeeds in both cases and the entry after it does not: once because the site fails,
// once because the device loses its connection as soon as the upload is answered.
test.each([
  ['breaks', (demoSite: DemoSite) => demoSite.failNext('sitemaintenance', { functionName: 'mod_data_add_entry' })],
  [
    'is gone',
    (demoSite: DemoSite) => {
      const answer = demoSite.fetch.bind(demoSite);
      demoSite.fetch = async (request) => {
        const response = await answer(request);
        if (request.url.includes('upload')) playConnection('none');
        return response;
      };
    },
  ],
])('an entry keeps its files when the line %s between them and itself', async (_, breakLine) => {
  const { demoSite, site } = await useSite();
  const { database, fields } = await read(TRIPS);
  const route = fields.find(({ type }) => type === 'file')!;
  // The files of a field are held apart from the form's other values, so `values` below has no key
  // for this one.
  setFormFiles(route, [await CoreFile.writeFile('tmp/map.txt', 'Left')]);
  const form = {
    database,
    id: -42,
    courseId: COURSE,
    groupId: 0,
    isEditing: false,
    contents: {},
    values: { [`f_${fields[0].id}`]: 'A trip' },
    fields,
    shownFields: [fields[0], route],
    siteId: site.getId(),
  };
  const { fetch } = demoSite;
  breakLine(demoSite);
  // The failure turns into an entry kept on the device under the same id, not into an error.
  expect(await saveEntry(form, false)).toMatchObject({ newentryid: -42, sent: false, isKept: true });
  demoSite.fetch = fetch;
  playConnection('wifi');
  const {
    entry: { contents },
  } = await AddonModDataHelper.fetchEntry(database, fields, -42);
  // The file has to be among the entry's stored files: the uploaded copy cannot be counted on for
  // a later attempt.
  expect(contents[route.id]).toMatchObject({ content: 'map.txt', files: [{ name: 'map.txt' }] });

  // Saving the same form again sends entry and file together, and clears the store.
  await saveEntry(form, false);
  expect([await actionsOf(TRIPS), databasesOf(demoSite).entries.at(-1)?.contents.get(route.id)?.content]).toEqual([
    [],
    'map.txt',
  ]);
});

test('a form goes on without the site once that was out of reach, also if a field has to be filled in first', async () => {
  const { demoSite, site } = await useSite();
  const { database, fields } = await read(RECIPES);
  const form = {
    database,
    id: -42,
    courseId: COURSE,
    groupId: 0,
    isEditing: false,
    contents: {},
    values: { [`f_${fields[0].id}`]: 'Soup' },
    fields,
    shownFields: fields,
    siteId: site.getId(),
  };
  demoSite.failNext('sitemaintenance', { functionName: 'mod_data_add_entry' });
  // After the failure the device checks the fields itself and finds one that is missing. `isKept`
  // is set although the user still has to fill something in, so the next attempt can go on from
  // the device.
  expect(await saveEntry(form, false)).toMatchObject({ fieldnotifications: [{}], isKept: true });
});

// The first case changes the title, the text and the file. In the second the readable text stays
// `Down` and only a link is added around it, so a comparison of bare text would miss the change.
test.each([
  ['fields', 'A long trip', '<p>Up</p>', 'way.txt'],
  ['a link', 'A trip', '<p><a href="a">Down</a></p>', 'map.txt'],
])(
  'an entry of which %s changed on the device after its answer got lost is changed on the site',
  async (_, ...latest) => {
    const { demoSite, site } = await useSite();
    const { database, fields } = await read(TRIPS);
    const route = fields.find(({ type }) => type === 'file')!;
    const [title, report] = fields;
    const save = async (offline: boolean, name: string, text: string, file: string) => {
      setFormFiles(route, [await CoreFile.writeFile(`tmp/${file}`, 'Left')]);
      await saveEntry(
        {
          database,
          id: -42,
          courseId: COURSE,
          groupId: 0,
          isEditing: false,
          contents: {},
          values: { [`f_${title.id}`]: name, [`f_${report.id}`]: text },
          fields,
          shownFields: [title, report, route],
          siteId: site.getId(),
        },
        offline,
      );
    };
    const before = databasesOf(demoSite).entries.length;
    demoSite.breaksAfter = 'mod_data_add_entry';
    await save(false, 'A trip', '<p>Down</p>', 'map.txt');
    // The same id is saved again on the device, while the site holds the first version without the
    // device knowing.
    await save(true, ...latest);
    demoSite.offline = false;
    expect(await AddonModDataSync.syncDatabase(TRIPS)).toEqual({ updated: true, warnings: [] });
    const { entries } = databasesOf(demoSite);
    // One more entry than before, with the latest content: the sync has to change the copy on the
    // site rather than add another or take the old one as settled.
    expect([
      entries.length,
      ...[title, report, route].map(({ id }) => entries.at(-1)?.contents.get(id)?.content),
    ]).toEqual([before + 1, ...latest]);
  },
);

test('what waits is listed first, on the first page of its group, and never in a search', async () => {
  await useSite();
  const { database, fields } = await read(WORDS);
  const list = (options: object) => AddonModDataHelper.fetchEntries(database, fields, options);
  // These ids are negated times in milliseconds, so the newer entry has the smaller number, and
  // `-id` gives the time back.
  const [older, newer] = [-1_700_000_000_000, -1_700_000_005_000];
  for (const id of [older, newer])
    await AddonModDataOffline.saveEntry(WORDS, id, ADD, COURSE, 4, await write(WORDS, 'New'), -id);
  const idsOf = async (options: object) => (await list(options)).offlineEntries.map(({ id }) => id);
  // The entries were written for group 4. They appear for that group and when no group is given,
  // but not for group 5, on a later page or in a search.
  expect([
    await idsOf({ groupId: 4 }),
    await idsOf({}),
    await idsOf({ groupId: 5 }),
    await idsOf({ page: 1 }),
    await idsOf({ search: 'New' }),
  ]).toEqual([[newer, older], [newer, older], [], [], []]);
  expect((await list({})).offlineEntries[0]).toMatchObject({
    timecreated: 1_700_000_005,
    approved: true,
    contents: { [fields[0].id]: { content: 'New' } },
  });

  // Entries on the site are counted from 0, and those that wait lie before them at negative
  // offsets.
  const at = async (offset: number) => {
    const { entry, hasPrevious, hasNext } = (await findEntryAt(database, fields, offset, {})) ?? {};
    return [entry?.id, hasPrevious, hasNext];
  };
  const { entries } = await AddonModData.getEntries(WORDS, { page: 3 });
  // Offset -1 is the older of the two and -2 the newer, with nothing before it. Offset 79 is the
  // last entry: three pages of 25 make 75, so it has index 4 on page 3.
  expect([await at(-1), await at(-2), await at(-3), await at(79)]).toEqual([
    [older, true, true],
    [newer, false, true],
    [undefined, undefined, undefined],
    [entries[4].id, true, false],
  ]);
});

test('searches in fields, with lists and names', async () => {
  await useSite();
  const { fields } = await read(TRIPS);
  const ways = fields.find(({ name }) => name === 'Ways')!;
  const count = async (items: Record<string, unknown>) =>
    (
      await AddonModData.searchEntries(TRIPS, {
        advSearch: Object.entries(items).map(([name, value]) => ({ name, value })),
      })
    ).totalcount;
  const name = `f_${ways.id}`;
  // A list of options matches entries that have at least one of them, and `_allreq` asks for all
  // of them, which lowers the count from 2 to 1. A part of a name is enough, and no conditions
  // match everything.
  expect([
    await count({ [name]: ['By train', 'On foot'] }),
    await count({ [name]: ['By train', 'On foot'], [`${name}_allreq`]: true }),
    await count({ firstname: 'bil' }),
    await count({}),
  ]).toEqual([2, 1, 1, 2]);
});

test('a download has everything of all groups', async () => {
  const { demoSite } = await useSite('teacher');
  const module = { id: 9204, course: COURSE, instance: 10204, name: 'Finds', modname: 'data' } as never;
  await AddonModDataPrefetchHandler.prefetch(module, COURSE);
  // From here on each read has to be answered from the download, so anything it left out would
  // make the test fail.
  playConnection('none');
  const { database, fields } = await read(10204);
  const { entries } = await AddonModDataHelper.fetchEntries(database, fields, { groupId: 91 });
  expect(entries.length).toBeGreaterThan(0);
  await AddonModDataHelper.fetchEntry(database, fields, entries[0].id);
  await AddonModData.getDatabaseAccessInformation(10204);
  // The reads above cannot reach the site, so these calls were all made by the download: one for
  // each entry in the database, whatever its group.
  expect(sent(demoSite, 'get_entry').length).toBe(
    databasesOf(demoSite).entries.filter(({ dataid }) => dataid === 10204).length,
  );
});

test('a second download has the comments that it was made for', async () => {
  const { demoSite: site } = await useSite('teacher');
  const [{ id }] = await AddonModData.fetchAllEntries(RECIPES);
  const item = ['module', 9201, 'mod_data', id, 'database_entry'] as const;
  // The first round caches one comment. The second download has to replace that cached answer, or
  // just one comment would be found without a connection.
  for (const text of ['First', 'Second']) {
    addComment(
      { contextlevel: 'module', instanceid: 9201, component: 'mod_data', itemid: id, area: 'database_entry' },
      text,
      'aino',
      { site },
    );
    await AddonModDataPrefetchHandler.prefetch(
      { id: 9201, course: COURSE, instance: RECIPES, name: 'Recipes', modname: 'data' } as never,
      COURSE,
    );
  }
  playConnection('none');
  expect((await CoreComments.getComments(...item)).comments).toHaveLength(2);
});

test.each([
  [9200, true],
  [9205, false],
  [9206, false],
])('whether %i can be downloaded: %s', async (id, isOpen) => {
  await useSite();
  expect(await AddonModDataPrefetchHandler.isDownloadable({ id } as never, COURSE)).toBe(isOpen);
});

test('a teacher’s template is text, whatever it looks like', async () => {
  await useSite();
  const { database, fields } = await read(10208);
  // The name contains a character that HTML escapes, so filling in the template has to cope with
  // the difference between the plain and the escaped name.
  expect(fields[0].name).toBe('Q & A');
  const {
    entries: [entry],
  } = await AddonModData.getEntries(10208);
  const mode = AddonModDataRenderMode.LIST;
  const template = AddonModDataHelper.getTemplate(database, AddonModDataTemplateName.LIST, fields);
  const access = await AddonModData.getDatabaseAccessInformation(10208);
  const actions = AddonModDataHelper.getActions(database, access, entry, mode);
  const html = AddonModDataHelper.displayShowFields(template, fields, entry, mode, actions, { offset: 3 });
  // The braces must come out as plain text: if Angular evaluated them, the teacher's words would
  // turn into a 2.
  expect(html).toContain('{{ 1 + 1 }} is no sum here');
  // No placeholder may be left over, neither one for a field in brackets nor one for an action
  // between hash signs.
  expect(html).not.toMatch(/\[\[|##/);
  // The settings of each element are JSON inside an attribute, so their quotes have to be escaped.
  // There are four elements for fields.
  expect(html.match(/&quot;element&quot;:&quot;field&quot;/g)).toHaveLength(4);
  expect(html).toContain(`view.php?d=10208&amp;rid=${entry.id}"`);
  // The offset passed with the options has to reach the elements, so that opening an entry can
  // keep its place in the list.
  expect(html).toContain('&quot;offset&quot;:3');
});
