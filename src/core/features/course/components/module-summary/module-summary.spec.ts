/*
 * Checks the summary panel of an activity in a real Angular test bed, with the courses of a demo
 * site behind it. Each test creates the panel through one shared helper, which waits until its
 * first load has ended, and then looks at the drawn text, the buttons or the public fields.
 * Dialogs, the closing of the modal and the download handler are replaced by mocks, so that a test
 * decides what the user answers and how much is stored. The last test keeps the stored size in a
 * local variable that the mocked handler changes and reports.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreConstants } from '@/core/constants';
import { ModalController } from '@/core/ionic';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { playConnection } from '@/testing/demo-site';
import { CoreCourseModuleDelegateService } from '../../services/course-module-delegate';
import { addPrefetchHandlers, BRIDGES, modulesOf, prefetchHandler, useCourses } from '../../testing';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseModuleSummaryComponent } from './module-summary';

/**
 * The panel, the prefetch handler and the stored package status all have to use this same value,
 * or the panel would not find the status that the test stores.
 */
const COMPONENT = 'mod_assign';
const { DOWNLOADED } = CoreConstants;
let dom: CoreDomUtilsProvider, assignment: CoreCourseModuleData;

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
  dom = TestBed.inject(CoreDomUtilsProvider);
  [assignment] = await modulesOf(BRIDGES, 'assign');
});

/**
 * The inputs have to be set before change detection starts, as ngOnInit reads them once and closes
 * the modal if there is no activity. Inputs of the caller come last and so replace the defaults.
 */
async function show(inputs: Partial<CoreCourseModuleSummaryComponent> = {}) {
  const fixture = TestBed.createComponent(CoreCourseModuleSummaryComponent);
  const summary = fixture.componentInstance;
  Object.assign(summary, {
    module: assignment,
    moduleId: assignment.id,
    component: COMPONENT,
    description: 'Draw.',
    ...inputs,
  });
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(summary.loaded).toBe(true));
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  // A function and not a list, so that a test can read the footer again after the connection has
  // changed.
  const buttons = (): (string | undefined)[] =>
    Array.from(element.querySelectorAll('ion-footer ion-button'), ({ textContent }) => textContent?.trim());
  return { fixture, summary, element, buttons };
}

test('tells what there is to know of an activity, but what was switched off', async () => {
  const { summary, element } = await show({ displayOptions: { displayDescription: false } });
  const text = element.textContent;
  // Keeps the parts that are missing, so a failure names them instead of just saying false.
  expect(
    ['Draw your arch', 'Bridges and how they stand', 'Gradebook', '78.00'].filter((part) => !text.includes(part)),
  ).toEqual([]);
  // The full stop matters: "Draw your arch" contains "Draw" but not "Draw.", so only the
  // description that was switched off could match.
  expect([text.includes('Draw.'), text.includes('Downloads'), summary.blog]).toEqual([false, false, true]);

  element.querySelector<HTMLElement>('ion-card ion-item')!.click();
  await vi.waitFor(() => expect(element.querySelector('dl')?.textContent).toContain('Look at the keystone again.'));
});

test('asks for no grades where there are none', async () => {
  // Only the question about grades is answered with no. Other features get the default that the
  // caller passes, as if the activity had no opinion.
  vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'supportsFeature').mockImplementation(
    (_, feature, otherwise) => (feature === CoreConstants.FEATURE_GRADE_HAS_GRADE ? (false as never) : otherwise),
  );
  expect((await show()).summary.grades).toBeUndefined();
});

test('offers to read the activity again, or to send what waits, as long as there is a connection', async () => {
  const dismiss = vi.spyOn(TestBed.inject(ModalController), 'dismiss').mockResolvedValue(true);
  const { fixture, summary, buttons } = await show({ hasOffline: true });
  const other = await show();
  expect([buttons(), other.buttons()]).toEqual([['Synchronise now'], ['Refresh']]);
  await summary.sync();
  expect(dismiss).toHaveBeenCalledWith({ action: 'sync' });

  // The panel hears of the change through its network subscription, and the footer is empty while
  // it is offline.
  playConnection('none');
  await fixture.whenStable();
  expect(buttons()).toEqual([]);
  playConnection('wifi');
  await fixture.whenStable();
  expect(buttons()).toEqual(['Synchronise now']);
});

test('downloads an activity and deletes it again, but not while it is being downloaded', async () => {
  const site = CoreSites.getRequiredCurrentSite();
  const store = (): Promise<void> =>
    CoreFilepool.storePackageStatus(site.getId(), DOWNLOADED, COMPONENT, assignment.id);
  // Stands for the bytes on the device: 0 at first, 700 after the download, 0 again after the
  // deletion.
  let size = 0;
  const removeFiles = vi.fn(async () => {
    size = 0;
  });
  const prefetch = vi.fn(async () => {
    size = 700;
    await store();
  });
  await addPrefetchHandlers(
    site,
    prefetchHandler('assign', {
      component: COMPONENT,
      prefetch,
      removeFiles,
      isDownloadable: async () => true,
      getDownloadedSize: async () => size,
      getDownloadSize: async () => ({ size: 700, total: true }),
    }),
  );
  // The first download is refused by the user, and those after it are accepted.
  const confirm = vi
    .spyOn(dom, 'confirmDownloadSize')
    .mockRejectedValueOnce(new CoreCanceledError(''))
    .mockResolvedValue();
  const showAlert = vi.spyOn(dom, 'showAlertTranslated').mockResolvedValue(undefined as never);
  vi.spyOn(dom, 'showDeleteConfirm').mockResolvedValue(undefined as never);
  const { summary } = await show();
  // A stored size of 0 is not taken over, so the field stays undefined.
  expect([summary.canPrefetch, summary.size]).toEqual([true, undefined]);

  await summary.prefetch();
  expect([prefetch.mock.calls.length, summary.prefetchLoading]).toEqual([0, false]);
  // Not awaited on purpose: prefetchLoading is set before the first await, so the deletion on the
  // next line already meets a running download and is turned down.
  const download = summary.prefetch();
  await summary.removeFiles();
  expect([showAlert.mock.lastCall?.[1], removeFiles.mock.calls.length]).toEqual([
    'core.course.cannotdeletewhiledownloading',
    0,
  ]);
  await download;
  await vi.waitFor(() => expect(summary).toMatchObject({ prefetchLoading: false, prefetchDisabled: true, size: 700 }));

  await summary.removeFiles();
  // Two confirmations were asked for, one refused and one accepted, but just one deletion got
  // through to the handler.
  expect([confirm.mock.calls.length, removeFiles.mock.calls.length]).toEqual([2, 1]);
  expect(summary).toMatchObject({ prefetchDisabled: false, size: undefined, removeFilesLoading: false });
});
