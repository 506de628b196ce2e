/*
 * Follows received files from the inbox to an account, using the app's file and database services
 * and replacing mainly dialogs, navigation and the list of account ids. The first tests cover the
 * provider alone, the group covers the helper's search with the possible answers of the user, and
 * the last test covers what starts a search.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile, CoreFileProvider, type FileEntry } from '@/core/services/file';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { playDevice } from '@/device/profile';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreSharedFiles, CoreSharedFilesProvider } from './services/sharedfiles';
import { CoreSharedFilesHelper, CoreSharedFilesHelperProvider } from './services/sharedfiles-helper';

const receive = (name: string, text = 'new'): Promise<FileEntry> => CoreFile.writeFile(`Inbox/${name}`, text);
/**
 * Sorted, so that the expectations don't depend on the order in which the folder is read.
 */
const inbox = async (): Promise<string[]> =>
  (await CoreFile.getDirectoryContents('Inbox')).map(({ name }) => name).sort();
/**
 * Without an id, this lists the files of the current account.
 */
const stored = async (): Promise<string[]> =>
  (await CoreSharedFiles.getSiteSharedFiles()).map(({ name }) => name).sort();

test('hands out one received file at a time, and removes what was offered before', async () => {
  await useLoggedInSite();
  expect(await CoreSharedFiles.checkIOSNewFiles()).toBeUndefined();
  // The search skips folders, so this one is neither offered nor deleted.
  await CoreFile.createDir('Inbox/folder');
  await Promise.all(['a.txt', 'b.txt', 'c.txt'].map((name) => receive(name)));
  const a = await CoreSharedFiles.checkIOSNewFiles();
  expect(a?.name).toBe('a.txt');
  expect((await CoreSharedFiles.checkIOSNewFiles())?.name).toBe('b.txt');
  // The second search found a.txt marked and deleted it without waiting for the result, hence the
  // polling. b.txt is marked but stays until a later search.
  await expect.poll(inbox).toEqual(['b.txt', 'c.txt', 'folder']);
  // Leaves a.txt as the only file that can be new, whatever the order of the folder.
  await CoreFile.removeFile('Inbox/c.txt');
  // this is another file with the same name
  await receive('a.txt');
  // Marks depend on the name alone. The new a.txt is offered only because deleting the old one
  // also removed its mark.
  expect((await CoreSharedFiles.checkIOSNewFiles())?.name).toBe('a.txt');
});

test('lists what may be of an accepted type', async () => {
  await useLoggedInSite();
  // The folder doesn't exist yet, which must give an empty list and not an error.
  expect(await CoreSharedFiles.getSiteSharedFiles()).toEqual([]);
  const folder = CoreSharedFiles.getSiteSharedFilesDirPath();
  await Promise.all(
    ['a.png', 'a.pdf', 'notes', 'photos/b.png'].map((name) => CoreFile.writeFile(`${folder}/${name}`, '')),
  );
  // Only a.pdf is left out: notes has no extension and so no known type, and photos is a folder.
  expect(
    (await CoreSharedFiles.getSiteSharedFiles(undefined, '', ['image/png'])).map(({ name }) => name).sort(),
  ).toEqual(['a.png', 'notes', 'photos']);
  expect((await CoreSharedFiles.getSiteSharedFiles(undefined, 'photos')).map(({ name }) => name)).toEqual(['b.png']);
});

