/*
 * Tests which sections of a course the format component shows and selects, and how it reacts to
 * new data, visits and links. The helpers build sections with predictable ids and render the
 * component with a default course, and each test then compares the selected or shown sections by
 * id. As visits and links arrive through stored views and events, the order of the steps within a
 * test matters.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourse } from '../../services/course';
import { useCourses } from '../../testing';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseFormatComponent } from './course-format';
import type { CoreCourseSectionToDisplay } from './types';

/**
 * Its id of -2 is what the tests expect when no single section is selected.
 */
const ALL: CoreCourseSectionToDisplay = { id: -2, name: 'All sections', summary: '', hasContent: true, modules: [] };

/** A section with some activities. Their ids begin with ten times the number of the section. */
function section(number: number, size = 1, more: Partial<CoreCourseSectionToDisplay> = {}): CoreCourseSectionToDisplay {
  // Section 1 with two activities gets the ids 10 and 11, while the section itself has the id 101.
  const modules = Array.from(
    { length: size },
    (_, index) => ({ id: number * 10 + index, course: 5, visible: 1, modname: 'page' }) as CoreCourseModuleData,
  );
  // The extra properties come last, so they can replace any of these, even the id.
  return {
    id: 100 + number,
    section: number,
    name: `Section ${number}`,
    summary: '',
    visible: 1,
    hasContent: true,
    modules,
    ...more,
  };
}

async function show(sections: CoreCourseSectionToDisplay[], inputs: Partial<CoreCourseFormatComponent> = {}) {
  const fixture = TestBed.createComponent(CoreCourseFormatComponent);
  const { componentInstance: format } = fixture;
  // Further inputs replace the defaults as a whole: a test that gives its own course has to repeat
  // the id and the format. They are set before the first rendering, so the component starts with
  // all of them.
  Object.entries({ course: { id: 5, fullname: 'Arches', format: 'topics', marker: 0 }, sections, ...inputs }).forEach(
    ([name, value]) => fixture.componentRef.setInput(name, value),
  );
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(format.loaded).toBe(true));
  return { fixture, format };
}

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
});

// Sections are added to the first step whole. With 3, 4 and 5 activities all three fit and nothing
// is left; a section of 12 fills the step alone, so the one with 2 has to wait.
test.each([
  [[3, 4, 5], 3, false],
  [[12, 2], 1, true],
])('all sections, with %j activities: the first step shows %i', async (sizes, shown, canLoadMore) => {
  const { format } = await show([ALL, ...sizes.map((size, index) => section(index, size))]);
  // One is subtracted for the entry of all sections, which leads the list.
  expect([format.shownSections.length - 1, format.canLoadMore]).toEqual([shown, canLoadMore]);
});

test('what was shown of all sections is still there when they are loaded again', async () => {
  const sections = [ALL, section(0, 12), section(1, 12), section(2, 12)];
  const { fixture, format } = await show(sections);
  format.showMoreActivities();
  // Copies have the same ids but are new objects, so the check with toBe can tell that the new
  // data has arrived.
  const renewed = sections.map((old) => ({ ...old }));
  fixture.componentRef.setInput('sections', renewed);
  await vi.waitFor(() => expect(format.shownSections[1]).toBe(renewed[1]));
  // The entry of all sections and two sections of 12 activities; the third section is still to
  // come.
  expect([format.shownSections.length, format.canLoadMore]).toEqual([3, true]);
});

/**
 * The ids are -2, 100, 101 and 102, and the user can't enter the last one.
 */
