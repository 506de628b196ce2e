/*
 * Tests the competency page through the real lazy modules against a demo site, so routing,
 * requests and display are covered together. Each test starts with the site, the pages, the
 * databases and a logged-in student, set up in that order. The helpers read the page's definition
 * list as names and values, and list the view calls that the site has received. Content and calls
 * arrive asynchronously, so checks that depend on them wait.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';

let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  app = usePages([
    {
      path: 'learning-plans',
      // Imported inside the function, so the module is loaded only when a navigation reaches the
      // route.
      loadChildren: async () =>
        (await import('../../learning-plans-lazy.module')).AddonCompetencyLearningPlansLazyModule,
    },
    {
      path: 'course/:courseId/competencies',
      loadChildren: async () =>
        (await import('../../course-details-lazy.module')).AddonCompetencyCourseDetailsLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'student');
});

/**
 * Looks the page up anew on each call, as it doesn't exist before the navigation. With several
 * pages in the document it gives the first.
 */
const page = (): HTMLElement | null => app.querySelector('page-addon-competency-competency');
/**
 * Keeps the order of arrival, so comparing the whole list also shows that no other view was
 * logged.
 */
const logged = (): string[] => demoSite.received.map(({ name }) => name).filter((name) => name.includes('_viewed'));

/** What the page says, by the names of the facts. */
const facts = (): Record<string, string> =>
  Object.fromEntries(
    Array.from(page()?.querySelectorAll('dt') ?? [], (name) => [
      name.textContent,
      name.nextElementSibling?.textContent.trim().replaceAll(/\s+/g, ' ') ?? '',
    ]),
  );

test('a course shows the rating, the review and the reasons', async () => {
  await CoreNavigator.navigate('/course/2/competencies/12');
  await vi.waitFor(() =>
    expect(facts()).toMatchObject({
      'Where it belongs': 'Engineering skills / Statics',
      Activities: 'Ten questions on beams',
      Review: 'Waiting for review',
      Proficient: 'No',
      Rating: 'Not yet',
    }),
  );
  // The s flag lets the dots run across line breaks between the name and the reason.
  expect(page()?.textContent).toMatch(/Tomás Ribeiro.*The rating was set by hand\.\s*Nearly there\./s);
  await vi.waitFor(() => expect(logged()).toEqual(['core_competency_user_competency_viewed_in_course']));
});

test("a completed plan shows what counted then, and a draft is nobody's business", async () => {
  await CoreNavigator.navigate('/learning-plans/3/competencies/32');
  await vi.waitFor(() => expect(facts()).toMatchObject({ 'Where it belongs': 'Out in the field', Proficient: 'No' }));
  expect(page()?.querySelector('addon-competency-path')?.querySelectorAll('a, button')).toHaveLength(0);

  // The page opened before may still be in the document, so the check below takes the last match
  // instead of calling page().
  await CoreNavigator.navigate('/learning-plans/2/competencies/31');
  await vi.waitFor(() =>
    expect([...app.querySelectorAll('page-addon-competency-competency')].at(-1)?.textContent).toContain(
      'The course “Mountains” was completed.',
    ),
  );
  // A single entry after two visits: the draft was skipped by logViewInPlan, and the completed
  // plan has a call name of its own.
  await vi.waitFor(() => expect(logged()).toEqual(['core_competency_user_competency_plan_viewed']));
});

test('says why there is nothing, and asks again when pulled', async () => {
  // Only the next call fails, so the pull at the end of the test can succeed.
  demoSite.failNext('nopermissions', { functionName: 'tool_lp_data_for_plan_page', message: 'Not yet.' });
  await CoreNavigator.navigate('/learning-plans/1/competencies/11');
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('Not yet.'));
  expect(facts()).toEqual({});
  // The event stands in for the gesture. When no item is selected, the refresh invalidates the
  // whole list and loads it again, instead of a single competency.
  page()!.querySelector('ion-refresher')!.dispatchEvent(new CustomEvent('ionRefresh'));
  await vi.waitFor(() => expect(facts()).toMatchObject({ Rating: 'Competent' }));
});