describe('a file from another app', () => {
  let showAlert: ReturnType<typeof vi.spyOn>, showError: ReturnType<typeof vi.spyOn>;
  beforeEach(async () => {
    await useLoggedInSite();
    // The spies are set on the injected instances, not on the singletons that the code under test
    // calls.
    const dom = TestBed.inject(CoreDomUtilsProvider);
    showAlert = vi.spyOn(dom, 'showAlertTranslated').mockResolvedValue({} as HTMLIonAlertElement);
    showError = vi.spyOn(dom, 'showErrorModal').mockResolvedValue(null);
  });

  // With a single account, the search stores the file at once and opens no page.
  it('goes to the only account', async () => {
    const shared = vi.fn();
    CoreEvents.on(CoreEvents.FILE_SHARED, shared);
    await receive('plan.txt');
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect([await stored(), await inbox(), showAlert.mock.calls.length]).toEqual([['plan.txt'], [], 1]);
    // Open lists load their files again on this event, so it must carry the account's id.
    expect(shared).toHaveBeenCalledWith({ siteId: CoreSites.getCurrentSiteId(), name: 'plan.txt' });
  });

  it('goes to the account that the user chooses', async () => {
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    // More than one id makes the search ask instead of storing the file. As navigation is replaced
    // too, the page never opens and can't hold back the later searches.
    vi.spyOn(TestBed.inject(CoreSitesProvider), 'getSitesIds').mockResolvedValue(['a', 'b']);
    const { toURL } = await receive('plan.txt');
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect(navigate).toHaveBeenCalledWith('/sharedfiles/choosesite', { params: { filePath: toURL(), isInbox: true } });
    expect(await inbox()).toEqual(['plan.txt']);

    // the app was closed before the user had chosen an account
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    // The search removes its mark before asking, so an unanswered file is offered a second time.
    expect([navigate.mock.calls.length, await inbox()]).toEqual([2, ['plan.txt']]);
    // Declining sets the mark again. The next search therefore deletes the file and doesn't
    // navigate, which leaves the count at 2.
    await CoreSharedFilesHelper.declineSharedFile(await CoreFile.getFile('Inbox/plan.txt'), true);
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect(navigate).toHaveBeenCalledTimes(2);
    await expect.poll(inbox).toEqual([]);
  });

  it.each(['chosen', 'declined'])('is not asked about again when it was %s during the search', async (answer) => {
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    const entry = await receive('plan.txt');
    // The search asks for the ids after it has cleared the old answer and mark, so an answer given
    // here is one that arrives in the middle of it. A chosen file is gone from the inbox by the
    // next check; a declined one is still there, but marked.
    vi.spyOn(TestBed.inject(CoreSitesProvider), 'getSitesIds').mockImplementation(async () => {
      // the page with the question had opened by itself
      if (answer === 'chosen') await CoreSharedFilesHelper.storeSharedFileInSite(entry, undefined, true);
      else await CoreSharedFilesHelper.declineSharedFile(entry, true);
      return ['a', 'b'];
    });
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect(navigate).not.toHaveBeenCalled();
  });

  it('is not asked about again when it was chosen during the last look at it', async () => {
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    vi.spyOn(TestBed.inject(CoreSitesProvider), 'getSitesIds').mockResolvedValue(['a', 'b']);
    const entry = await receive('plan.txt');
    let looks = 0;
    // Calls 0 and 1 come from checkIOSNewFiles and markAsTreated. Call 2 is the last check in
    // isUnanswered, made after the file was found to exist. Storing the file at that point and
    // still reporting no mark leaves the set of answered addresses as the only thing that can stop
    // the question.
    vi.spyOn(TestBed.inject(CoreSharedFilesProvider), 'isFileTreated').mockImplementation(async () => {
      // before that, the search looks whether the file is new, and marks it
      if (looks++ === 2) await CoreSharedFilesHelper.storeSharedFileInSite(entry, undefined, true);
      throw new Error('Not treated');
    });
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect(navigate).not.toHaveBeenCalled();
  });

  // Each row has the role with which the alert closes, the names then stored, and the content of
  // plan.txt. Renaming keeps the old file and adds plan(1).txt; replacing overwrites it; any other
  // role cancels.
  it.each([
    ['rename', ['plan(1).txt', 'plan.txt'], 'old'],
    ['replace', ['plan.txt'], 'new'],
    ['backdrop', ['plan.txt'], 'old'],
  ])('whose name is taken: %s', async (role, names, content) => {
    await CoreFile.writeFile(`${CoreSharedFiles.getSiteSharedFilesDirPath()}/plan.txt`, 'old');
    await receive('plan.txt');
    let answer = (): void => undefined;
    // Stays pending until answer is called, which holds the search at the question.
    const question = new Promise<{ role: string }>((resolve) => {
      answer = () => resolve({ role });
    });
    const ask = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
      .mockResolvedValue({ onDidDismiss: () => question } as unknown as HTMLIonAlertElement);
    // Cancelling rejects the search, after the file was declined. The test looks only at the
    // result.
    const search = CoreSharedFilesHelper.searchIOSNewSharedFiles().catch(() => undefined);
    await vi.waitUntil(() => ask.mock.calls.length);

    // the user was in another app for a moment, which starts another search
    const another = CoreSharedFilesHelper.searchIOSNewSharedFiles().catch(() => undefined);
    // The second search must leave the file alone while the question is open.
    expect(await inbox()).toEqual(['plan.txt']);
    answer();
    await Promise.all([search, another]);
    expect(await stored()).toEqual(names);
    expect(await CoreFile.readFile(`${CoreSharedFiles.getSiteSharedFilesDirPath()}/plan.txt`)).toBe(content);
    // Cancelling skips the success message. In the other cases it appears once, so the second
    // search stored nothing.
    expect(showAlert).toHaveBeenCalledTimes(role === 'backdrop' ? 0 : 1);
  });

  it("that can't be moved is offered again", async () => {
    await receive('plan.txt');
    // Fails only once, so the second search below can really move the file.
    vi.spyOn(TestBed.inject(CoreFileProvider), 'moveExternalFile').mockRejectedValueOnce(new Error('Full'));
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    // The failure is shown to the user and the search still resolves. The file stays in the inbox
    // without a mark.
    expect([await stored(), await inbox(), showError.mock.calls.length, showAlert.mock.calls.length]).toEqual([
      [],
      ['plan.txt'],
      1,
      0,
    ]);
    await CoreSharedFilesHelper.searchIOSNewSharedFiles();
    expect(await stored()).toEqual(['plan.txt']);
  });
});

test('looks for files on iOS only', async () => {
  await useLoggedInSite();
  const search = vi.spyOn(TestBed.inject(CoreSharedFilesHelperProvider), 'searchIOSNewSharedFiles').mockResolvedValue();
  CoreSharedFilesHelper.initialize();
  // On other platforms, initialize returns before it searches or subscribes to anything.
  expect(search).not.toHaveBeenCalled();
  playDevice('ios');
  CoreSharedFilesHelper.initialize();
  CoreEvents.trigger(CoreEvents.APP_LAUNCHED_URL, { url: 'file:///Inbox/a.txt' });
  CoreEvents.trigger(CoreEvents.APP_LAUNCHED_URL, { url: 'https://a.example' });
  // The first call is the search at the start, without an address. A file address starts another
  // one at once, regardless of the minimum interval, which applies only when the app resumes. The
  // https address is ignored.
  expect(search.mock.calls).toEqual([[undefined], ['file:///Inbox/a.txt']]);
});
