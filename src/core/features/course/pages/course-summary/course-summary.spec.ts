import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SiteRefusal } from '../../../../../../demo-site/refusal';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreEnrolAction, CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import type { CoreEnrolMethodRecord } from '@/core/features/enrol/types';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { ActionSheetController } from '@/core/ionic';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCourseHelperProvider } from '../../services/course-helper';
import { COURSE_SCHEMAS } from '../../services/database';
import { BRIDGES } from '../../testing';
import { CoreCourseSummaryPage } from './course-summary';

/** A course in which the student isn't enrolled. */
const NIGHT = 4;
let demoSite: DemoSite, app: ComponentFixture<unknown>, openCourse: ReturnType<typeof vi.fn>;
/**
 * The registered handlers pass their calls to these two mocks, so a test decides with a resolved
 * value whether enrolling or guest access succeeds.
 */
const enrol = vi.fn<(method: CoreEnrolMethodRecord) => Promise<boolean>>();
const validateAccess = vi.fn<(method: CoreEnrolMethodRecord) => Promise<boolean>>();

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [...COURSE_SCHEMAS, REMINDERS_SITE_SCHEMA] });
  app = usePages([
    {
      path: 'course/:courseId/summary',
      loadChildren: async () => (await import('../../course-summary-lazy.module')).CoreCourseSummaryLazyModule,
    },
  ]);
  await initializeDatabases();
  const site = await logIn(demoSite, 'student');
  const handler = { isEnabled: async () => true };
  CoreEnrolDelegate.registerHandler({
    ...handler,
    name: 'self',
    type: 'self',
    enrolmentAction: CoreEnrolAction.SELF,
    enrol,
  } as never);
  CoreEnrolDelegate.registerHandler({
    ...handler,
    name: 'guest',
    type: 'guest',
    enrolmentAction: CoreEnrolAction.GUEST,
    validateAccess,
    // Guest access is possible in principle, and validateAccess decides later whether it is
    // granted. The page asks this only when it can't read the course in another way.
    canAccess: async () => ({ canAccess: true }),
  } as never);
  // The event and the wait come after both registrations, so the delegate has taken up the two
  // methods before a page asks for them.
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await CoreEnrolDelegate.whenHandlersUpdated();
  // Answers without opening anything; its calls show whether the page would have gone to the
  // course, and with which options.
  openCourse = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'openCourse').mockResolvedValue() as never;
});
// A test that fails while time is faked would otherwise leave the clock standing for the next one.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Waits for dataLoaded, which the page sets at the end of loading, so its fields are settled when
 * a test goes on. Until the page exists the query finds nothing, the expectation fails, and
 * waitFor tries again.
 */
async function open(courseId: number): Promise<CoreCourseSummaryPage> {
  await CoreNavigator.navigate(`/course/${courseId}/summary`);
  return vi.waitFor(() => {
    const page = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreCourseSummaryPage);
    expect(page?.componentInstance).toMatchObject({ dataLoaded: true });
    return page.componentInstance as CoreCourseSummaryPage;
  });
}

/**
 * Cards are read as well as buttons, so a notice in the footer would appear as one more text and
 * fail the comparisons.
 */
const footer = (): string[] =>
  Array.from(
    (app.nativeElement as HTMLElement).querySelectorAll('ion-footer :is(ion-button, ion-card)'),
    ({ textContent }) => textContent.trim(),
  );

test.each([
  [BRIDGES, ['View course']],
  [NIGHT, ['Enrol me', 'View course']],
])('course %i offers %j', async (courseId, buttons) => {
  await open(courseId);
  await vi.waitFor(() => expect(footer()).toEqual(buttons));
});

test('does not say that nobody can enrol when it could not find out', async () => {
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  demoSite.failures.push({
    functionName: 'core_enrol_get_course_enrolment_methods',
    refusal: new SiteRefusal('dberror', 'Busy'),
  });
  const page = await open(NIGHT);
  // The failed request leaves knowsEnrolments false, so there is neither an enrol button nor a
  // notice. View course is there all the same, because access was settled before the ways to enrol
  // were asked for.
  await vi.waitFor(() => expect([showError.mock.calls.length, footer()]).toEqual([1, ['View course']]));
  await page.refreshData();
  // The refresh was called from the test and not by a click, so the view is brought up to date by
  // hand.
  app.detectChanges();
  expect(footer()).toEqual(['Enrol me', 'View course']);
});

/**
 * Enrols the student, but the site only lists the new course when it is asked a second time. Answers spies that count
 * the requests and the events.
 */
