/*
 * Checks which picture a course gets when images fail to load. The tests send error events to the
 * img element themselves, so they don't depend on a real download failing. The first test covers
 * the colour and the change to another course, the second the step from the course's image to its
 * first file.
 */
import { expect, test, vi } from 'vitest';
import type { CoreCoursesCourseToShow } from '@/core/features/courses/types';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';

test('shows the image of a course, and its colour once the image has failed', async () => {
  const { site } = await useLoggedInSite();
  const fileurl = `${site.getURL()}/nothing.svg`;
  class Page {
    course: CoreCoursesCourseToShow = { id: 23, overviewfiles: [{ filename: 'nothing.svg', fileurl }] };
  }
  const fixture = showTemplate('<core-course-image [course]="course"></core-course-image>', Page);
  const { course } = fixture.componentInstance;
  const element = (fixture.nativeElement as HTMLElement).querySelector('core-course-image')!;
  await vi.waitFor(() => expect(element.querySelector('img')).toBeTruthy());

  // Without tryFiles, the fallback also marks the course's files as failed, so the same address
  // can't come back through overviewfiles.
  element.querySelector('img')!.dispatchEvent(new Event('error'));
  await vi.waitFor(() => expect(element.className).toContain('course-color-3'));
  await fixture.whenStable();
  expect([
    element.querySelector('img'),
    element.querySelector('ion-icon')?.getAttribute('name'),
    course.courseimage,
  ]).toEqual([null, 'fas-graduation-cap', undefined]);

  const image = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
  // A new object is needed, because ngOnChanges doesn't run when a field of the old one changes.
  fixture.componentInstance.course = { id: 4, courseimage: URL.createObjectURL(image) };
  fixture.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect(element.querySelector('img')).toBeTruthy());
  expect(element.className).not.toContain('course-color');
});

test("tries the first of the course's files when asked to, but nothing twice", async () => {
  const { site } = await useLoggedInSite();
  const file = (name: string): string => `${site.getURL()}/${name}.svg`;
  // Holds a from the start, as the proxy sees writes and not the value that the record already
  // has.
  const tried = new Set([file('a')]);
  const record: CoreCoursesCourseToShow = {
    id: 23,
    courseimage: file('a'),
    overviewfiles: [{ filename: 'b.svg', fileurl: file('b') }],
  };
  class Page {
    /** It is not known how long the browser takes to give an image up, so the test watches what the component reads. */
    course = new Proxy(record, {
      set: (target, name, value: string | undefined) => {
        if (name === 'courseimage' && value) tried.add(value);
        return Reflect.set(target, name, value);
      },
    });
  }
  const element = showTemplate('<core-course-image tryFiles="true" [course]="course"></core-course-image>', Page)
    .nativeElement as HTMLElement;
  // Fails whichever image is shown at each attempt: a leads to b, and once b has failed too, the
  // icon appears.
  await vi.waitFor(() => {
    element.querySelector('img')?.dispatchEvent(new Event('error'));
    expect(element.querySelector('ion-icon')).toBeTruthy();
  });
  expect([...tried]).toEqual([file('a'), file('b')]);
});
