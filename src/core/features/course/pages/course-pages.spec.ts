/*
 * Drives the course pages in a test router against a demo site, from the address to the drawn
 * activities, and checks two pieces of completion logic without any page. Before each page test
 * the routes, the demo site, the databases and a student login are set up. A test then navigates,
 * waits with arrive until the contents are drawn, and acts through events, spies or changes to the
 * demo site's data. The tests after the describe block call getNewProgress and
 * createCompletionUpdater directly.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { ACTION_PROGRESS_CHANGED, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { ageAnswers, holdAnswers, logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../constants';
import {
  COURSE_CONTENTS_TAB,
  CoreCourseIndexRoutingModule,
  matchCoursePages,
  routeAboveContents,
} from '../course-routing.module';
import { CoreCourse, CoreCourseProvider } from '../services/course';
import { CoreCourseFormatDelegate } from '../services/course-format-delegate';
import { CoreCourseHelperProvider } from '../services/course-helper';
import { CoreCourseModuleDelegateService } from '../services/course-module-delegate';
import { CoreCourseOptionsDelegateService } from '../services/course-options-delegate';
import { COURSE_SCHEMAS } from '../services/database';
import { BRIDGES, useCourses } from '../testing';
import type { CoreCourseModuleCompletionData } from '../types';
import { createCompletionUpdater } from './contents/sections';
import { toggleManualCompletion } from '../classes/manual-completion';
import { getNewProgress } from '../classes/progress';

const { COMPLETION_COMPLETE, COMPLETION_INCOMPLETE } = CoreCourseCompletionState;
/**
 * A manual completion of activity 203, marked as done. By default nothing else depends on the
 * mark, as valueused is false, so a test only names what differs. Since more is spread last, even
 * a key given as undefined replaces its default, which the progress table at the end relies on.
 */
const completion = (more: Partial<CoreCourseModuleCompletionData> = {}): CoreCourseModuleCompletionData => ({
  cmid: 203,
  courseId: BRIDGES,
  state: COMPLETION_COMPLETE,
  timecompleted: 0,
  valueused: false,
  tracking: CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL,
  ...more,
});

