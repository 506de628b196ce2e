/*
 * Tests the directive through a small host component with a real link, so that inputs pass through
 * Angular's binding and transforms. The download and the loading modal are replaced, while reading
 * the activity is only watched and runs against the test courses. Since the click handler is
 * asynchronous, the tests wait for the modal to be dismissed before they check the calls.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreCourseProvider } from '../services/course';
import { CoreCourseHelperProvider } from '../services/course-helper';
import { useCourses } from '../testing';
import { CoreCourseDirectivesModule } from './directives.module';

/**
 * `courseId` is a plain attribute here and arrives as the text "2"; the tests expect the number 2.
 */
@Component({
  template: '<a core-course-download-module-main-file [moduleId]="moduleId" courseId="2" component="mod_page">Open</a>',
  imports: [CoreCourseDirectivesModule],
})
class TestComponent {
  moduleId?: string;
}

let download: ReturnType<typeof vi.fn>, getModule: ReturnType<typeof vi.fn>, dismiss: ReturnType<typeof vi.fn>;

beforeEach(async () => {
  await useCourses();
  dismiss = vi.fn();
  download = vi
    .spyOn(TestBed.inject(CoreCourseHelperProvider), 'downloadModuleAndOpenFile')
    .mockResolvedValue() as never;
  getModule = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getModule') as never;
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockResolvedValue({ dismiss } as never);
});

/** Clicks the element. Answers whether the click was left to other listeners. */
function click(moduleId?: string): { again: () => boolean } {
  const fixture = TestBed.createComponent(TestComponent);
  fixture.componentInstance.moduleId = moduleId;
  fixture.detectChanges();
  const link = (fixture.nativeElement as HTMLElement).querySelector('a')!;
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which only works on
  // a cancelable event.
  return { again: () => link.dispatchEvent(new MouseEvent('click', { cancelable: true })) };
}

test('opens the main file of an activity of which only the id is known, and reads it once', async () => {
  const { again } = click('211');
  expect(again()).toBe(false);
  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledOnce());
  again();
  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledTimes(2));
  // The first click keeps the record in the directive's `module`, so the second one downloads
  // without reading it again.
  expect(getModule).toHaveBeenCalledExactlyOnceWith(211, 2);
  expect(download.mock.lastCall).toEqual([
    expect.objectContaining({ id: 211 }),
    2,
    'mod_page',
    211,
    undefined,
    undefined,
    {},
  ]);
});

test('opens nothing without a valid id, and leaves the click alone without any', async () => {
  expect(click().again()).toBe(true);
  // The text "abc" passes the first check of the directive, so the click is taken and the modal
  // appears. It then converts to undefined, which ends the work before anything is read.
  click('abc').again();
  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledOnce());
  expect([getModule.mock.calls, download.mock.calls]).toEqual([[], []]);
});
