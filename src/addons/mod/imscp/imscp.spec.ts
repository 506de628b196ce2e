/*
 * Tests a content package on two levels: the functions that turn its contents into pages and
 * addresses, and the view page that picks, shows and remembers a page. The prefetch handler is
 * added before each test, because the view page asks the prefetch delegate for the status of the
 * module. Within a test, the page stored by one call of open() is what the next call can start
 * from.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreIframeComponent } from '@/core/components/iframe/iframe';
import { addPrefetchHandlers, useCourses } from '@/core/features/course/testing';
import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { AddonModImscpLazyModule } from './imscp-lazy.module';
import { AddonModImscpViewPage } from './pages/view/view';
import { AddonModImscpPrefetchHandler } from './services/handlers/prefetch';
import { AddonModImscp } from './services/imscp';

const PRACTICE = 90;
/**
 * Id of the course module, not of the package: the last page is stored under module.instance
 * instead.
 */
const PACKAGE = 9380;
let demoSite: DemoSite;
beforeEach(async () => {
  TestBed.configureTestingModule({
    imports: [AddonModImscpLazyModule],
    providers: [{ provide: ActivatedRoute, useValue: {} }],
  });
  const { demoSite: site, site: account } = await useCourses('aino');
  demoSite = site;
  await addPrefetchHandlers(account, AddonModImscpPrefetchHandler);
});

/**
 * The address is the file name without its folder, so both hits further down give 'one.htm'.
 */
const file = (filepath: string, filename: string) =>
  ({ type: 'file', filepath, filename, fileurl: filename }) as CoreCourseModuleContentFile;

it('lists the pages of all levels, and finds each', () => {
  const item = (title: string, subitems?: object[]) => ({ href: `${title}.htm`, title, level: 0, subitems });
  // Entries are followed by their own subitems before the next sibling, so '2a' and '2b' come
  // between '2' and '3'.
  const content = JSON.stringify([item('1', [item('2', [item('2a', [item('2b')])]), item('3'), item('4')]), item('5')]);
  expect(
    AddonModImscp.createItemList([{ type: 'content', content } as CoreCourseModuleContentFile]).map(
      ({ title }) => title,
    ),
  ).toEqual(['1', '2', '2a', '2b', '3', '4', '5']);
  expect(AddonModImscp.createItemList([])).toEqual([]);
  // A first entry without content yields no table of contents and is an error, whereas an empty
  // list just has no pages.
  expect(() => AddonModImscp.createItemList([file('/', 'a')])).toThrow('could not be opened');

  const files = [file('/', 'one.htm'), file('/pages/', 'one.htm'), file('/', 'imsmanifest.xml')];
  // A leading slash is dropped on both sides before comparing, so both spellings match the folder
  // '/pages/' plus 'one.htm'.
  expect(
    ['pages/one.htm', '/pages/one.htm', 'two.htm'].map((href) => AddonModImscp.getFileUrlFromContents(files, href)),
  ).toEqual(['one.htm', 'one.htm', undefined]);
  expect(files.map(AddonModImscp.isFileDownloadable)).toEqual([true, true, false]);
});

/**
 * Creates the view page as if it had been reached with these route parameters. Later calls replace
 * the mocked implementations, so the new page reads its own initialHref.
 */
async function open(initialHref?: string): Promise<AddonModImscpViewPage> {
  const navigator = TestBed.inject(CoreNavigatorService);
  const params: Record<string, unknown> = { cmId: PACKAGE, courseId: PRACTICE, initialHref };
  vi.spyOn(navigator, 'getRouteParam').mockImplementation(
    ((name: string) => params[name]) as typeof navigator.getRouteParam,
  );
  vi.spyOn(navigator, 'getRequiredRouteNumberParam').mockImplementation((name) => params[name] as number);
  // the pages themselves make no difference here
  vi.spyOn(CoreIframeComponent.prototype, 'ngOnChanges').mockResolvedValue();
  const fixture = TestBed.createComponent(AddonModImscpViewPage);
  fixture.autoDetectChanges();
  // Creating the page doesn't wait for ngOnInit. The flag is also set after a failure, so this
  // returns for a package that can't be shown too.
  await vi.waitFor(() => expect(fixture.componentInstance.loaded).toBe(true));
  return fixture.componentInstance;
}

it('goes on where it was left, as long as that page exists', async () => {
  const first = await open();
  expect([first.currentHref, first.src, first.warning]).toEqual([
    'start.html',
    expect.stringMatching(/\/start\.html$/),
    '',
  ]);
  await first.loadItem(first.items[3]);
  expect((await open()).currentHref).toBe('arches/many.html');
  // The page that was asked for wins over the stored 'arches/many.html'.
  expect((await open('end.html')).currentHref).toBe('end.html');

  // Neither the stored page nor the requested one is in the package, so the first page is used.
  // The second item has no path, which is why it is disabled in the bar.
  await AddonModImscp.storeLastItemViewed(demoSite.module(PACKAGE).module.instance, 'gone.html', PRACTICE);
  const after = await open('gone, too.html');
  expect([after.currentHref, after.navigationItems.map(({ enabled }) => enabled)]).toEqual([
    'start.html',
    [true, false, true, true, true],
  ]);
});

it('tells what is wrong when nothing is there', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  // Without entries there is no path to start with, so the fetch ends before src is set.
  demoSite.module(PACKAGE).module.files = { structure: '[]' };
  const page = await open();
  expect([showError.mock.calls.map(([error]) => String(error)), page.src]).toEqual([
    [expect.stringContaining('Empty TOC')],
    '',
  ]);
});
