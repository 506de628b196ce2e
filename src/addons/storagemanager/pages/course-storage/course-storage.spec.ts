/*
 * Takes the storage page through one long scenario on a demo site: a course that counts as
 * downloaded but holds nothing is opened, one of its sections is downloaded, and then deleted. A
 * small prefetch handler does the storing, and spies answer the dialogs. The steps build on each
 * other, so their order matters, and the measured sizes show whether each one worked.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { addPrefetchHandlers, BRIDGES, prefetchHandler } from '@/core/features/course/testing';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { AddonStorageManagerCourseStoragePage } from './course-storage';

test('downloads a section, shows what it takes, and deletes it again', async () => {
  const demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
  // nothing to measure
  demoSite.courses.find(({ id }) => id === BRIDGES)?.sections.push({ id: 999, name: 'To come', modules: [] });
  const app = usePages([
    {
      path: '',
      loadChildren: async () => (await import('../../storagemanager-lazy.module')).AddonStorageManagerLazyModule,
    },
  ]);
  await initializeDatabases();
  const site = await logIn(demoSite, 'student');
  await addPrefetchHandlers(
    site,
    prefetchHandler('page', {
      prefetch: async ({ id }) => {
        // No file is stored. The kept answer of this request is what gives the activity a size
        // above 0.
        await site.read('core_course_get_course_module', { cmid: id }, { component: 'mod_page', componentId: id });
        await CoreFilepool.storePackageStatus(site.getId(), CoreConstants.DOWNLOADED, 'mod_page', id);
      },
    }),
  );
  // This status contradicts the empty storage on purpose: the page has to correct it after
  // measuring a total of 0.
  await CoreCourse.setCourseStatus(BRIDGES, CoreConstants.DOWNLOADED);
  const dom = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(dom, 'confirmDownloadSize').mockResolvedValue(undefined);
  // A rejection means that the user declines. The first question ends that way, and the later ones
  // are confirmed.
  const confirmDelete = vi
    .spyOn(dom, 'showDeleteConfirm')
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue(undefined);

  await CoreNavigator.navigate(`/storage/${BRIDGES}`, { params: { title: 'Bridges' } });
  const page = await vi.waitFor(() => {
    const found = app.debugElement.query(
      ({ componentInstance }) => componentInstance instanceof AddonStorageManagerCourseStoragePage,
    );
    const instance = found?.componentInstance as AddonStorageManagerCourseStoragePage | undefined;
    // calculatingSize starts as true, so the wait can't end before the first measurement is
    // through.
    expect(instance?.loaded && !instance.calculatingSize).toBe(true);
    return instance as AddonStorageManagerCourseStoragePage;
  });
  // nothing is stored, so the course cannot be downloaded
  await vi.waitFor(async () => expect(await CoreCourse.getCourseStatus(BRIDGES)).toBe(CoreConstants.NOT_DOWNLOADED));

  const section = page.sections.find(({ modules }) => modules.some(({ modname }) => modname === 'page'));
  if (!section) throw new Error('The course has no page');
  await page.prefecthSection(section);
  expect(section.totalSize).toBeGreaterThan(0);
  // Nothing else in the course is stored, so the total of the page has to equal that of the
  // section.
  expect(page.totalSize).toBe(section.totalSize);

  const showAlert = vi.spyOn(dom, 'showAlertTranslated').mockResolvedValue(undefined as never);
  const [module] = section.modules.filter(({ totalSize }) => totalSize);
  module.downloadStatus = CoreConstants.DOWNLOADING; // the activity is being downloaded again
  await page.deleteForSection(new Event('click'), section);
  // One alert and an unchanged size: the attempt ended before the question, so the prepared
  // rejection is still left for the next attempt.
  expect([showAlert.mock.calls.length, section.totalSize > 0]).toEqual([1, true]);
  module.downloadStatus = CoreConstants.DOWNLOADED;
  await page.deleteForSection(new Event('click'), section); // the user declines
  expect(section.totalSize).toBeGreaterThan(0);
  await page.deleteForSection(new Event('click'), section);
  expect([section.totalSize, page.totalSize, page.calculatingSize]).toEqual([0, 0, false]);
  // Three attempts but two questions, as the first attempt stopped at the alert.
  expect(confirmDelete).toHaveBeenCalledTimes(2);
});
