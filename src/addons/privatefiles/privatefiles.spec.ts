/*
 * Tests the private files against the demo site, from listing and permissions to uploads and the
 * page. Most upload tests choose a file with choose(), disturb the connection or the site, and
 * then let syncUploads send what waits. Its result tells whether something new has reached the
 * site, and the demo site's own files show whether it is there once.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFileUploaderHelperProvider } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { endWhileSending } from '@/testing/sudden-end';
import { ADDON_PRIVATEFILES_SCHEMA } from './services/database';
import { AddonPrivateFilesUserHandler } from './services/handlers/user';
import { AddonPrivateFiles, type AddonPrivateFilesInfo } from './services/privatefiles';
import { AddonPrivateFilesHelper } from './services/privatefiles-helper';
import { AddonPrivateFilesSync } from './services/privatefiles-sync';

/**
 * 1024 × 1024 bytes.
 */
const MB = 1048576;
/**
 * The id of the logged-in user, which is also the first part of the path of the private files on
 * the demo site.
 */
const ADA = 3;

test('lists one folder at a time, and asks the site again once told to', async () => {
  const { demoSite } = await useLoggedInSite();
  const names = async (): Promise<string[]> =>
    (await AddonPrivateFiles.getPrivateFiles()).map(({ filename }) => filename);
  // Also stores the answer that is compared further down.
  const before = await names();
  const folder = (await AddonPrivateFiles.getPrivateFiles()).find(({ isdir }) => isdir)!;
  expect([before.includes('keystone.pdf'), folder.filename, folder.imgPath]).toEqual([
    true,
    'Site visit',
    expect.stringContaining('data:image'),
  ]);

  // Together these fields identify the folder. The file name stays empty, as the path already
  // leads there.
  const { contextid, component, filearea, itemid, filepath } = folder;
  const inside = await AddonPrivateFiles.getFiles({
    contextid,
    component: component!,
    filearea: filearea!,
    itemid: itemid!,
    filepath,
    filename: '',
  });
  expect(inside.find(({ filename }) => filename === 'notes.txt')?.fileurl).toContain('notes.txt');

  // Removed on the site itself, so the app cannot know of it.
  demoSite.files.delete(`/${ADA}/user/private/0/keystone.pdf`);
  // The stored answer is still used; only invalidating it makes the app ask again.
  expect(await names()).toEqual(before);
  await AddonPrivateFiles.invalidateDirectory('my');
  expect(await names()).not.toContain('keystone.pdf');
});

// The three values stand for seeing the own files, seeing those of the site, and uploading.
test.each<[string, Parameters<typeof setSite>[1], [boolean, boolean, boolean]]>([
  ['everything', {}, [true, true, true]],
  [
    'what it has not switched off',
    { disabled: 'AddonPrivateFilesSiteFiles,AddonPrivateFilesUpload' },
    [true, false, false],
  ],
  ["nothing of the user's own", { info: { usercanmanageownfiles: false } }, [false, true, false]],
  ['no uploads', { info: { uploadfiles: undefined } }, [true, true, false]],
])('a site allows %s', async (_, changes, expected) => {
  const { site } = await useLoggedInSite();
  setSite(site, changes);
  expect([
    AddonPrivateFiles.canViewPrivateFiles(),
    AddonPrivateFiles.canViewSiteFiles(),
    AddonPrivateFiles.canUploadFiles(),
  ]).toEqual(expected);
});

/**
 * Changes the site object that is logged in, so it has to be called after the login and before the
 * permissions are read.
 */
function setSite(
  site: CoreSite,
  { info = {}, disabled }: { info?: Partial<NonNullable<ReturnType<CoreSite['getInfo']>>>; disabled?: string },
): void {
  // A field given as undefined overwrites the old value, which is how a test takes away
  // uploadfiles.
  Object.assign(site.getInfo()!, info);
  if (disabled) site.setConfig({ tool_mobile_disabledfeatures: disabled });
}

