/*
 * Drives the grades pages by navigation and checks the elements they draw. Before each test, a
 * demo site, the `grades` route and the databases are set up anew, and `demoSite` and `app` are
 * replaced. Each test logs in before it navigates, as the course page needs a current site. Most
 * checks wait, because rows appear only after requests and partly in idle time.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';

const BRIDGES = 2;
const MEI = 5;
const LECTURE = 95;
const LAST_QUESTION = 96123;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite();
  app = usePages([
    {
      path: 'grades',
      loadChildren: async () => (await import('../../courses-lazy.module')).CoreGradesCoursesLazyModule,
      data: { swipeManagerSource: 'courses' },
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
});

const rowOf = (text: string): HTMLElement | undefined =>
  Array.from(app.querySelectorAll('tbody tr')).find(({ textContent }) => textContent.includes(text)) as
    HTMLElement | undefined;

/**
 * Returns only when a row with `text` is drawn, so tests can then query the table without waiting.
 * For long tables, pass the text of a row that is drawn early enough.
 */
async function open(path: string, params = {}, text = 'Course total'): Promise<void> {
  await CoreNavigator.navigate(path, { params });
  await vi.waitFor(() => expect(rowOf(text)).toBeDefined());
}

test('lists the courses with their grades, and opens one', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/grades');
  await vi.waitFor(() => expect(app.querySelectorAll('ion-item')).toHaveLength(3));
  const [bridges] = app.querySelectorAll<HTMLElement>('ion-item');
  expect(bridges.textContent).toMatch(/Bridges and how they stand\s*Grade\s*84.33/);

  bridges.click();
  await vi.waitFor(() => expect(rowOf('Ten questions on beams')?.textContent).toContain('8.50'));
  expect(app.querySelector('page-core-grades-course h1')?.textContent.trim()).toBe('Bridges and how they stand');
  // The page logs the view without awaiting it, so the request can arrive after the rows are
  // visible.
  await vi.waitFor(() =>
    expect(demoSite.received.map(({ name }) => name)).toContain('gradereport_user_view_grade_report'),
  );
});

// Two site versions are tried, as the page picks its table structure by comparing the version with
// 4.1.
test.each(['2023100900', '2021051700'])('shows the details of a row on demand (%s)', async (version) => {
  demoSite.version = version;
  await logIn(demoSite, 'student');
  await open(`/grades/${BRIDGES}`);
  const bar = app.querySelector<HTMLTableCellElement>('td[rowspan]')!;
  const button = rowOf('Draw your arch')!.querySelector('button')!;
  // Kept as a number before the click, since `bar` is live and its span changes with the row.
  const { rowSpan } = bar;
  // Such a label exists only while the summary is shown; the flag `s` lets the dots match line
  // breaks.
  expect(button.getAttribute('aria-label')).toMatch(/^Expand .*Draw your arch \(78.00\)$/s);

  button.click();
  await vi.waitFor(() =>
    expect(app.querySelector('.details')?.textContent).toMatch(/Range.*0–100.*Feedback.*keystone/),
  );
  // The details are a table row of their own, so the cell beside them must span one row more, and
  // the old number again once they are closed.
  expect([button.getAttribute('aria-expanded'), bar.rowSpan]).toEqual(['true', rowSpan + 1]);
  button.click();
  await vi.waitFor(() => expect([app.querySelector('.details'), bar.rowSpan]).toEqual([null, rowSpan]));
});

test('a teacher sees those of a student', async () => {
  await logIn(demoSite, 'teacher');
  await open(`/grades/${BRIDGES}`, { userId: MEI });
  // The class comes from `gradefail` on the cell of the report.
  expect(rowOf('Ten questions on beams')?.querySelector('.text-danger')?.textContent).toContain('4.00');
});

test('goes to a grade however far down it is', async () => {
  await logIn(demoSite, 'busy');
  await open(`/grades/${LECTURE}`, { gradeId: LAST_QUESTION }, 'Viaduct, question 24');
  // A row opened through `gradeId` has its details as the next sibling.
  await vi.waitFor(() => expect(app.querySelector(`#grade-${LAST_QUESTION} + .details`)).not.toBeNull());
  // Scrolling takes time, so this waits until the upper edge of the row is above the bottom of the
  // window.
  await vi.waitFor(() =>
    expect(app.querySelector(`#grade-${LAST_QUESTION}`)!.getBoundingClientRect().top).toBeLessThan(innerHeight),
  );
});

test("says when the grades can't be had", async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await logIn(demoSite, 'student');
  // Set after the login and before the navigation, so that the first load of the table meets the
  // failure.
  demoSite.failNext('nopermissiontoviewgrades', {
    functionName: 'gradereport_user_get_grades_table',
    message: 'Not yet.',
  });
  await CoreNavigator.navigate(`/grades/${BRIDGES}`);
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('Not yet.'));
  expect(app.textContent).toContain('The content could not be loaded.');
});