async function enrolSlowly(page: CoreCourseSummaryPage) {
  const updated = vi.fn();
  const getUserCourse = vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getUserCourse');
  CoreEvents.on(EVENT_MY_COURSES_UPDATED, updated);
  enrol.mockResolvedValue(true);
  // The first lookup, right after enrolling, fails, and the later ones find the course.
  getUserCourse
    .mockRejectedValueOnce(new Error('Not yet'))
    .mockResolvedValue({ id: NIGHT, fullname: 'Cities at night', shortname: 'NIGHT' });
  // Only timeouts and the date are faked, so promises still settle by themselves. This comes
  // before enrolMe, or its wait would run on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  // Handed out without being awaited, so a test can look at the page or leave it before the
  // enrolment ends.
  const enrolled = page.enrolMe();
  await vi.waitFor(() => expect(getUserCourse).toHaveBeenCalledOnce());
  return { updated, getUserCourse, enrolled };
}

test('enrols, waits until the site lists the course, and opens it in place of the summary', async () => {
  const page = await open(NIGHT);
  const { updated, enrolled } = await enrolSlowly(page);
  // While the page waits for the site it counts as loading again.
  expect([page.dataLoaded, enrol.mock.lastCall?.[0].type]).toEqual([false, 'self']);
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await enrolled;
  expect(updated.mock.calls).toMatchObject([[{ courseId: NIGHT, action: 'enrol' }]]);
  expect(openCourse).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: NIGHT }), {
    replace: true,
    params: { isGuest: false },
  });
});

// A destroyed page stops waiting, so it makes the failed lookup and the one of the reload: 2. A
// page that was merely left goes on waiting and looks once more before the reload: 3. Either way
// the lists of courses are told once and the course stays closed.
test.each([
  ['ngOnDestroy', 2],
  ['ionViewWillLeave', 3],
] as const)('leaves a user alone who has gone elsewhere meanwhile (%s)', async (leave, tries) => {
  const page = await open(NIGHT);
  const { updated, getUserCourse, enrolled } = await enrolSlowly(page);
  page[leave]();
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  await enrolled;
  // the page also reads the course when it loads again
  expect([getUserCourse.mock.calls.length, updated.mock.calls.length, openCourse.mock.calls.length]).toEqual([
    tries,
    1,
    0,
  ]);
});

test('tells the lists of courses when the user was enrolled elsewhere', async () => {
  const page = await open(NIGHT);
  const updated = vi.fn();
  CoreEvents.on(EVENT_MY_COURSES_UPDATED, updated);
  // The student still isn't enrolled, so this refresh has nothing to tell.
  await page.refreshData();
  expect(updated).not.toHaveBeenCalled();
  vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getUserCourse').mockResolvedValue({
    id: NIGHT,
    fullname: 'Cities at night',
    shortname: 'NIGHT',
  });
  // The first of these refreshes finds the enrolment and sends the event. The second finds
  // isEnrolled set already, so there is one event and not two.
  await page.refreshData();
  await page.refreshData();
  expect(updated.mock.calls).toMatchObject([[{ courseId: NIGHT, action: 'enrol' }]]);
});

test('lets a guest in once the method has agreed', async () => {
  // The student's own courses don't include this one and reading it directly fails, so only the
  // guest method can give access. The second spy makes openCourse ask that method instead of
  // entering at once.
  vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getCourse').mockRejectedValue(new Error('No access'));
  vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'userHasAccessToCourse').mockResolvedValue(false);
  const page = await open(NIGHT);
  expect([page.isEnrolled, page.canAccessCourse, page.useGuestAccess]).toEqual([false, true, true]);
  // Declines once and agrees from then on, so the first openCourse has to stop and the second
  // enters as a guest.
  validateAccess.mockResolvedValueOnce(false).mockResolvedValue(true);
  await page.openCourse();
  expect(openCourse).not.toHaveBeenCalled();
  await page.openCourse();
  expect(openCourse).toHaveBeenCalledWith(expect.anything(), { replace: false, params: { isGuest: true } });
  // In a panel openCourse returns at once, so the count stays at 1.
  page.isModal = true;
  await page.openCourse();
  expect(openCourse).toHaveBeenCalledOnce();
});

test('offers a choice when there are several ways in, and none when only the browser is left', async () => {
  const page = await open(NIGHT);
  // The sheet is never drawn; its buttons are read from the argument of create.
  const create = vi
    .spyOn(TestBed.inject(ActionSheetController), 'create')
    .mockResolvedValue({ present: vi.fn() } as never);
  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockRejectedValue(new Error('No'));
  // One self enrolment and the browser make two ways, so a sheet is needed. Once the list is
  // emptied below, only the browser is left and its question comes directly; it is rejected here,
  // so no browser opens.
  page.hasBrowserEnrolments = true;
  await page.enrolMe();
  expect(create.mock.lastCall?.[0]?.buttons).toMatchObject([
    { text: 'Self enrolment (Student)' },
    { text: 'Enrol in your browser' },
    { role: 'cancel' },
  ]);
  page.selfEnrolInstances = [];
  await page.enrolMe();
  expect([create.mock.calls.length, confirm.mock.calls.length]).toEqual([1, 1]);
});