test("stands in the user's own menu only", async () => {
  await useLoggedInSite();
  const { SITE, USER_MENU } = CoreUserHandlerContext;
  // Both checks have to agree: one looks at the place alone, the other at the user as well.
  const applies = async (id: number, context: CoreUserHandlerContext): Promise<boolean> =>
    (await AddonPrivateFilesUserHandler.isEnabledForContext(context)) &&
    AddonPrivateFilesUserHandler.isEnabledForUser({ id, fullname: '' }, context);
  // User 4 is somebody else, for whom the entry must be absent even in the user menu.
  expect([await applies(ADA, USER_MENU), await applies(ADA, SITE), await applies(4, USER_MENU)]).toEqual([
    true,
    false,
    false,
  ]);
});

// With 10 MB allowed and 4 MB used, 6 MB are left, which is less than the 8 MB for one file, so 6
// MB is the limit. With 12 MB used the rest would be negative, and the 8 MB apply. A limit of -1
// stands for no upload at all.
test.each([
  ['what is left of the quota', { userquota: 10 * MB, usermaxuploadfilesize: 8 * MB }, 4 * MB, 6 * MB],
  ['the largest file of the site', { userquota: undefined, usermaxuploadfilesize: 8 * MB }, 4 * MB, 8 * MB],
  ['nothing', { userquota: 10 * MB, usermaxuploadfilesize: 0 }, 4 * MB, -1],
  ['nothing without a quota', { userquota: 0, usermaxuploadfilesize: 8 * MB }, 4 * MB, -1],
  [
    'what the site says when more is stored than allowed',
    { userquota: 10 * MB, usermaxuploadfilesize: 8 * MB },
    12 * MB,
    8 * MB,
  ],
])('uploads are limited by %s', async (_, info, filesizewithoutreferences, limit) => {
  const { demoSite, site } = await useUploads();
  setSite(site, { info });
  const select = await choose('plan.txt');

  // The helper gets the used space from its caller; the other fields are not filled in here.
  await AddonPrivateFilesHelper.uploadPrivateFile({ filesizewithoutreferences } as AddonPrivateFilesInfo);
  // The limit is the first argument with which the file chooser was opened.
  expect(select.mock.lastCall![0]).toBe(limit);
  expect(countOnSite(demoSite, 'plan.txt')).toBe(1);
  // The copy kept for sending must be gone once the file has arrived.
  expect(await CoreFile.getDirectoryContents(`${CoreFile.getSiteFolder(site.getId())}/offlineprivatefiles`)).toEqual(
    [],
  );
});

/**
 * Uploads need the schema of this addon, which the plain login in the other tests leaves out.
 */
const useUploads = () => useLoggedInSite('student', { schemas: [ADDON_PRIVATEFILES_SCHEMA] });

/** The user chooses a file next. */
async function choose(name: string, content = 'A plan') {
  const file = await CoreFile.writeFile(`${CoreFileProvider.TMPFOLDER}/${name}`, content);
  // Holds for one choice only, so each upload needs a call of its own just before it.
  return vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectFile').mockResolvedValueOnce(file);
}

const countOnSite = (demoSite: DemoSite, name: string): number =>
  demoSite.files.list(`/${ADA}/user/private/0/`).filter(({ path }) => path.endsWith(name)).length;

// The number is both the case and the count expected on the site after the end: 0 or 1.
test.each([
  ['before', 0],
  ['after', 1],
])('a file is there once when the app ends %s the site has it', async (_, arrived) => {
  const { demoSite, site } = await useUploads();
  await choose('plan.txt');
  const { startAgain } = await endWhileSending(
    { demoSite, site },
    { name: 'core_user_add_user_private_files', hasArrived: !!arrived },
    () => AddonPrivateFilesHelper.uploadPrivateFile(),
  );
  expect(countOnSite(demoSite, 'plan.txt')).toBe(arrived);

  await startAgain();
  // True in both cases: the app ended before it could note the arrival, so the upload is still
  // open even if the site has the file.
  expect(await AddonPrivateFilesSync.syncUploads(site.getId())).toBe(true);
  expect(countOnSite(demoSite, 'plan.txt')).toBe(1);
  // Nothing is left to send after the first sync.
  expect(await AddonPrivateFilesSync.syncUploads(site.getId())).toBe(false);
});

