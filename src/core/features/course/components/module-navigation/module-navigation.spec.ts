/*
 * Checks which activities the navigation bar offers before and after the current one, and how it
 * moves to them. The module and section functions build a small course, and show renders the bar
 * with it and waits until it has loaded. The spy on getSections is shared, so a test can give the
 * course other content afterwards and count the requests.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseProvider } from '../../services/course';
import { useCourses } from '../../testing';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseModuleNavigationComponent } from './module-navigation';

const COURSE = 5;
/**
 * The defaults describe an activity that the bar can go to: it has a URL, is on the course page
 * and is open to the user. Cases override just the field they are about.
 */
const module = (id: number, more: Partial<CoreCourseModuleData> = {}): CoreCourseModuleData => ({
  id,
  course: COURSE,
  section: 1,
  name: `Activity ${id}`,
  modname: 'quiz',
  modplural: 'Quizzes',
  modicon: '',
  indent: 0,
  visible: 1,
  visibleoncoursepage: 1,
  uservisible: true,
  url: 'https://demo.example',
  ...more,
});
const section = (
  id: number,
  modules: CoreCourseModuleData[],
  more: Partial<CoreCourseSection> = {},
): CoreCourseSection => ({ id, name: '', summary: '', modules, ...more });

let getSections: ReturnType<typeof vi.fn>;

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
});

/**
 * The current activity is given by its id alone, and the bar finds its place in the mocked
 * sections.
 */
async function show(currentModuleId: number, sections: CoreCourseSection[]) {
  getSections = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getSections').mockResolvedValue(sections) as never;
  const fixture = TestBed.createComponent(CoreCourseModuleNavigationComponent);
  const bar = fixture.componentInstance;
  Object.assign(bar, { courseId: COURSE, currentModuleId });
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(bar.loaded).toBe(true));
  return {
    bar,
    element: fixture.nativeElement as HTMLElement,
    // A function and not a fixed pair, because the neighbours may change after the bar has loaded
    // its data again.
    neighbours: () => [bar.previousModule?.id, bar.nextModule?.id],
  };
}

/**
 * The first two of these have to be skipped: one has no URL and the other isn't on the course
 * page. The third is closed to the user but still counts as a neighbour.
 */
const label = module(2, { url: undefined });
const stealth = module(3, { visibleoncoursepage: 0 });
const closed = module(42, { uservisible: false });

// In the second case, going forward from 1 passes over section 2, which is hidden, and section 3,
// which the user can't see. It ends at 42 in section 4, although that activity is closed.
// Undefined means that there is no neighbour on that side.
test.each([
  ['skips what has no page', 1, [section(1, [module(1), label, stealth, module(4)])], [undefined, 4]],
  [
    'skips sections that nobody sees',
    1,
    [
      section(1, [module(1)]),
      section(2, [module(5)], { hiddenbynumsections: 1 }),
      section(3, [module(6)], { uservisible: false }),
      section(4, [closed]),
    ],
    [undefined, 42],
  ],
  [
    'goes back to the last one of the section before',
    7,
    [section(1, [module(5), module(6)]), section(2, [module(7)])],
    [6, undefined],
  ],
])('%s', async (_, current, sections, expected) => {
  expect((await show(current, sections)).neighbours()).toEqual(expected);
});

test('opens the preview of an activity that is closed to the user, in place of this one', async () => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  const last = section(4, [closed]);
  const { bar } = await show(1, [section(1, [module(1)]), last]);
  // Without an argument it goes forward. Activity 42 isn't open to the user, so the path leads to
  // its preview, which gets the module and its section as parameters.
  await bar.goToActivity();
  expect(navigate).toHaveBeenCalledWith(`course/${COURSE}/42/module-preview`, {
    replace: true,
    animationDirection: 'forward',
    params: { module: closed, section: last },
  });
  // Activity 1 is the first one, so going back finds nothing and has to end in an error message.
  await bar.goToActivity(false);
  expect(showError).toHaveBeenCalledWith('core.course.previousactivitynotfound', true);
});

test('looks again for what was not there when something in the course was completed', async () => {
  const first = section(1, [module(1)]);
  const { element, neighbours } = await show(1, [first]);
  expect(element.classList).toContain('empty');
  // The course now has a section before the first one, so activity 9 should become the previous
  // neighbour of activity 1.
  getSections.mockResolvedValue([section(0, [module(9)]), first]);
  // The event for course 7 must be ignored. Only the one for the bar's own course makes it load
  // the sections again.
  CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId: 7 });
  CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId: COURSE });
  await vi.waitFor(() => expect(neighbours()).toEqual([9, undefined]));
  // Two calls are the first load and one reload. A third would mean that the event of the other
  // course had been followed too.
  expect([getSections.mock.calls.length, element.classList.contains('empty')]).toEqual([2, false]);
});
