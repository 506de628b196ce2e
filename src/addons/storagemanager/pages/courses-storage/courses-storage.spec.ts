/*
 * Runs the storage page on a demo site and checks what it lists, in which order, and what its
 * delete buttons do. Each test hands `open` a callback that puts data on the device after the
 * login and before the navigation, as the page reads its list of courses just once, when it
 * starts. `open` resolves when the page has loaded and no listed course is being measured, so a
 * test can look at the sizes at once. The dialogs are replaced by spies, which decide what the
 * user answers.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { ALL_COURSES_CLEARED } from '@/core/features/course/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { addPrefetchHandlers, BRIDGES, prefetchHandler } from '@/core/features/course/testing';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonStorageManagerCoursesStoragePage } from './courses-storage';

/**
 * Gets two stored pages where `BRIDGES` gets one, so that it must come out as the larger course.
 */
const MOUNTAINS = 3;

/** The site's answers about this many pages of a course are on the device. */
async function storePages(site: CoreSite, courseId: number, count: number): Promise<void> {
  const pages = CoreCourse.getSectionsModules(await CoreCourse.getSections(courseId)).filter(
    ({ modname }) => modname === 'page',
  );
  // With too few pages, `slice` would quietly store less, and a comparison of sizes would fail for
  // no visible reason.
  expect(pages.length).toBeGreaterThanOrEqual(count);
  await Promise.all(
    pages
      .slice(0, count)
      .map(({ id }) =>
        site.read('core_course_get_course_module', { cmid: id }, { component: 'mod_page', componentId: id }),
      ),
  );
  // The page lists a course by its stored status, so the answers alone would not make it appear.
  await CoreCourse.setCourseStatus(courseId, CoreConstants.DOWNLOADED);
}

async function open(
  prepare: (site: CoreSite, demoSite: DemoSite) => Promise<void>,
): Promise<AddonStorageManagerCoursesStoragePage> {
  const demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
  const app = usePages([
    {
      path: '',
      loadChildren: async () => (await import('../../storagemanager-lazy.module')).AddonStorageManagerLazyModule,
    },
  ]);
  await initializeDatabases();
  const site = await logIn(demoSite, 'student');
  await addPrefetchHandlers(site, prefetchHandler('page', {}));
  // Must stay before the navigation, or the page would start without the prepared data.
  await prepare(site, demoSite);
  await CoreNavigator.navigate('/storage');
  // Repeats until the expectation holds: it throws while the page is not there, is loading or is
  // measuring. An empty list counts as measured, so this also ends when the courses could not be
  // loaded.
  return vi.waitFor(() => {
    const page = app.debugElement.query(
      ({ componentInstance }) => componentInstance instanceof AddonStorageManagerCoursesStoragePage,
    )?.componentInstance as AddonStorageManagerCoursesStoragePage | undefined;
    expect(page?.loaded && !page.calculatingSize).toBe(true);
    return page!;
  });
}

const idsOf = ({ downloadedCourses }: AddonStorageManagerCoursesStoragePage): number[] =>
  downloadedCourses.map(({ id }) => id);

test('shows the courses on the device, the largest first, and deletes them', async () => {
  const page = await open(async (site) => {
    await storePages(site, BRIDGES, 1);
    await storePages(site, MOUNTAINS, 2);
  });
  // The first question is declined, the later ones are accepted.
  const confirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm')
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue(undefined);
  await vi.waitFor(() => expect(idsOf(page)).toEqual([MOUNTAINS, BRIDGES]));
  // Holds only if the smaller course has a size too: with 200 and 100 bytes, 300 is more than 200.
  expect(page.totalSize).toBeGreaterThan(page.downloadedCourses[0].totalSize);

  const [mountains] = page.downloadedCourses;
  await page.deleteCourse(new Event('click'), mountains); // the user declines
  // The page listens for its own site, so an event of another account must leave the list alone.
  CoreEvents.trigger(
    CoreEvents.COURSE_STATUS_CHANGED,
    { courseId: ALL_COURSES_CLEARED, status: CoreConstants.NOT_DOWNLOADED },
    'another account',
  );
  expect(idsOf(page)).toEqual([MOUNTAINS, BRIDGES]);
  await page.deleteCourse(new Event('click'), mountains);
  expect([idsOf(page), await CoreCourse.getDownloadedCourseIds()]).toEqual([[BRIDGES], [BRIDGES]]);

  // Leaves no course to delete, yet the question is asked, which makes the third call of
  // `confirm`.
  page.downloadedCourses[0].isDownloading = true;
  await page.deleteCompletelyDownloadedCourses();
  expect(idsOf(page)).toEqual([BRIDGES]); // the course is being downloaded
  expect(confirm).toHaveBeenCalledTimes(3);
});

test('forgets a download that was cut off when the app was closed', async () => {
  const page = await open(async (site) => {
    await storePages(site, BRIDGES, 1);
    // No download runs in this test, so this status has no promise behind it, as after a restart.
    await CoreCourse.setCourseStatus(BRIDGES, CoreConstants.DOWNLOADING);
  });
  expect([page.downloadedCourses[0].isDownloading, await CoreCourse.getCourseStatus(BRIDGES)]).toEqual([
    false,
    CoreConstants.DOWNLOADED,
  ]);
});

test("lets the user delete the data of the site also when its courses can't be listed", async () => {
  let showError: ReturnType<typeof vi.spyOn> | undefined;
  const page = await open(async (site, demoSite) => {
    await storePages(site, BRIDGES, 1);
    showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
    // Comes last in the preparation, so that the failure hits the request of the page.
    demoSite.failNext('nopermissions', { functionName: 'core_enrol_get_users_courses' });
  });
  // The size of the site is measured apart from the courses, so it can arrive after `open` has
  // resolved.
  await vi.waitFor(() => expect(page.spaceUsage.cacheEntries).toBeGreaterThan(0));
  expect(showError).toHaveBeenCalledOnce();
});
