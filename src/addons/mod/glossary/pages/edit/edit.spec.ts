/*
 * Runs the edit page as a plain object, without its template, against a simulated site. `openForm`
 * fakes navigation and dialogs, waits until the page has loaded, and returns it with the errors it
 * showed and a counter of its steps back. The tests change `page.data`, call `save` and then look
 * at the offline store, the files on the device and the site. A save that worked shows as a step
 * back without a further error; after a failed one the same page can be saved again.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { addEntry, entryArea, glossariesOf } from '../../../../../../demo-site/data/glossary-entries';
import { GREETING } from '../../../../../../demo-site/text-filter';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSync } from '@/core/services/sync';
import { AREA_FILES_PLACEHOLDER } from '@/protocol';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_GLOSSARY_COMPONENT } from '../../constants';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from '../../services/database';
import { AddonModGlossary } from '../../services/glossary';
import { AddonModGlossaryHelper } from '../../services/glossary-helper';
import { AddonModGlossaryOffline } from '../../services/glossary-offline';
import { AddonModGlossarySync } from '../../services/glossary-sync';
import { AddonModGlossaryEditPage } from './edit';

/** A glossary that takes each concept once. */
const COURSE = 90;
const CM = 9322;
const GLOSSARY = 10_322;

const useSite = () =>
  useLoggedInSite('aino', { schemas: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA] });
/**
 * A missing folder rejects and is turned into an empty list, so "no folder" and "no files" look
 * the same here.
 */
const filesOf = async (concept: string, time: number) =>
  (await AddonModGlossaryHelper.getStoredFiles(GLOSSARY, concept, time).catch(() => [])).map(({ name }) => name);

/**
 * Without a slug the form is for a new entry, `new-5000` opens the one that waits with that time,
 * and a plain id opens an entry of the site.
 */
async function openForm(
  entrySlug?: string,
  cmId = CM,
): Promise<{ page: AddonModGlossaryEditPage; errors: unknown[]; back: () => number }> {
  const params: Record<string, unknown> = { courseId: COURSE, cmId, entrySlug };
  const navigator = TestBed.inject(CoreNavigatorService);
  const errors: unknown[] = [];
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  // Serves both getters from one object, so a missing slug comes back as undefined, which the page
  // takes for a new entry.
  const getParam = (name: string) => params[name] as never;
  (['getRouteParam', 'getRequiredRouteNumberParam'] as const).forEach((method) =>
    vi.spyOn(navigator, method).mockImplementation(getParam),
  );
  // Resolves without going anywhere, so the page stays usable after a save and the calls can be
  // counted.
  const back = vi.spyOn(navigator, 'backFrom').mockResolvedValue();
  vi.spyOn(domUtils, 'showModalLoading').mockResolvedValue({ dismiss: () => Promise.resolve() } as never);
  // Catches what the page reports for failed loading and saving. The message about empty fields
  // goes through `showErrorModal` and doesn't appear in `errors`.
  vi.spyOn(domUtils, 'showErrorModalDefault').mockImplementation((error) => {
    errors.push(error);
    return Promise.resolve(null);
  });

  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: ActivatedRoute, useValue: {} }],
  });
  // The page calls `inject` while its fields are set up, which throws outside an injection
  // context. The injector above adds an empty route and leaves the rest to the test bed.
  const page = runInInjectionContext(injector, () => new AddonModGlossaryEditPage());
  // Nothing renders the page, so its lifecycle hooks don't run by themselves; a test that needs
  // `ngOnDestroy` calls it, too.
  await page.ngOnInit();
  return { page, errors, back: () => back.mock.calls.length };
}

/**
 * The folder is derived from glossary, concept and time, so these must be the same in both steps,
 * and `offline: 1` must agree with the one file written.
 */
async function storeEntryWithFile(concept: string, time: number): Promise<void> {
  await CoreFile.writeFile(`${await AddonModGlossaryOffline.getEntryFolder(GLOSSARY, concept, time)}/a.txt`, 'A');
  await AddonModGlossaryOffline.addOfflineEntry(
    GLOSSARY,
    concept,
    '<p>D</p>',
    COURSE,
    time,
    { aliases: 'X', categories: '' },
    { online: [], offline: 1 },
  );
}

test('an entry that waits keeps its files, whatever becomes of its concept', async () => {
  await useSite();
  await storeEntryWithFile('Weir', 5000);
  const { page, errors, back } = await openForm('new-5000');
  expect([page.data.concept, page.data.aliases, page.data.attachments.length]).toEqual(['Weir', 'X', 1]);

  page.data.concept = 'Abutment'; // the site has it
  await page.save();
  // The refused save must leave the file under the old concept, as the stored entry still has that
  // name.
  expect([errors.length, back(), await filesOf('Weir', 5000)]).toEqual([1, 0, ['a.txt']]);

  page.data.concept = 'Weir/Dam';
  await page.save();
  // The one error is the earlier one. The rename has moved the file to the folder of the new
  // concept, although that concept contains a slash.
  expect([errors.length, back(), await filesOf('Weir', 5000), await filesOf('Weir/Dam', 5000)]).toEqual([
    1,
    1,
    [],
    ['a.txt'],
  ]);

  const { page: again } = await openForm('new-5000');
  // the folder for the files has the same name
  again.data.concept = 'Weir:Dam';
  // Source and target of the move are the same folder here. Clearing the target first, or the
  // source afterwards, would lose the file.
  await again.save();
  expect(await filesOf('Weir:Dam', 5000)).toEqual(['a.txt']);

  const { page: last } = await openForm('new-5000');
  // With the last file taken away, both the record (`offline: 0`) and the folder must show it.
  last.data.attachments = [];
  await last.save();
  expect([
    (await AddonModGlossaryOffline.getOfflineEntry(GLOSSARY, 5000)).attachments,
    await filesOf('Weir:Dam', 5000),
  ]).toEqual([{ online: [], offline: 0 }, []]);
});