// A refusal can come while the user looks on or later during a sync. In both cases the file has to
// end up in the refused work.
test.each([
  ['after such an end', true],
  ['while he waits', false],
])('a file that the site refuses %s is kept for the user', async (_, hasEnded) => {
  const { demoSite, site } = await useUploads();
  await choose('plan.txt');
  const name = 'core_user_add_user_private_files';
  // Prepares the failure of the next call only, so it must be set right before the attempt that is
  // to be refused.
  const refuse = () => demoSite.failNext('userquotalimit', { functionName: name, message: 'Your space is used up' });
  const upload = () => AddonPrivateFilesHelper.uploadPrivateFile();
  if (hasEnded) {
    const { startAgain } = await endWhileSending({ demoSite, site }, { name, hasArrived: false }, upload);
    await startAgain();
    // Set after the restart, so that it meets the sync and not the upload that was cut off.
    refuse();
    await AddonPrivateFilesSync.syncUploads(site.getId());
  } else {
    refuse();
    // The user is still there, so the error reaches him directly and says where the file is kept.
    await expect(upload()).rejects.toThrow(/Your space is used up.*kept in your preferences/);
  }
  // The entry holds the reason of the site together with the file itself.
  const [{ warning, files }] = await CoreRefusedWork.getAll();
  expect([warning, files.map((file) => file.name)]).toEqual([
    expect.stringMatching(/plan\.txt.*Your space is used up/),
    ['plan.txt'],
  ]);
});

test.each([
  ['waits when it does not arrive', false],
  ['has arrived when only the answer was lost', true],
])('a file %s', async (_, arrives) => {
  const { demoSite, site } = await useUploads();
  // Sorted, so that the order in which the site lists its files does not matter.
  const names = (): string[] =>
    demoSite.files
      .list(`/${ADA}/user/private/0/`)
      .map(({ path }) => path.split('/').at(-1)!)
      .filter((name) => name.startsWith('plan'))
      .sort();
  // An older file with the same name but other content is there first. It must not be taken for
  // the one sent next.
  await choose('plan.txt', 'The plan of last year');
  await AddonPrivateFilesHelper.uploadPrivateFile();

  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    if (!request.url.includes('core_user_add_user_private_files')) return answer(request);
    // The site stores the file, and then the answer is lost; otherwise the request never gets
    // there.
    if (arrives) await answer(request);
    throw new TypeError('Failed to fetch');
  };
  await choose('plan.txt');
  // Does not reject in either case, although the request fails.
  await AddonPrivateFilesHelper.uploadPrivateFile();
  demoSite.fetch = answer;
  // The older file is there anyway, the new one only if it had arrived.
  expect(names()).toHaveLength(arrives ? 2 : 1);

  // another file with the same name is not the one that waits
  await choose('plan.txt', 'Another plan');
  await AddonPrivateFilesHelper.uploadPrivateFile();
  // Something is sent only if the file was still waiting. One that had arrived must not go out
  // again.
  expect(await AddonPrivateFilesSync.syncUploads(site.getId())).toBe(!arrives);
  // Three uploads give three files, whichever way the second one went. The space sorts before the
  // dot, so the numbered names come first.
  expect(names()).toEqual(['plan (1).txt', 'plan (2).txt', 'plan.txt']);
});

test('a file that a firewall stops waits, also when another one has just arrived', async () => {
  const { demoSite, site } = await useUploads();
  // This one arrives normally, so a recent upload exists that could be mistaken for the one that
  // is stopped.
  await choose('other.txt');
  await AddonPrivateFilesHelper.uploadPrivateFile();

  const answer = demoSite.fetch.bind(demoSite);
  // The answer has a successful status but "null" as its content, so the status alone does not
  // prove an arrival.
  demoSite.fetch = async (request) =>
    request.url.includes('core_user_add_user_private_files') ? new Response('null') : answer(request);
  await choose('plan.txt');
  await AddonPrivateFilesHelper.uploadPrivateFile();
  demoSite.fetch = answer;
  await AddonPrivateFilesSync.syncUploads(site.getId());
  expect(countOnSite(demoSite, 'plan.txt')).toBe(1);
});

