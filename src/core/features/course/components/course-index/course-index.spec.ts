/*
 * Checks which section the course index opens, what a tap on a section's toggle draws, and how the
 * site's release and the completion settings change what is listed. `show` fakes the release,
 * renders the index for a test course and waits until it has loaded; the tests then read the
 * section entries and the DOM that it returns.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreSites } from '@/core/services/sites';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { CoreCourse } from '../../services/course';
import { BRIDGES, useCourses } from '../../testing';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseCourseIndexComponent } from './course-index';

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
});

async function show(release: string, more: Partial<CoreCoursePageCourse> = {}) {
  // Has to be in place before the component starts, as it filters the activities by release while
  // it loads. The numeric comparison puts 4.10 after 4.2.
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'isVersionGreaterEqualThan').mockImplementation(
    (since) => release.localeCompare(String(since), undefined, { numeric: true }) >= 0,
  );
  const sections = await CoreCourse.getSections(BRIDGES);
  const fixture = TestBed.createComponent(CoreCourseCourseIndexComponent);
  const inputs = { course: { id: BRIDGES, format: 'topics', marker: 1, enablecompletion: true, ...more }, sections };
  // The inputs must be set before the first change detection: ngOnInit reads them once and closes
  // the modal if one is missing.
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  // `loaded` only turns true after the delay for the modal's animation, so this polls for it.
  await vi.waitFor(() => expect(fixture.componentInstance.loaded).toBe(true));
  await fixture.whenStable();
  const [general, beams] = fixture.componentInstance.sectionsToRender;
  return { index: fixture.componentInstance, element: fixture.nativeElement as HTMLElement, general, beams, fixture };
}

test('opens at the current section, and shows what is done there', async () => {
  const { element, general, beams, fixture } = await show('4.2');
  expect([general.expanded, beams.expanded, beams.highlighted]).toEqual([false, true, true]);
  expect(beams.modules.map(({ indented }) => indented)).toContain(true);
  expect(element.querySelector('#core-course-index-section-21 ion-icon[aria-label="Done"]')).not.toBeNull();

  element.querySelector<HTMLElement>('[aria-controls="core-course-index-section-20"]')!.click();
  await fixture.whenStable();
  expect(element.querySelectorAll('#core-course-index-section-20 ion-item')).toHaveLength(general.modules.length);
});

// The first case differs by release, the other two each switch off one completion setting.
// Activity 202 is listed from 4.2 on only.
test.each([
  ['4.1', {}, false, true],
  ['4.2', { showcompletionconditions: false }, true, false],
  ['4.2', { completionusertracked: false }, true, false],
])('release %s, %o: lists texts: %s, shows completion: %s', async (release, more, hasTexts, hasCompletion) => {
  const { general, beams } = await show(release, more);
  expect(general.modules.some(({ id }) => id === 202)).toBe(hasTexts);
  expect(beams.modules.some(({ completionStatus }) => completionStatus !== undefined)).toBe(hasCompletion);
});