test('nothing sends an entry while somebody is changing it', async () => {
  await useSite();
  await storeEntryWithFile('Weir', 5000);
  const { page } = await openForm('new-5000');
  const isBlocked = () =>
    CoreSync.isBlocked(ADDON_MOD_GLOSSARY_COMPONENT, AddonModGlossarySync.getGlossarySyncId(GLOSSARY));
  expect(isBlocked()).toBe(true);
  // Destroying the page destroys its handler, which lifts the block. Otherwise the glossary could
  // not be synced after the form is gone.
  page.ngOnDestroy();
  expect(isBlocked()).toBe(false);

  // Now that nothing blocks it, the sync sends the entry, and `new-5000` leads to nothing. Opening
  // the form must then report one error and go back once.
  await AddonModGlossarySync.syncGlossaryEntries(GLOSSARY);
  const { errors, back } = await openForm('new-5000');
  // the page adds a message of its own
  expect([errors, back()]).toEqual([[expect.objectContaining({ message: '' })], 1]);
});

test('a changed entry of the site keeps its pictures, and loses the files that were taken away', async () => {
  const { demoSite } = await useSite();
  // The picture is written with the placeholder. The form shows it with the address of the site,
  // and saving has to turn that back, so the stored definition ends up exactly as it was here.
  const entry = addEntry(demoSite, {
    glossary: GLOSSARY,
    concept: 'Quay',
    definition: `<img src="${AREA_FILES_PLACEHOLDER}/q.svg">`,
    username: 'aino',
  });
  // Pictures in the text and attached files lie in separate areas; emptying the second must leave
  // the first alone.
  demoSite.files.add(`${entryArea(entry, 'entry')}q.svg`, '<svg/>');
  demoSite.files.add(`${entryArea(entry, 'attachment')}q.txt`, 'Q');

  const { page, errors } = await openForm(String(entry.id));
  expect([page.showAliases, page.data.definition]).toEqual([false, expect.stringContaining(`${demoSite.url}/`)]);
  page.data.attachments = [];
  await page.save();
  const [saved] = glossariesOf(demoSite).entries.filter(({ id }) => id === entry.id);
  expect([errors, saved.definition, demoSite.files.list(entryArea(entry, 'attachment'))]).toEqual([
    [],
    entry.definition,
    [],
  ]);
  // `attachmentsid` is sent although no file is left, as this is how the site learns that 'q.txt'
  // was taken away. Aliases are not among the options, in keeping with `showAliases` being false.
  const { params } = demoSite.received.find(({ name }) => name === 'mod_glossary_update_entry')!;
  expect(params['options']).toEqual([
    { name: 'usedynalink', value: '0' },
    { name: 'attachmentsid', value: '1' },
  ]);
});

test('a file that was sent without an answer can be taken away again', async () => {
  const { demoSite } = await useSite();
  const entry = addEntry(demoSite, { glossary: GLOSSARY, concept: 'Quay', definition: 'D', username: 'aino' });
  const filesOnSite = () => demoSite.files.list(entryArea(entry, 'attachment')).length;
  const { page, errors } = await openForm(String(entry.id));
  page.data.attachments = [await CoreFile.writeFile('tmp/new.txt', 'N')];
  demoSite.breaksAfter = 'mod_glossary_update_entry';
  await page.save();
  // The site has carried out the change, so the file is there, while the form reports an error and
  // stays open.
  expect([errors.length, filesOnSite()]).toEqual([1, 1]);
  demoSite.offline = false;
  // The list is now as empty as when the form was opened. A save that compared it with the
  // original would find nothing to send and leave the file on the site.
  page.data.attachments = [];
  await page.save();
  expect([errors.length, filesOnSite()]).toEqual([1, 0]);
});