// The second value is the connection when the upload begins, the third the one after the first
// failed request.
test.each([
  ['taken', 'none', 'none'],
  ['sent', 'wifi', 'none'],
  ['sent, though the device still counts as online', 'wifi', 'wifi'],
] as const)('a photo waits when the line goes while it is %s', async (_, line, lineAfter) => {
  const { demoSite, site } = await useUploads();
  const answer = demoSite.fetch.bind(demoSite);
  // Every request fails from here on, and the connection changes at that moment.
  demoSite.fetch = async () => {
    playConnection(lineAfter);
    throw new TypeError('Failed to fetch');
  };
  // A question would be answered with cancel, so the photo can only wait if the upload does not
  // depend on a yes.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockRejectedValue(new CoreCanceledError());
  await choose('photo.txt');
  playConnection(line);
  await AddonPrivateFilesHelper.uploadPrivateFile();

  demoSite.fetch = answer;
  playConnection('wifi');
  // The line is back, and the sync finds the photo without the user choosing it again.
  expect(await AddonPrivateFilesSync.syncUploads(site.getId())).toBe(true);
  expect(countOnSite(demoSite, 'photo.txt')).toBe(1);
});

test('who cancels an upload without a line gets rid of the file', async () => {
  const { demoSite, site } = await useUploads();
  playConnection('wifi');
  await choose('photo.txt');
  // The line goes in the same moment as the user cancels. His cancelling has to count more than
  // the missing line, which would otherwise keep the file waiting.
  vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'uploadFile').mockImplementation(async () => {
    playConnection('none');
    throw new CoreCanceledError();
  });
  await expect(AddonPrivateFilesHelper.uploadPrivateFile()).rejects.toThrow(CoreCanceledError);
  playConnection('wifi');
  // Nothing waits, even though the connection is back.
  expect(await AddonPrivateFilesSync.syncUploads(site.getId())).toBe(false);
  expect(countOnSite(demoSite, 'photo.txt')).toBe(0);
});

test('opens a folder on a page of its own, and tells when the site refuses it', async () => {
  const demoSite = await useDemoSite();
  const app = usePages([
    {
      path: 'private',
      // Loads the real routes, so the change from root to folder is tested with them.
      loadChildren: async () => (await import('./privatefiles-lazy.module')).AddonPrivateFilesLazyModule,
    },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  const element = app.nativeElement as HTMLElement;
  // Replaced so that no dialog opens and the calls can be counted.
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  await CoreNavigator.navigate('/private/root');
  // The s flag lets the dot match line breaks. The used space has to come before the folders.
  await vi.waitFor(() => expect(element.textContent).toMatch(/of 100 MB used.*Site visit/s));

  // Without a matching item nothing is clicked, and the wait that follows fails.
  const openFolder = (name: string): void =>
    [...element.querySelectorAll('ion-item')].find(({ textContent }) => textContent.includes(name))?.click();
  openFolder('Site visit');
  await vi.waitFor(() => expect(element.textContent).toContain('notes.txt'));
  // The folder's part of the path is an MD5 hash: 32 hexadecimal digits.
  expect(CoreNavigator.getCurrentPath()).toMatch(/^\/private\/[\da-f]{32}$/);

  // Has to be set before the click, as opening the folder sends the request at once.
  demoSite.failNext('nopermissions', { functionName: 'core_files_get_files', message: 'Closed' });
  openFolder('Measurements');
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  // Besides the dialog, the page itself must say so, since it has no files to show.
  await vi.waitFor(() => expect(element.textContent).toContain('The files could not be loaded.'));
});
