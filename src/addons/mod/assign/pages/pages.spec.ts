/*
 * Drives the assignment pages in a browser against a demo site and checks what the site receives
 * and what stays on the screen. Before each test the demo site, the routes and the databases are
 * set up again; the test then logs in, opens a page by its path and acts on its elements. Pages
 * load in the background, so the finders try again until an element is there, and the order of the
 * awaits is the order of the user's steps. The grading tests share typeGrade, which leaves the
 * grade unsaved and hands back the button that sends it.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreGrades } from '@/core/features/grades/services/grades';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreen } from '@/core/services/screen';
import { CoreUtils } from '@/core/services/utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModAssignLazyModule } from '../assign-lazy.module';
import { AddonModAssign } from '../services/assign';
import { AddonModAssignOffline, AddonModAssignOfflineProvider } from '../services/assign-offline';
import { ADDON_MOD_ASSIGN_SCHEMA } from '../services/database';
import { AddonModAssignSubmissionOnlineTextHandlerService } from '../submission/onlinetext/handler';
import { Assignments, PRACTICE } from '../testing';

let demoSite: DemoSite;
beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [...COURSE_SCHEMAS, USER_SITE_SCHEMA, ADDON_MOD_ASSIGN_SCHEMA] });
  // The path is the prefix that open() puts before its own paths, so the two have to change
  // together.
  usePages([{ path: 'main/home/mod_assign', loadChildren: () => AddonModAssignLazyModule }]);
  await initializeDatabases();
});

/**
 * Takes a path below the course, such as "<assignment>/edit". The promise settles when the
 * navigation ends, so a test that must first answer a dialog may not await it at once.
 */
const open = (path: string, params = {}): Promise<boolean> =>
  CoreNavigator.navigate(`/main/home/mod_assign/${PRACTICE}/${path}`, { params });
/**
 * expect.fail throws, which makes vi.waitFor try again until its time is up. The search covers the
 * whole document, so a selector names its page where several pages could match.
 */
const find = <T extends HTMLElement>(selector: string): Promise<T> =>
  vi.waitFor(() => document.querySelector<T>(selector) ?? expect.fail(`There is no ${selector}`));
/**
 * Compares the whole trimmed text, so a search for "Grade" does not find "Graded".
 */
const findByText = (selector: string, text: string): Promise<HTMLElement> =>
  vi.waitFor(
    () =>
      Array.from(document.querySelectorAll<HTMLElement>(selector)).find(
        ({ textContent }) => textContent.trim() === text,
      ) ?? expect.fail(`There is no "${text}"`),
  );

it('who has begun against the clock goes on without a connection', async () => {
  await logIn(demoSite, 'aino');
  const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TIMED);
  await AddonModAssign.startSubmission(id);
  // Read while the site still answers, so that the edit page has a status to work with once the
  // connection is gone.
  await AddonModAssign.getSubmissionStatus(id);
  demoSite.offline = true;
  await open(`${Assignments.TIMED}/edit`);
  // The clock may already have ticked: 00:10:00 and 00:09:59 both match.
  await vi.waitFor(async () =>
    expect((await find('page-addon-mod-assign-edit core-timer')).textContent).toMatch(/00:(09|10):/),
  );
  await find('page-addon-mod-assign-edit core-rich-text-editor');
});

it('work is saved only once all of it is on the page, and shown then', async () => {
  await logIn(demoSite, 'aino');
  const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEXT);
  const readStatus = async () => (await AddonModAssign.getSubmissionStatus(id)).lastattempt?.submission?.status;
  expect(await readStatus()).toBe('new');
  let show = (): void => undefined;
  // The first read finds nothing stored, the second hangs until show() is called, and later ones
  // find nothing again. The hanging read keeps the form incomplete while Save is tapped.
  const read = vi
    .spyOn(AddonModAssignOfflineProvider.prototype, 'getSubmission')
    .mockRejectedValueOnce(new Error('None'))
    .mockReturnValueOnce(
      new Promise((_, reject) => {
        // Runs as soon as the promise is created, so show is the real function before the page
        // opens.
        show = () => reject(new Error('None'));
      }),
    )
    .mockRejectedValue(new Error('None'));
  await open(`${Assignments.TEXT}/edit`);
  await find('addon-mod-assign-submission-online-text');
  const save = await findByText('page-addon-mod-assign-edit ion-button', 'Save');
  save.click();
  // Something that must not happen cannot be waited for, so the page gets a fixed time in which a
  // wrong third read would show up.
  await CoreUtils.wait(300);
  expect(read).toHaveBeenCalledTimes(2); // the page has not asked for changes
  show();
  const area = await find('page-addon-mod-assign-edit [contenteditable]');
  area.innerHTML = '<p>Bridges</p>';
  // Changing innerHTML from a script fires no input event, so the editor would not notice the text
  // without this.
  area.dispatchEvent(new Event('input', { bubbles: true }));
  save.click();
  const sent = await vi.waitFor(
    () =>
      demoSite.received.filter(({ name }) => name === 'mod_assign_save_submission').at(0) ??
      expect.fail('Nothing was saved'),
  );
  expect(JSON.stringify(sent.params)).toContain('Bridges');
  // The status was "new" at the start, so "draft" can only come from an answer read after the
  // save.
  await vi.waitFor(async () => expect(await readStatus()).toBe('draft'));
});

