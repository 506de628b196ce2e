/*
 * Checks both tag areas from the site's HTML to their items. The course test uses handmade boxes,
 * and also renders the parsed items to check the visible text. The activity test takes its HTML
 * from the demo site.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreCourseComponentsModule, CoreCourseTagAreaComponent } from '../../components/components.module';
import { useCourses } from '../../testing';
import { CoreCourseTagAreaHandler } from './course-tag-area';
import { CoreCourseModulesTagAreaHandler } from './modules-tag-area';

/**
 * The first parameter is the whole attribute, so an empty text gives a box without a course id.
 */
const box = (id: string, name: string, category = ''): string =>
  `<div class="coursebox" ${id}>${name}${category}</div>`;
const NAME = '<h3 class="coursename"><a href="#">Art &amp; Design</a></h3>';
const CATEGORY = '<div class="coursecat">Category: <a href="#">R&amp;D</a></div>';

test('shows the courses that carry a tag, but none that cannot be opened', async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
  // The last three boxes must be dropped: one has no id, one has the id 0 and one has no course
  // name.
  const items = CoreCourseTagAreaHandler.parseContent(
    [
      box('data-courseid="7"', NAME, CATEGORY),
      box('data-courseid="8"', NAME),
      box('', NAME),
      box('data-courseid="0"', NAME),
      box('data-courseid="9"', CATEGORY),
    ].join(''),
  );
  expect(items).toEqual([
    { courseId: 7, courseName: 'Art & Design', categoryName: 'R&D' },
    { courseId: 8, courseName: 'Art & Design', categoryName: undefined },
  ]);

  const fixture = TestBed.createComponent(CoreCourseTagAreaComponent);
  fixture.componentRef.setInput('items', items);
  fixture.autoDetectChanges();
  const rows = (fixture.nativeElement as HTMLElement).querySelectorAll('ion-item');
  // The parsed category is just the link text "R&D", so the "Category: " in the row comes from the
  // component.
  expect(Array.from(rows, ({ textContent }) => textContent)).toEqual(['Art & DesignCategory: R&D', 'Art & Design']);
});

test('reads the activities that carry a tag', async () => {
  await useCourses();
  const [{ content }] = await CoreTag.getTagIndexPerArea(0, 'R&D', 1);
  expect(CoreCourseModulesTagAreaHandler.parseContent(content)[0]).toMatchObject({
    url: expect.stringContaining('/mod/') as string,
  });
});