describe('a course', () => {
  const PATH = `/main/home/course/${BRIDGES}`;
  let demoSite: DemoSite, app: ReturnType<typeof usePages>;

  beforeEach(async () => {
    const contents = async () => (await import('../course-contents-lazy.module')).CoreCourseContentsLazyModule;
    // Angular refuses to change the test module once something has been injected from it, so this
    // comes before the helpers. The contents tab gets its real module, while grades is an empty
    // route of which only the address matters.
    TestBed.configureTestingModule({
      imports: [
        CoreCourseIndexRoutingModule.forChild([
          { path: COURSE_CONTENTS_TAB, loadChildren: contents },
          { path: 'grades', children: [] },
        ]),
      ],
    });
    demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
    const loadChildren = async () => (await import('../course-lazy.module')).CoreCourseLazyModule;
    // The router tries these in order, so the route for post is only tried when the matcher before
    // it doesn't lead to a page.
    const children = [
      { matcher: matchCoursePages, loadChildren },
      routeAboveContents([{ path: 'post', children: [] }]),
    ];
    app = usePages([{ path: 'main/home', children }]);
    await initializeDatabases();
    await logIn(demoSite, 'student');
  });

  // Ionic keeps the page underneath in the document and marks it with ion-page-hidden. Without the
  // :not part, a course opened on top of itself would count the rows of both copies.
  const rows = (): NodeListOf<Element> =>
    document.querySelectorAll('.ion-page:not(.ion-page-hidden) core-course-module');
  // Resolves once the address ends with the contents tab and at least one activity is drawn. Both
  // are checked because the address can be right while the sections are still being read.
  const arrive = (path: string): Promise<void> =>
    vi.waitFor(() => {
      expect(CoreNavigator.getCurrentPath()).toBe(`${path}/${COURSE_CONTENTS_TAB}`);
      expect(rows().length).toBeGreaterThan(0);
    });

  it('opens by its address alone, and once more on top of itself', async () => {
    await CoreNavigator.navigate(PATH);
    await arrive(PATH);
    // Only the address was passed, with no course object, so the page had to find this title by
    // itself.
    expect(document.querySelector('h1')!.textContent).toContain('Bridges and how they stand');

    // The course is on top already, so its second page gets an address with deep before the id.
    // Both index pages stay in the document, and the plain address then has a route depth of 2.
    await CoreCourseFormatDelegate.openCourse({ id: BRIDGES, fullname: 'Bridges' });
    await arrive(`/main/home/course/deep/${BRIDGES}`);
    expect([document.querySelectorAll('page-core-course-index').length, CoreNavigator.getRouteDepth(PATH)]).toEqual([
      2, 2,
    ]);
    // a course may consist of a forum
    expect(await CoreNavigator.navigate('post')).toBe(true);
  });

  // Each row holds a label, the address to open and the route parameters. In the first the address
  // is the bare course and selectedTab has to lead to grades; in the second the address alone
  // names the tab.
  it.each([
    ['name', PATH, { course: { id: BRIDGES }, selectedTab: 'grades' }],
    ['address, as after a reload', `${PATH}/grades`, {}],
  ])('begins with the tab that was asked for by its %s', async (_, path, params) => {
    // These two tabs and the contents tab make the 3 that are expected below.
    vi.spyOn(TestBed.inject(CoreCourseOptionsDelegateService), 'getHandlersToDisplay').mockResolvedValue(
      ['participants', 'grades'].map((page) => ({
        name: page,
        priority: 0,
        prefetch: vi.fn(),
        data: { title: page, page },
      })),
    );
    await CoreNavigator.navigate(path, { params });
    await vi.waitFor(() =>
      expect([document.querySelectorAll('[role=tab]').length, CoreNavigator.getCurrentPath()]).toEqual([
        3,
        `${PATH}/grades`,
      ]),
    );

    // Neither event may move the page: the first is for another course, and the second names a tab
    // that isn't among the three. The wait gives a wrong change time to happen, since there is no
    // sign to wait for when nothing should change.
    CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { courseId: 3 });
    CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { courseId: BRIDGES, name: 'notes' });
    await CoreUtils.wait(100);
    expect(CoreNavigator.getCurrentPath()).toBe(`${PATH}/grades`);
    CoreCourse.selectCourseTab();
    await arrive(PATH);
  });

  it('that turns out to be closed takes nobody back who has left its page already', async () => {
    // Stays open until the test rejects it, so the page can be destroyed while it is still waiting
    // for its course.
    const reading = new CorePromisedValue<never>();
    const getCourse = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'getCourse').mockReturnValue(reading);
    const back = vi.spyOn(TestBed.inject(CoreNavigatorService), 'back');
    await CoreNavigator.navigate(PATH);
    await vi.waitFor(() => expect(getCourse).toHaveBeenCalled());
    // The page has to go before the refusal arrives. The tick afterwards lets the handlers of the
    // rejection run; without it the spy would be checked before they had a chance to call back.
    app.destroy();
    reading.reject(new Error('Closed'));
    await CoreUtils.nextTick();
    expect(back).not.toHaveBeenCalled();
  });

  it('knows what was done elsewhere with activities that are not shown for now', async () => {
    // The activities share this one spy, so a single call would show that the data of an activity
    // was dropped while its section was merely out of sight.
    const onDestroy = vi.fn();
    vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'getModuleDataFor').mockImplementation(
      async (_, { name: title }) => ({ title, onDestroy }),
    );
    await CoreNavigator.navigate(PATH);
    await arrive(PATH);
    // this is another record of the same activity, as its own page has one
    const { id, section, completiondata } = await CoreCourse.getModule(203, BRIDGES);
    await toggleManualCompletion(completiondata!);
    // Goes to section 22 and then to the activity's own section. The id of the wrapper tells which
    // section is drawn, and waiting for it keeps the second event from overtaking the first.
    for (const sectionId of [22, section]) {
      CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { courseId: BRIDGES, sectionId });
      await vi.waitFor(() =>
        expect(document.querySelector('.core-course-module-list-wrapper')?.id).toBe(String(sectionId)),
      );
    }
    // The state is read after the toggle, so the expected label doesn't depend on how the demo
    // site began.
    const text = completiondata!.state ? 'Done' : 'Mark as done';
    await vi.waitFor(() =>
      expect(document.querySelector(`#core-course-module-${id} .chip`)?.textContent?.trim()).toBe(text),
    );
    expect(onDestroy).not.toHaveBeenCalled();
  });

  it('shows how much is done when the site has completed an activity', async () => {
    await CoreNavigator.navigate(PATH);
    await arrive(PATH);
    const update = { action: ACTION_PROGRESS_CHANGED, courseId: BRIDGES, progress: 77 } as const;
    // The 77 comes with the event; nothing in the demo site's data is changed.
    CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, update, CoreSites.getCurrentSiteId());
    await vi.waitFor(() => expect(document.querySelector('core-progress-bar')?.textContent).toContain('77'));
  });

  it('is read again only when something depends on what was marked', async () => {
    const getSections = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getSectionsObservable');
    const getStatus = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getActivitiesCompletionStatus');
    await CoreNavigator.navigate(PATH);
    await arrive(PATH);
    // Spied on only now, and getSections is counted from here, so the requests of the first load
    // stay out of the differences below.
    const invalidate = vi.spyOn(TestBed.inject(CoreCoursesProvider), 'invalidateUserCourses');
    const calls = getSections.mock.calls.length;

    const [first] = rows();
    // Here valueused is false, so neither the user's courses nor the sections are read again. The
    // same event with true must cause exactly one of each.
    CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion: completion() });
    await CoreUtils.wait(50);
    expect([invalidate.mock.calls.length, getSections.mock.calls.length - calls]).toEqual([0, 0]);
    CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion: completion({ valueused: true }) });
    await vi.waitFor(() =>
      expect([invalidate.mock.calls.length, getSections.mock.calls.length - calls]).toEqual([1, 1]),
    );
    // the completion came together with the sections
    expect(getStatus).not.toHaveBeenCalled();
    // The row taken before the second read is still in the document, so reading again didn't
    // rebuild it.
    await vi.waitFor(() =>
      expect([document.contains(first), !!document.querySelector('core-course-module-completion')]).toEqual([
        true,
        true,
      ]),
    );
  });

  it('shows what is stored, and puts what the site has now in its place', async () => {
    await CoreNavigator.navigate(PATH);
    await arrive(PATH);
    await ageAnswers(CoreSites.getRequiredCurrentSite());
    const getNames = (): (string | undefined)[] =>
      [...rows()].map((row) => row.querySelector('.item-heading')?.textContent?.trim());
    const [name] = getNames();
    // The first row's name leads to its section in the demo site. Changing these objects changes
    // what the site answers from now on, while the app still holds the earlier answer.
    const section = demoSite.courses
      .find(({ id }) => id === BRIDGES)!
      .sections.find(({ modules }) => modules[0]?.name === name)!;
    const [activity] = section.modules;
    activity.name = 'Something else';
    section.modules.push({ ...activity, id: 9999, name: 'Something new' });
    // With the answers held back, the old name can only come from storage until release is called.
    const { release } = holdAnswers(demoSite);

    await CoreCourseFormatDelegate.openCourse({ id: BRIDGES, fullname: 'Bridges' });
    await arrive(`/main/home/course/deep/${BRIDGES}`);
    await vi.waitFor(() => expect(getNames()).toContain(name));
    const before = [...rows()];
    release();
    await vi.waitFor(() => expect(getNames()).toEqual(expect.arrayContaining(['Something else', 'Something new'])));
    // the rows that existed before are still the same elements
    expect([...rows()].slice(0, before.length)).toEqual(before);
  });
});

