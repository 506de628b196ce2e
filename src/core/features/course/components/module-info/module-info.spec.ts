/*
 * Renders the top of an activity's page for activities of a demo course and checks which parts
 * appear. Each case changes some fields of a real entry from that course and some inputs, then
 * lists the names of the parts that it expects.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { useLoggedInSite } from '@/testing/demo-site';
import { BRIDGES, modulesOf } from '../../testing';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseModuleInfoComponent } from './module-info';

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useLoggedInSite('student', { schemas: [REMINDERS_SITE_SCHEMA] });
});

const availabilityinfo = 'Not available unless';
const description = 'Draw.';

// The conditions that keep users out appear only if showAvailabilityInfo is on, so the second case
// has them in its data but doesn't list them. The lock appears both for an activity that is hidden
// and for one that is closed to the user.
test.each<[string, Partial<CoreCourseModuleData>, Partial<CoreCourseModuleInfoComponent>, string[]]>([
  ['quiz', {}, { description }, ['completion', 'dates', 'text']],
  ['quiz', { availabilityinfo, dates: [] }, {}, ['completion']],
  [
    'quiz',
    { availabilityinfo, visible: 0 },
    { showAvailabilityInfo: true, hasDataToSync: true },
    ['lock', 'completion', 'dates', 'availability', 'warning'],
  ],
  // users mark this book as done themselves
  ['book', {}, {}, ['completion']],
  ['book', { uservisible: false }, {}, ['lock']],
  ['book', {}, { showManualCompletion: false }, []],
])('begins a %s with %o, %o: %j', async (type, more, inputs, parts) => {
  const [module] = await modulesOf(BRIDGES, type);
  const fixture = TestBed.createComponent(CoreCourseModuleInfoComponent);
  // The properties are assigned before the first change detection, so ngOnInit already finds the
  // module.
  Object.assign(fixture.componentInstance, { module: { ...module, ...more }, ...inputs });
  fixture.autoDetectChanges();
  const element = fixture.nativeElement as HTMLElement;
  const selectors = {
    lock: 'h1 ion-icon',
    completion: 'core-course-module-completion',
    dates: '.dates',
    availability: '.availability',
    text: '.box > core-format-text',
    warning: '.core-warning-card',
  };
  await vi.waitFor(() => {
    // The names come out in the order of the selectors above, so the expected lists have to follow
    // that order too.
    expect(
      Object.entries(selectors)
        .filter(([, selector]) => element.querySelector(selector))
        .map(([name]) => name),
    ).toEqual(parts);
  });
  // The lock and the warning don't count as content of the box. If they are the only parts, the
  // box must still exist but not be displayed.
  const hasBox = parts.some((part) => part !== 'lock' && part !== 'warning');
  await vi.waitFor(() => expect(getComputedStyle(element.querySelector('.box')!).display !== 'none').toBe(hasBox));
});