const LIST = [ALL, section(0), section(1), section(2, 1, { uservisible: false })];
// The last value is the id of the section expected to be selected. A request for a closed section
// falls back to all sections, and so does one in a course with a single section, where there is
// nothing to choose.
test.each([
  ['by number', LIST, { initialSectionNumber: 0 }, 100],
  ['by id', LIST, { initialSectionId: 101 }, 101],
  ['an id of 0 is none', LIST, { initialSectionId: 0 }, -2],
  ['a closed one', LIST, { initialSectionNumber: 2 }, -2],
  ['no choice', LIST.slice(0, 2), { initialSectionNumber: 0 }, -2],
  ['highlighted by the teacher', LIST, { course: { id: 5, format: 'topics', marker: 1 } }, 101],
])('the first section, %s', async (_, sections, inputs, id) => {
  expect((await show(sections, inputs)).format.selectedSection?.id).toBe(id);
});

test('the neighbours of a section are those that can be entered, but never the first of the list', async () => {
  const { format } = await show([...LIST, section(3)], { initialSectionNumber: 1 });
  // From 101 the next is 103, as 102 is closed to the user.
  expect([format.previousSection?.id, format.nextSection?.id]).toEqual([100, 103]);
  format.sectionChanged(format.previousSection!);
  // Before section 0 there is only the entry of all sections, which doesn't count as a neighbour.
  expect([format.previousSection?.id, format.nextSection?.id]).toEqual([undefined, 101]);
});

test('who goes to the next section with the keyboard goes on from its beginning', async () => {
  const { fixture } = await show([...LIST, section(3)], { initialSectionNumber: 1 });
  const element = fixture.nativeElement as HTMLElement;
  const next = await vi.waitUntil(() => element.querySelector<HTMLElement>('.next'));
  // The button needs the focus before the click, as it would have with the keyboard.
  next.focus();
  next.click();
  await vi.waitFor(() => expect(document.activeElement?.textContent?.trim()).toBe('Section 3'));
});

test('goes where the user has been last, and where links lead, in this course only', async () => {
  await CoreCourse.storeModuleViewed(5, 10, { timeaccess: 1000 });
  const { fixture, format } = await show(LIST);
  const selected = (): number | undefined => format.selectedSection?.id;
  // Activity 10, viewed before the page was opened, is in section 1.
  expect(selected()).toBe(101);

  const view = (cmId: number, timeaccess: number, courseId = 5): Promise<void> =>
    CoreCourse.storeModuleViewed(courseId, cmId, { timeaccess });
  // Older than the visit at 1000, so the activity is marked as viewed but the selection stays. The
  // next view is newer but belongs to course 6.
  await view(0, 900);
  await view(0, 2000, 6);
  expect([selected(), format.viewedModules.has(0)]).toEqual([101, true]);
  await view(0, 2000);
  expect(selected()).toBe(100);

  // Neither of these two events may move the selection: the first is for another course, the
  // second for another tab.
  CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { name: '', sectionId: 101, courseId: 6 });
  CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { name: 'CoreGrades', sectionId: 101 });
  expect(selected()).toBe(100);
  CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { name: '', sectionNumber: 1, courseId: 5 });
  expect(selected()).toBe(101);

  const renewed = LIST.map((old) => ({ ...old }));
  fixture.componentRef.setInput('sections', renewed);
  // The selection is carried over to the new object of the same section, which is third in the
  // list.
  await vi.waitFor(() => expect(format.selectedSection).toBe(renewed[2]));
});

// The activity 40 is in a section with the id -1. Viewing it changes the selection neither at the
// start nor after the user has chosen a section.
test('an activity that stands on no course page leaves the user where they are', async () => {
  const stealth = section(4, 1, { id: -1 });
  await CoreCourse.storeModuleViewed(5, 40, { timeaccess: 1000, sectionId: -1 });
  const { format } = await show([...LIST, stealth]);
  expect(format.selectedSection?.id).toBe(-2);
  format.sectionChanged(LIST[1]);
  await CoreCourse.storeModuleViewed(5, 40, { timeaccess: 2000, sectionId: -1 });
  expect(format.selectedSection?.id).toBe(100);
});

test('an empty course says so', async () => {
  const { fixture } = await show([]);
  await vi.waitFor(() =>
    expect((fixture.nativeElement as HTMLElement).textContent).toContain('There is nothing here yet.'),
  );
});