// With four activities, 50 per cent means two done: one more gives 3 of 4, or 75, and one less
// gives 1 of 4, or 25. The rows with 100 and 10 show that the result stays within 0 and 100. It is
// undefined when other things depend on the mark, when that isn't known, or when the completion
// belongs to another course.
test.each([
  [50, {}, 75],
  [50, { state: COMPLETION_INCOMPLETE }, 25],
  [100, {}, 100],
  [10, { state: COMPLETION_INCOMPLETE }, 0],
  [50, { valueused: true }, undefined],
  [50, { valueused: undefined }, undefined],
  [50, { courseId: 3 }, undefined],
])('the progress of a course with four activities to do, from %i with %o: %s', (progress, more, expected) => {
  // Five modules, but the one with tracking 0 has nothing to complete, which leaves four.
  const modules = [1, 1, 2, 0, 2].map((tracking) => ({ completion: tracking }));
  expect(getNewProgress({ id: BRIDGES, progress }, completion(more), [{ modules }] as never)).toBe(expected);
});

test('what is stored of completion is read again once, some time after the last change', async () => {
  await useCourses();
  const getSections = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getSections').mockResolvedValue([]);
  vi.useFakeTimers();
  const update = createCompletionUpdater(BRIDGES, () => true);
  update();
  vi.advanceTimersByTime(20000);
  // This second change comes at 20,000 ms and starts the wait of 30,000 ms again. The first wait
  // would have ended at 30,000, yet nothing may be read up to 49,999, and the only read comes at
  // 50,000.
  update();
  vi.advanceTimersByTime(29999);
  const early = getSections.mock.calls.length;
  vi.advanceTimersByTime(1);
  // The real clock returns before the check, so a failure here can't leave time standing still for
  // later tests.
  vi.useRealTimers();
  expect([early, getSections.mock.calls.length]).toEqual([0, 1]);
});
