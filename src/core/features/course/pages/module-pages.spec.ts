/*
 * Opens the activity list and the activity preview by navigating in a demo site, then checks the
 * rendered text and some fields of the pages. The setup before each test prepares the site, the
 * pages, the databases and a student's session, and leaves the fixture in `app`, which the helpers
 * read. Where a test needs section sizes, answers or failures of its own, it replaces single
 * service methods with spies before it navigates.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator, type CoreNavigationParams } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCourseProvider } from '../services/course';
import { CoreCourseModuleDelegateService } from '../services/course-module-delegate';
import { COURSE_SCHEMAS } from '../services/database';
import { BRIDGES, modulesOf } from '../testing';
import type { CoreCourseModuleData, CoreCourseSection } from '../types';
import { CoreCourseListModTypePage } from './list-mod-type/list-mod-type';

let app: ComponentFixture<unknown>;

beforeEach(async () => {
  const demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
  app = usePages([
    { path: 'course', loadChildren: async () => (await import('../course-lazy.module')).CoreCourseLazyModule },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
});

/**
 * Reads the page as it is at this moment, so callers poll with `vi.waitFor` when rendering may
 * still be going on.
 */
const texts = (selector: string): string[] =>
  Array.from((app.nativeElement as HTMLElement).querySelectorAll(selector), ({ textContent }) => textContent.trim());

/**
 * Returns the page instance once it has loaded. `loaded` doesn't tell which list was loaded, so a
 * test that opens a second list on the same page also has to wait for the new texts.
 */
async function openList(params: CoreNavigationParams): Promise<CoreCourseListModTypePage> {
  await CoreNavigator.navigate(`/course/${BRIDGES}/list-mod-type`, { params });
  return vi.waitFor(() => {
    const page = app.debugElement.query(
      ({ componentInstance }) => componentInstance instanceof CoreCourseListModTypePage,
    );
    // While the page isn't there yet, the value is undefined and the expectation fails, which
    // makes `waitFor` try again.
    expect(page?.componentInstance).toMatchObject({ loaded: true });
    return page.componentInstance as CoreCourseListModTypePage;
  });
}

test('lists the activities of a type that the user can see', async () => {
  await openList({ modName: 'quiz', title: 'Quizzes' });
  await vi.waitFor(() => expect(texts('core-course-module .item-heading')).toEqual(['Ten questions on beams']));
  expect([texts('ion-item-divider'), texts('ion-toolbar h1')]).toEqual([['Beams'], ['Quizzes']]);

  await openList({ modName: 'assign', title: 'Assignments' }); // the page stays, and only its parameters change
  // Divider and title are polled together, so the test passes only when both belong to the new
  // list.
  await vi.waitFor(() =>
    expect([texts('ion-item-divider'), texts('ion-toolbar h1')]).toEqual([['Arches'], ['Assignments']]),
  );
});

test('lists resources, and asks each type once what it is', async () => {
  const { FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_RESOURCE } = CoreConstants;
  const asked: string[] = [];
  vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'supportsFeature').mockImplementation(
    (type, feature, otherwise) => {
      // Questions about other features get their default and aren't recorded, as only the
      // archetype lookups are counted.
      if (feature !== FEATURE_MOD_ARCHETYPE) return otherwise;
      asked.push(type);
      return (['page', 'book'].includes(type) ? MOD_ARCHETYPE_RESOURCE : otherwise) as never;
    },
  );
  const { sections } = await openList({ modName: 'resources' });
  expect(sections.flatMap(({ modules }) => modules.map(({ modname }) => modname))).toEqual(['page', 'page', 'book']);
  // Two of the listed activities are pages. If the type were looked up for each activity, "page"
  // would be recorded twice and the array would be longer than the set.
  expect(asked.length).toBe(new Set(asked).size);
});

// In the first row 3 + 4 + 2 is 9, still below 10, so the last section is added too and nothing
// remains. In the second row the 12 activities of section 0 are enough, and one section remains.
test.each([
  [[3, 4, 2, 6], 3, false],
  [[12, 1], 0, true],
])('of sections with %j activities, shows those up to number %i first', async (sizes, last, canLoadMore) => {
  const [module] = await modulesOf(BRIDGES, 'quiz');
  // All activities are copies of a real quiz, so that they pass the filter of the page. Their ids
  // differ: section 0 has 0 to 11 in the second row, and section 1 starts at 100.
  vi.spyOn(TestBed.inject(CoreCourseProvider), 'getSections').mockResolvedValue(
    sizes.map((size, id): CoreCourseSection => ({
      id,
      name: '',
      summary: '',
      modules: Array.from({ length: size }, (_, index) => ({ ...module, id: 100 * id + index })),
    })),
  );
  const page = await openList({ modName: 'quiz' });
  expect([page.lastShownSectionIndex, page.canLoadMore]).toEqual([last, canLoadMore]);
});

// The first row sets `isStealth` as well, yet expects one badge: being hidden takes precedence
// over not being shown on the course page.
test.each<[string, Partial<CoreCourseModuleData>, string[]]>([
  ['hidden', { visible: 0, isStealth: true }, ['Hidden from students']],
  ['not on the course page', { isStealth: true }, ['Available but not shown on the course page']],
])('an activity that the app does not know and that is %s', async (_, more, badges) => {
  const [module] = await modulesOf(BRIDGES, 'escaperoom');
  await CoreNavigator.navigate(`/course/${BRIDGES}/${module.id}/module-preview`, {
    params: { module: { ...module, ...more } },
  });
  await vi.waitFor(() => expect(texts('core-course-module-info ion-badge')).toEqual(badges));
  expect([
    texts('core-course-unsupported-module').length,
    texts('ion-toolbar ion-buttons[slot=end] ion-button').length,
  ]).toEqual([1, 1]);
});

test('shows what it was opened with when more cannot be found out', async () => {
  const [module] = await modulesOf(BRIDGES, 'page');
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // `fetchModule` makes this call before it replaces the title and the module, so the rejection
  // leaves the page with the activity from the navigation parameters.
  vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'manualCompletionAlwaysShown').mockRejectedValue(
    new Error('No'),
  );
  await CoreNavigator.navigate(`/course/${BRIDGES}/${module.id}/module-preview`, { params: { module } });
  await vi.waitFor(() => expect(texts('core-course-module-info h1')[0]).toContain(module.name));
  expect(showError).toHaveBeenCalledOnce();
});