it('who misses a part of the form learns why nothing is saved, and keeps the rest', async () => {
  await logIn(demoSite, 'aino');
  // Fails a single time, so that the tap on "Try again" gets the real component.
  vi.spyOn(AddonModAssignSubmissionOnlineTextHandlerService.prototype, 'getComponent').mockRejectedValueOnce(
    new TypeError('No script'),
  );
  await open(`${Assignments.TEXT}/edit`);
  const retry = await findByText('addon-mod-assign-submission-plugin ion-button', 'Try again');
  // Save is tapped while the part is still missing; the alert has to explain this, and the form
  // has to survive for the retry below.
  (await findByText('page-addon-mod-assign-edit ion-button', 'Save')).click();
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('could not be loaded'));
  retry.click();
  await find('page-addon-mod-assign-edit [contenteditable]');
});

it('who looks at another page while he edits keeps the files that he has handed in', async () => {
  await logIn(demoSite, 'bilal');
  await open(`${Assignments.ESSAY}/edit`);
  // The same element is filled in after the way back, so the edit page has to be kept while
  // another page covers it.
  const area = await find('page-addon-mod-assign-edit [contenteditable]');
  // Waits until the file is listed, as the test is about files that were loaded before the user
  // leaves.
  await findByText(
    'page-addon-mod-assign-edit core-attachments .file-name, core-attachments h2, core-attachments p',
    'My bridge.pdf',
  );
  await open(`${Assignments.TEXT}`);
  await CoreNavigator.back();
  area.innerHTML = '<p>Bridges</p>';
  area.dispatchEvent(new Event('input', { bubbles: true }));
  (await findByText('page-addon-mod-assign-edit ion-button', 'Save')).click();
  // Saving asks for a confirmation here, and nothing is sent before it is given.
  (await findByText('ion-alert button', 'OK')).click();
  const sent = await vi.waitFor(
    () =>
      demoSite.received.filter(({ name }) => name === 'mod_assign_save_submission').at(0) ??
      expect.fail('Nothing was saved'),
  );
  // The text is the one thing that was changed. A second key would mean that the files were sent
  // along with it.
  expect(Object.keys(sent.params['plugindata'] as object)).toEqual(['onlinetext_editor']);
});

/** Opens the work of a student and types a grade. Answers the button that saves it. */
async function typeGrade(grade = '77'): Promise<HTMLElement> {
  await open(`${Assignments.ESSAY}/submission/${demoSite.user('chiara').id}`, { groupId: 0 });
  (await findByText('[role=tab]', 'Grade')).click();
  const input = await find<HTMLInputElement>('addon-mod-assign-grading-form input');
  // Found before the grade is typed, so the caller can click it at once, without another wait in
  // between.
  const done = await findByText('ion-button', 'Done');
  input.value = grade;
  // A value set by a script fires no event, so the form would still count as unchanged.
  input.dispatchEvent(new Event('input', { bubbles: true }));
  return done;
}

it('a grade is sent once, however often one taps', async () => {
  await logIn(demoSite, 'teacher');
  const done = await typeGrade();
  // Opening the page has already asked for the submission status. With those requests still in the
  // list, the wait below would end before the grade was sent.
  demoSite.received.length = 0;
  done.click();
  // Comes in the same turn as the first click, so the first save cannot have finished yet.
  done.click();
  const names = (): string[] => demoSite.received.map(({ name }) => name);
  // the page reads the submission again after it was sent
  await vi.waitFor(() => expect(names()).toContain('mod_assign_get_submission_status'));
  expect(names().filter((name) => name === 'mod_assign_submit_grading_form')).toHaveLength(1);
});

it('a grade that the site refuses stays in sight', async () => {
  await logIn(demoSite, 'teacher');
  const done = await typeGrade('105');
  // Leaves the tab with the grade, so that the last check proves that the page itself has gone
  // back to it.
  (await findByText('[role=tab]', 'Submission')).click();
  done.click();
  await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('105'));
  expect((await findByText('[role=tab]', 'Grade')).ariaSelected).toBe('true');
});

