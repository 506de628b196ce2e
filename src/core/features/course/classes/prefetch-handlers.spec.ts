/*
 * Tests the download handlers of activities and resources, and the renewed download after a sync,
 * against a demo site. Two small handlers, for a quiz and a folder, stand for the two base
 * classes. Before each test the site is set up again, and the status events are collected in a
 * shared list, so that a test can compare the whole course of a download. The handlers themselves
 * are created once and shared by all tests, so a download has to end within its test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { addPrefetchHandlers, BRIDGES, modulesOf, useCourses } from '../testing';
import type { CoreCourseModuleData } from '../types';
import { CoreCourseActivityPrefetchHandlerBase } from './activity-prefetch-handler';
import { CoreCourseActivitySyncBaseProvider } from './activity-sync';
import { CoreCourseResourcePrefetchHandlerBase } from './resource-prefetch-handler';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADED, OUTDATED } = CoreConstants;

class QuizHandler extends CoreCourseActivityPrefetchHandlerBase {
  override name = 'AddonModQuiz';
  override modName = 'quiz';
  override component = 'mod_quiz';
}

class FolderHandler extends CoreCourseResourcePrefetchHandlerBase {
  override name = 'AddonModFolder';
  override modName = 'folder';
  override component = 'mod_folder';
}

let demoSite: DemoSite, site: CoreSite, quiz: CoreCourseModuleData, folder: CoreCourseModuleData, statuses: string[];
const quizzes = new QuizHandler();
const folders = new FolderHandler();

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
  // Takes the first quiz and the first folder of the course.
  [[quiz], [folder]] = await Promise.all(['quiz', 'folder'].map((type) => modulesOf(BRIDGES, type)));
  statuses = [];
  // Each change of status is recorded in order, including repeated ones.
  CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ status }) => void statuses.push(status));
});

test('runs the download of an activity once, and keeps what it answers', async () => {
  // Stays open until the test resolves it, so the second call comes while the first download is
  // still running.
  const answer = new CorePromisedValue<unknown>();
  const read = vi.fn(() => answer);
  const downloads = [1, 2].map(() => quizzes.prefetchPackage(quiz, BRIDGES, read));
  expect(quizzes.isDownloading(quiz.id)).toBe(true);
  answer.resolve('version 3');
  await Promise.all(downloads);
  // Two calls led to one read, which got only the site id, and to one pair of status events.
  expect([read.mock.calls, statuses, quizzes.isDownloading(quiz.id)]).toEqual([
    [[site.getId()]],
    [DOWNLOADING, DOWNLOADED],
    false,
  ]);
  expect(await CoreFilepool.getPackageExtra(site.getId(), 'mod_quiz', quiz.id)).toBe('version 3');
});

// The first value is the status stored before the attempt, the second the one expected after it.
// With nothing stored, the package ends as not downloaded; an outdated one stays outdated, as its
// old copy is still known.
test.each([
  [undefined, NOT_DOWNLOADED],
  [OUTDATED, OUTDATED],
])('goes back from a failed download to %s', async (before, after) => {
  if (before) await CoreFilepool.storePackageStatus(site.getId(), before, 'mod_quiz', quiz.id);
  await expect(
    quizzes.prefetchPackage(quiz, BRIDGES, () => Promise.reject(new Error('No quiz today'))),
  ).rejects.toThrow('No quiz today');
  expect(await CoreFilepool.getPackageStatus(site.getId(), 'mod_quiz', quiz.id)).toBe(after);
});

test('starts no download without a connection', async () => {
  playConnection('none');
  // Functions rather than promises, so that each rejection arises only when the loop is ready to
  // expect it.
  const starts = [
    () => quizzes.prefetchPackage(quiz, BRIDGES, async () => ''),
    () => folders.download(folder, BRIDGES),
    () => folders.prefetch(folder, BRIDGES),
  ];
  for (const start of starts) await expect(start()).rejects.toBeInstanceOf(CoreNetworkError);
  // The connection is checked before any status changes, so not even DOWNLOADING is announced.
  expect(statuses).toEqual([]);
});

test('downloads the files of a resource, those of its description apart from a folder of its own', async () => {
  demoSite.files.add('/232/mod_folder/intro/0/hint.svg', '<svg/>');
  folder.description = `<img src="${site.getURL()}/webservice/pluginfile.php/232/mod_folder/intro/0/hint.svg">`;
  // One picture from the description and three files from the contents of the folder.
  expect((await folders.getFiles(folder, BRIDGES)).length).toBe(4);
  // the size of the picture is unknown
  expect(await folders.getDownloadSize(folder, BRIDGES)).toMatchObject({ total: false });

  const directory = `${CoreFile.getSiteFolder(site.getId())}/filepool/folder`;
  await folders.download(folder, BRIDGES, directory);
  // The files of the description are fetched beside the package, not as a second one, so there is
  // still only one pair of events.
  expect(statuses).toEqual([DOWNLOADING, DOWNLOADED]);
  expect(await CoreFile.readFile(`${directory}/beams/beam.svg`)).toContain('<svg');
  // Both ways of downloading register their files under the same component and module id, so all
  // four are found together.
  expect((await CoreFilepool.getFilesByComponent(site.getId(), 'mod_folder', folder.id)).length).toBe(4);
  expect(await folders.getDownloadedSize(folder)).toBeGreaterThan(500);
  await folders.removeFiles(folder);
  expect(await folders.getDownloadedSize(folder)).toBe(0);
});

test('knows the files in a description', () => {
  const html = `<img src="${site.getURL()}/pluginfile.php/1/a.png">`;
  const module = { ...quiz, description: html };
  const instances = [undefined, {}, { intro: html }, { introfiles: [], intro: html }];
  // No record, a record without fields and one with only an intro each give the one picture from
  // the HTML. The last has a list of files, and although it is empty it wins over the intro: 0.
  expect(instances.map((instance) => quizzes.getIntroFilesFromInstance(module, instance).length)).toEqual([1, 1, 1, 0]);
  expect(quizzes.getIntroFilesFromInstance({ ...quiz, description: undefined })).toEqual([]);
});

class QuizSync extends CoreCourseActivitySyncBaseProvider {
  protected override componentTranslatableString = 'quiz';
  override prefetchInstanceAfterUpdate = super.prefetchInstanceAfterUpdate.bind(this);
  constructor() {
    super('AddonModQuizSync');
  }
}

// The last value tells whether a new download is expected. A change of the configuration alone
// leads to one; as soon as a name such as "attachmentfiles" is among the changes, or when there
// are none, it doesn't.
test.each([
  ['what the user has sent', ['configuration'], true],
  ['files as well', ['configuration', 'attachmentfiles'], false],
  ['nothing', [], false],
])('downloads an activity again after a sync when the site has changed %s', async (_, names, expected) => {
  const sync = new QuizSync();
  // Replaced, so that the test sees only the decision to download and no files are fetched.
  const download = vi.spyOn(quizzes, 'download').mockResolvedValue(undefined);
  const asked = vi.spyOn(site, 'read');
  await addPrefetchHandlers(site, quizzes);
  // Forgets the requests made while the handlers were added, as the next check counts from zero.
  asked.mockClear();
  expect(sync.componentTranslate).toBe('Quiz');
  // the quiz isn't downloaded, so there is nothing to update
  expect([await sync.prefetchAfterUpdate(quizzes, quiz, BRIDGES), asked.mock.calls.length]).toEqual([false, 0]);

  // Only the status is stored, which is enough for the quiz to count as downloaded.
  await CoreFilepool.storePackageStatus(site.getId(), DOWNLOADED, 'mod_quiz', quiz.id);
  demoSite.module(quiz.id).module.updates = names.map((name) => ({ name, time: 5 }));
  // With "other" as the last argument the answer is false in all three rows, even where the
  // configuration has changed.
  expect(await sync.prefetchAfterUpdate(quizzes, quiz, BRIDGES, undefined, 'other')).toBe(false);
  // The elements are evaluated in order, so the calls are counted after the update has ended.
  expect([await sync.prefetchAfterUpdate(quizzes, quiz, BRIDGES), download.mock.calls.length]).toEqual([
    expected,
    expected ? 1 : 0,
  ]);
  // This one is given the instance id instead of the module. In the first row it adds a second
  // download to the one above.
  await sync.prefetchInstanceAfterUpdate(quizzes, quiz.instance!);
  expect(download.mock.calls.length).toBe(expected ? 2 : 0);
});
