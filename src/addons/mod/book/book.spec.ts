/*
 * Tests books from the numbering of chapters up to links and tag feeds. The first group passes
 * handmade content lists to the parsing functions, while the later tests work with the course and
 * the book that the two constants name on a demo site, which is set up again before each test.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { modulesOf, useCourses } from '@/core/features/course/testing';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { AddonModBookSlidesItemsManagerSource } from './classes/slides-source';
import { AddonModBookComponentsModule, AddonModBookIndexComponent } from './components/components.module';
import { AddonModBookIndexLinkHandler } from './services/handlers/index-link';
import { AddonModBookTagAreaHandler } from './services/handlers/tag-area';
import { AddonModBook } from './services/book';

const PRACTICE = 90;
const BOOK = 9378;
let demoSite: DemoSite;
beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [AddonModBookComponentsModule] });
  ({ demoSite } = await useCourses('aino'));
});

/**
 * Builds one entry of a table of contents. `hidden` is loosely typed because the cases pass both
 * numbers and strings. Passing undefined selects the default 0, so chapter 3 in the first case
 * below is a visible one.
 */
const chapter = (id: number, hidden: unknown = 0, subitems: object[] = []) => ({
  title: `${id}`,
  href: `${id}/index.html`,
  level: 0,
  hidden,
  subitems,
});
/**
 * The table of contents travels as JSON inside the first entry of the list, so this has to come
 * before any files. Without arguments it holds an empty array.
 */
const toc = (...items: object[]) => [
  { type: 'content', content: JSON.stringify(items) } as CoreCourseModuleContentFile,
];
const file = (
  filepath: string,
  filename: string,
  fileurl = `https://s/pluginfile.php/1/mod_book/chapter${filepath}${filename}`,
) => ({ type: 'file', filepath, filename, fileurl }) as CoreCourseModuleContentFile;

describe('the contents of a book', () => {
  // In the first case chapter 2 is hidden and uses up no number, so chapter 3 becomes "2.".
  // Subchapters count by position instead: the hidden second one is "2.x." and the next is still
  // "2.3.". A hidden parent passes its "x." on to its subchapters. The last two cases, with no
  // text and with broken JSON, give an empty list.
  it.each([
    [
      toc(chapter(1), chapter(2, '1'), chapter(3, undefined, [chapter(4), chapter(5, 1), chapter(6, '0')])),
      ['1.', 'x.', '2.', '2.1.', '2.x.', '2.3.'],
    ],
    [toc(chapter(1, 1, [chapter(2), chapter(3)]), chapter(4)), ['x.', 'x.1.', 'x.2.', '1.']],
    [[file('/', 'a.txt')], []],
    [[{ ...file('/', 'a.txt'), content: '{' }], []],
  ])('number chapters: %#', (contents, numbers) => {
    expect(AddonModBook.getTocList(contents).map(({ indexNumber }) => indexNumber)).toEqual(numbers);
  });

  it('hold the files of each chapter', () => {
    const index = file('/12/', 'index.html');
    const coffee = file('/12/', 'café.png', 'https://s/pluginfile.php/1/mod_book/chapter/12/caf%C3%A9.png');
    const clip = file('/12/media/', 'clip.mp4');
    // The table of contents is no file and `none.txt` lies in no chapter folder, so neither shows
    // up. The encoded name in the address of the picture ends up decoded as a key, and the clip
    // keeps its subfolder.
    expect(AddonModBook.getContentsMap([...toc(), file('/', 'none.txt'), index, coffee, clip])).toEqual({
      12: {
        indexUrl: index.fileurl,
        tags: undefined,
        paths: { 'café.png': coffee.fileurl, 'media/clip.mp4': clip.fileurl },
      },
    });
  });
});

it('opens where it was put down, with its pictures', async () => {
  const [{ instance = 0 }] = (await modulesOf(PRACTICE, 'book')).filter(({ id }) => id === BOOK);
  const open = async (chapterId?: number) => {
    // The three loads depend on each other in this order: the contents need the module, and the
    // slides need the contents.
    const source = new AddonModBookSlidesItemsManagerSource(PRACTICE, BOOK, true, chapterId);
    await source.loadBookData();
    await source.loadContents();
    await source.load();
    return source;
  };
  // No chapter was asked for and none is stored yet, so there is no initial item to find.
  expect((await open()).getInitialItemIndex()).toBe(-1);
  await AddonModBook.storeLastChapterViewed(instance, 14, PRACTICE);
  const source = await open();
  // The stored chapter 14 is the fourth slide, hence 3. Asking for chapter 11 wins over the stored
  // one and gives the first slide, 0.
  expect([source.getInitialItemIndex(), (await open(11)).getInitialItemIndex()]).toEqual([3, 0]);
  expect(source.getItems()![0].content).toMatch(/src="https:\/\/demo\.example\/.*11\/caf%C3%A9\.svg/);
});

it('shows chapters that were added meanwhile to whoever pulls the page down', async () => {
  const { module: book } = demoSite.module(BOOK);
  const fixture = TestBed.createComponent(AddonModBookIndexComponent);
  const component = fixture.componentInstance;
  Object.assign(component, {
    module: (await modulesOf(PRACTICE, 'book')).find(({ id }) => id === BOOK)!,
    courseId: PRACTICE,
  });
  fixture.autoDetectChanges();
  // Waits for the first load to bring more than one chapter, so that the single chapter expected
  // at the end can only stem from the refresh.
  await vi.waitFor(() => expect(component.chapters.length).toBeGreaterThan(1));

  // Changes the book on the demo site behind the back of the component, which still holds the old
  // list.
  book.files = { ...book.files, structure: JSON.stringify([chapter(11)]) };
  await component.doRefresh();
  expect(component.chapters.map(({ id }) => id)).toEqual([11]);
});

it('is found by links and tags', async () => {
  const open = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'navigateToModuleByInstance').mockResolvedValue();
  const url = '/mod/book/view.php?b=5&chapterid=12';
  // The parameters arrive as strings, but the navigation is expected to get the numbers 5 and 12.
  const [{ action }] = await AddonModBookIndexLinkHandler.getActions([], url, { b: '5', chapterid: '12' });
  await action!('site');
  expect(open).toHaveBeenCalledWith(
    5,
    'book',
    expect.objectContaining({
      modNavOptions: { nextNavigation: { path: 'contents', options: { params: { chapterId: 12 } } } },
    }),
  );

  const { instance } = demoSite.module(BOOK).module;
  // The first link names only the book instance and should come back with the course module id
  // added. The second already has an `id` and should stay as it is.
  const items = [`?b=${instance}&chapterid=11`, '?b=1&id=2'].map(
    (query) =>
      `<li class="media"><div class="media-body"><div class="media-heading"><a href="/mod/book/view.php${query}">A</a></div></div></li>`,
  );
  expect(
    (await AddonModBookTagAreaHandler.parseContent(`<ul class="tag_feed">${items.join('')}</ul>`)).map(
      (item) => item.url,
    ),
  ).toEqual([`/mod/book/view.php?b=${instance}&chapterid=11&id=${BOOK}`, '/mod/book/view.php?b=1&id=2']);
});
