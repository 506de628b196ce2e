/*
 * Tests the single activity format with a small book component in place of a real activity. `show`
 * renders a course with one book called Emma and waits for the expected text, because the
 * component class is found asynchronously. One test then swaps the sections and refreshes; the
 * other has no component for the book and gets the fallback.
 */
import { Component, Input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreCourseModuleDelegateService } from '../../services/course-module-delegate';
import { useCourses } from '../../testing';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';
import {
  CoreCourseFormatSingleActivityComponent,
  CoreCourseFormatSingleActivityComponentModule,
} from './singleactivity-component';

@Component({ selector: 'test-book', template: 'Reading {{ module?.name }}' })
class BookComponent {
  /**
   * The instance is created inside the dynamic component, out of the test's reach, so the mock is
   * shared through the class.
   */
  static readonly doRefresh = vi.fn();
  @Input() module?: CoreCourseModuleData;
  readonly doRefresh = BookComponent.doRefresh;
}

const course = { id: 5, format: 'singleactivity' };
const holding = (name: string): CoreCourseSection[] => [
  {
    id: 1,
    name: '',
    summary: '',
    modules: [{ id: 42, name, modname: 'book', url: 'https://a.example', uservisible: true } as CoreCourseModuleData],
  },
];

beforeEach(async () => {
  // This has to come before anything is injected, since TestBed refuses to change its module
  // afterwards.
  TestBed.configureTestingModule({ imports: [CoreCourseFormatSingleActivityComponentModule] });
  await useCourses();
});

async function show(text: string) {
  const fixture = TestBed.createComponent(CoreCourseFormatSingleActivityComponent);
  const element = fixture.nativeElement as HTMLElement;
  fixture.componentRef.setInput('course', course);
  fixture.componentRef.setInput('sections', holding('Emma'));
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(element.textContent).toContain(text));
  return { fixture, element };
}

test('leaves the course to its activity, which stays when only completion has changed', async () => {
  vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'getMainComponent').mockResolvedValue(BookComponent);
  const { fixture, element } = await show('Reading Emma');
  // New sections hold a new record of the same activity. The component class stays, and only its
  // `module` input changes.
  fixture.componentRef.setInput('sections', holding('Ulysses'));
  await vi.waitFor(() => expect(element.textContent).toBe('Reading Ulysses'));

  const refresher = document.createElement('ion-refresher');
  // The third argument reports a completion change, which returns before the activity is reached.
  // The next call leaves it out, so exactly one refresh is recorded.
  await fixture.componentInstance.doRefresh(refresher, undefined, true);
  expect(BookComponent.doRefresh).not.toHaveBeenCalled();
  await fixture.componentInstance.doRefresh(refresher);
  expect(BookComponent.doRefresh.mock.calls).toEqual([[refresher]]);
});

test('shows the way into the browser for an activity that the app does not know', async () => {
  // `getMainComponent` is not replaced here and finds nothing for the book, so the unsupported
  // module component is shown.
  const { element } = await show('The app does not support this activity yet.');
  expect(element.textContent).toContain('Open in browser');
});