it('a new grade is in the gradebook at once', async () => {
  await logIn(demoSite, 'teacher');
  const readGradebook = async (): Promise<string> =>
    JSON.stringify(await CoreGrades.getCourseGradesTable(PRACTICE, demoSite.user('chiara').id));
  // This read comes before the save, so a stored table that is not dropped by the save would make
  // the check below fail.
  expect(await readGradebook()).not.toContain('77.00');
  (await typeGrade()).click();
  await vi.waitFor(async () => expect(await readGradebook()).toContain('77.00'));
});

it('who was graded stays in his place until the teacher asks for a new list', async () => {
  await logIn(demoSite, 'teacher');
  await open(`${Assignments.ESSAY}/submission`, { status: 'needgrading' });
  const list = await find('page-addon-mod-assign-submission-list');
  // Counts the rows of the list page alone, tries again until the number is right, and answers the
  // first row.
  const findRows = (count: number): Promise<Element> =>
    vi.waitFor(() => {
      const rows = list.querySelectorAll('ion-list ion-item');
      expect(rows).toHaveLength(count);
      return rows[0];
    });
  await findRows(18);
  (await typeGrade()).click();
  // Still 18 rows, although Chiara no longer needs grading. The s flag lets the dot match line
  // breaks between her name and the status.
  await vi.waitFor(async () => expect((await findRows(18)).textContent).toMatch(/Chiara.*Graded/s));
  // Stands for pulling the list down. After it Chiara is dropped, so 17 rows are left and Dmitri
  // is the first.
  list.querySelector('ion-refresher')!.dispatchEvent(new CustomEvent('ionRefresh'));
  expect((await findRows(17)).textContent).toContain('Dmitri');
});

it.each([
  ['phone', 412],
  ['tablet', 1024],
])('a grade that was given up is gone when the teacher comes back to the page on a %s', async (_, width) => {
  // Also runs when the test fails, so the next tests get the phone size back.
  onTestFinished(() => page.viewport(412, 839));
  CoreScreen.watchViewport();
  await page.viewport(width, 839);
  await logIn(demoSite, 'teacher');
  await open(`${Assignments.ESSAY}/submission`, { groupId: 0 });
  await typeGrade();
  // Not awaited yet: the navigation waits for the answer to the dialog, so awaiting it here would
  // never get to the tap on OK.
  const leaving = open(`${Assignments.TEXT}`);
  (await findByText('ion-alert button', 'OK')).click();
  await leaving;
  await CoreNavigator.back();
  // The input has to be there and empty. A missing input gives undefined, which does not pass for
  // an empty one.
  await vi.waitFor(() =>
    expect(document.querySelector<HTMLInputElement>('addon-mod-assign-grading-form input')?.value).toBe(''),
  );
});

it('who turns the device while grading comes back to the list', async () => {
  onTestFinished(() => page.viewport(412, 839));
  CoreScreen.watchViewport();
  await page.viewport(1024, 768);
  await logIn(demoSite, 'teacher');
  await open(`${Assignments.ESSAY}`);
  const done = await typeGrade();
  // The page was opened with the list beside it, and is narrow by the time the grade is sent, so
  // the way back has to suit the new width.
  await page.viewport(412, 839);
  done.click();
  // Waits until the submission is left; the next line then checks that the list, and not the
  // assignment, is what came up.
  await vi.waitFor(() => expect(CoreNavigator.getCurrentPath()).not.toContain('/submission/'));
  expect(CoreNavigator.getCurrentPath()).toMatch(/submission$/);
});

it('the assignment knows that its list has sent the grades that waited', async () => {
  await logIn(demoSite, 'teacher');
  await open(`${Assignments.ESSAY}`);
  const findCount = (count: number): Promise<HTMLElement> =>
    findByText('addon-mod-assign-index ion-badge .sr-only', `Submissions that need grading: ${count}`);
  await findCount(18);
  const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
  const userId = demoSite.user('chiara').id;
  // Stores a grade on the device as if it had been given without a connection. Opening the list
  // sends it.
  await AddonModAssignOffline.submitGradingForm(id, userId, PRACTICE, 77, 0, false, '', false, {}, {});
  await open(`${Assignments.ESSAY}/submission`, { groupId: 0 });
  // Waits for the list to have people in it before going back, since the sync comes before they
  // are shown.
  await find('page-addon-mod-assign-submission-list core-user-avatar');
  await CoreNavigator.back();
  // One of the 18 has been graded by the sync, and the assignment page must have noticed it
  // without being reloaded by hand.
  await findCount(17);
});