test('a form shows what the site has now, as it was written, and goes without a question when nothing was changed', async () => {
  const { demoSite } = await useSite();
  // Resolving stands for a user who agrees to leave.
  const question = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const entry = addEntry(demoSite, {
    glossary: GLOSSARY,
    concept: 'Quay',
    definition: '<p>A<br />B</p>',
    username: 'aino',
  });
  // Puts the old version on the device, so that a form which used the remembered entry would show
  // 'Quay' and fail the check below.
  await AddonModGlossary.getEntry(entry.id);
  // a teacher has changed the entry meanwhile
  entry.concept = 'Quayside';
  entry.definition += GREETING;

  const { page } = await openForm(String(entry.id));
  // The line break is written differently from the site's version but means the same, so it must
  // not count as a change.
  page.onDefinitionChange(`<p>A<br>B</p>${GREETING}`); // as the editor writes it
  expect([page.data.concept, await page.canLeave(), question.mock.calls.length]).toEqual(['Quayside', true, 0]);
  // Here a letter differs, so the same comparison has to lead to the question.
  page.onDefinitionChange('<p>A<br>C</p>');
  await page.canLeave();
  expect(question).toHaveBeenCalledTimes(1);
});

test('a new entry waits with its files when the site is out of reach', async () => {
  const { demoSite } = await useSite();
  await CoreFile.writeFile('tmp/new.txt', 'N');
  const { page, errors } = await openForm();
  const attachments = [await CoreFile.getFile('tmp/new.txt')];
  Object.assign(page.data, { concept: 'Rope', definition: 'D', attachments });
  // The line is cut after the form has loaded, so it is the save that meets the failure.
  demoSite.offline = true;
  await page.save();
  const [stored] = await AddonModGlossaryOffline.getGlossaryOfflineEntries(GLOSSARY);
  // The time is chosen while saving, so the folder is looked up with the one in the stored record.
  // The file must have come there from `tmp`, with no error shown.
  expect([errors, stored.attachments, await filesOf('Rope', stored.timecreated)]).toEqual([
    [],
    { online: [], offline: 1 },
    ['new.txt'],
  ]);
});

test('a new entry with files whose answer got lost is not sent twice', async () => {
  const { demoSite } = await useSite();
  await CoreFile.writeFile('tmp/new.txt', 'N');
  const { page, errors, back } = await openForm();
  Object.assign(page.data, {
    concept: 'Rope',
    definition: '<p>D</p>',
    attachments: [await CoreFile.getFile('tmp/new.txt')],
  });
  const answer = demoSite.fetch.bind(demoSite);
  const count = () => glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Rope').length;
  demoSite.fetch = async (request) => {
    const response = await answer(request);
    // The site has handled the request by now. From the moment it has 'Rope', further answers are
    // lost as well, so the app can't find out whether the entry arrived.
    if (count()) throw new TypeError('The line is gone');
    return response;
  };
  await page.save();
  // With files the entry is not put aside quietly: the form stays open with an error, while the
  // site already has the entry.
  expect([errors.length, back(), count()]).toEqual([1, 0, 1]);
  demoSite.fetch = answer;
  await page.save();
  // The second save recognises the entry on the site: one more step back, no further error and
  // still one 'Rope'.
  expect([errors.length, back(), count()]).toEqual([1, 1, 1]);
});

test('a new entry whose answer got lost counts as sent when the site can be asked again', async () => {
  const { demoSite } = await useSite();
  const { page, errors, back } = await openForm();
  Object.assign(page.data, { concept: 'Rope', definition: '<p>D</p>' });
  const answer = demoSite.fetch.bind(demoSite);
  const count = () => glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Rope').length;
  demoSite.fetch = async (request) => {
    const response = await answer(request);
    if (!count()) return response;
    // Restored before the throw, so just one answer is lost. The app can then ask the site at
    // once, find the entry and finish without an error and without leaving anything on the device.
    demoSite.fetch = answer;
    throw new TypeError('The line is gone');
  };
  await page.save();
  expect([errors, back(), count(), await AddonModGlossaryOffline.getGlossaryOfflineEntries(GLOSSARY)]).toEqual([
    [],
    1,
    1,
    [],
  ]);
});

test('who writes the same again while a sync looks for the first entry has both', async () => {
  const { demoSite } = await useSite();
  const write = async () => {
    const { page } = await openForm(undefined, 9323); // this glossary takes a concept twice
    Object.assign(page.data, { concept: 'Crane', definition: '<p>A bird</p>' });
    return page;
  };
  // Both forms are opened while the site can be reached and before either is saved.
  const [first, second] = [await write(), await write()];
  const sync = () => AddonModGlossarySync.syncGlossaryEntries(10_323);
  demoSite.offline = true;
  await first.save();
  demoSite.offline = false;
  // Bound before the spy is set, so the wrapper reaches the real method and not itself.
  const answer = demoSite.fetch.bind(demoSite);
  vi.spyOn(demoSite, 'fetch').mockImplementation(async (request) => {
    const response = await answer(request);
    // At this point the site has the second entry, but its form hasn't had the answer. The sync
    // finds an equal entry there and must not take it for the waiting first one, which would then
    // be dropped.
    if (request.url.endsWith('mod_glossary_add_entry')) await sync();
    return response;
  });
  await second.save();
  // The last sync must run without the wrapper, or its own add request would start another sync
  // inside it.
  vi.mocked(demoSite.fetch).mockImplementation(answer);
  await sync();
  expect(glossariesOf(demoSite).entries.filter(({ concept }) => concept === 'Crane')).toHaveLength(2);
});
