/*
 * Checks one row of a course's list of activities, as drawn by the real component. Every test
 * builds a row from the same plain record with a few changes, and then looks for elements, counts
 * the calls of mocked handlers, or changes the data afterwards. Covered are the choice between two
 * looks of the completion, the status of the download, hidden and restricted activities, late
 * changes by the handler, and the release of its data. No page with course contents is provided,
 * so the row itself has to end what its handler does.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import { addPrefetchHandlers, prefetchHandler, useCourses } from '../../testing';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseModuleComponent } from './module';

/**
 * Tracked by hand and not automatic, so the row shows it without needing a list of conditions.
 */
const COMPLETION = {
  cmid: 42,
  courseId: 5,
  state: CoreCourseCompletionState.COMPLETION_INCOMPLETE,
  timecompleted: 0,
  istrackeduser: true,
  tracking: CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL,
};
const MODULE: CoreCourseModuleData = {
  id: 42,
  course: 5,
  section: 1,
  name: 'Arch',
  modname: 'quiz',
  modplural: 'Quizzes',
  modicon: '',
  indent: 0,
  visible: 1,
  uservisible: true,
};

/** Shows a row. Answers a function that finds elements in it. */
function show(more: Partial<CoreCourseModuleData> = {}, inputs: Partial<CoreCourseModuleComponent> = {}) {
  const fixture = TestBed.createComponent(CoreCourseModuleComponent);
  const action = vi.fn();
  // The changes come last, so a handlerData among them replaces the default one as a whole,
  // including its action.
  const module = { ...MODULE, handlerData: { title: 'Arch', showDownloadButton: true, action }, ...more };
  // Unlike a plain assignment, setInput makes Angular call ngOnChanges, where the row starts its
  // work, and marks the OnPush component for a check.
  Object.entries({ module, ...inputs }).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  const element = fixture.nativeElement as HTMLElement;
  const has = (selector: string): boolean => element.querySelector(selector) !== null;
  return { fixture, element, module, action, has };
}

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  await useCourses();
});
// The configuration is shared by all tests and wins over the version of the site, so a setting
// left behind would decide the cases that follow.
afterEach(() => {
  delete CoreConstants.CONFIG.uselegacycompletion;
});

// An explicit input comes first, then the setting, then the version: 4.2 alone would give the
// chip, but the setting makes it legacy. With showCompletion off, neither look appears, even if
// the legacy one was asked for.
test.each([
  ['3.10', undefined, {}, 'legacy'],
  ['3.11', undefined, {}, 'chip'],
  ['4.2', true, {}, 'legacy'],
  ['3.10', undefined, { showLegacyCompletion: false }, 'chip'],
  ['3.10', undefined, { showLegacyCompletion: true, showCompletion: false }, 'none'],
])('site %s, setting %s, %o: completion as %s', async (version, setting, inputs, look) => {
  // Compares the parts as numbers: 3.10 is below 3.11 and gives false, 3.11 equals it and gives
  // true. Compared as plain text, 3.9 would wrongly come after 3.11.
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'isVersionGreaterEqualThan').mockImplementation(
    (since) => version.localeCompare(String(since), undefined, { numeric: true }) >= 0,
  );
  if (setting !== undefined) CoreConstants.CONFIG.uselegacycompletion = setting;
  const { fixture, has } = show({ completiondata: COMPLETION }, { showCompletionConditions: true, ...inputs });
  await fixture.whenStable();
  const shown = { legacy: has('core-course-module-completion-legacy'), chip: has('core-course-module-completion') };
  expect(shown).toEqual({ legacy: look === 'legacy', chip: look === 'chip' });
});

test('follows the download of its own activity, until it goes away', async () => {
  const site = CoreSites.getRequiredCurrentSite();
  const determineStatus = vi.fn((_: unknown, status: string) => status);
  await addPrefetchHandlers(site, prefetchHandler('quiz', { determineStatus }));
  const { fixture, has, module } = show();
  // Destroyed while it is still preparing. It must not subscribe after that, or its answer to the
  // event would show up as a second call below.
  const gone = show();
  gone.fixture.destroy();
  await fixture.whenStable();
  await vi.waitFor(() => expect(determineStatus).toHaveBeenCalled()); // the status at the start
  // Forgets the calls for the initial status, so that only those caused by events are counted.
  determineStatus.mockClear();

  const change = (componentId: number, component: string, status: string): void =>
    CoreEvents.trigger(CoreEvents.PACKAGE_STATUS_CHANGED, { component, componentId, status }, site.getId());
  // The row starts to listen only after it has read its first status, so the events are sent again
  // until one is heard. The two that don't belong to it, by id or by component, go first in each
  // round.
  await vi.waitFor(() => {
    change(43, 'mod_quiz', CoreConstants.DOWNLOADED);
    change(42, 'mod_page', CoreConstants.DOWNLOADED);
    change(42, 'mod_quiz', CoreConstants.OUTDATED);
    expect(determineStatus).toHaveBeenCalled();
  });
  // Exactly one call: the foreign events were ignored, and the destroyed row did not listen.
  expect(determineStatus.mock.calls).toEqual([[module, CoreConstants.OUTDATED, true]]);
  await vi.waitFor(() => expect(has('.core-module-status[aria-label="Outdated"]')).toBe(true));
});

// A row that is hidden or stealth still opens for a user who may see it; only uservisible false
// keeps the tap from reaching the action.
test.each([
  [{}, { opens: 1, texts: [] }],
  [{ visible: 0 }, { opens: 1, texts: ['Hidden from students'] }],
  [{ isStealth: true }, { opens: 1, texts: ['Available but not shown on the course page'] }],
  [
    { uservisible: false, availabilityinfo: 'Not before May' },
    { opens: 0, texts: ['Not before May'] },
  ],
])('%o', async (more, { opens, texts }) => {
  const { element, action, fixture } = show(more);
  await fixture.whenStable();
  await vi.waitFor(() => texts.forEach((text) => expect(element.textContent).toContain(text)));
  element.querySelector<HTMLElement>('.item-heading')!.click();
  expect(action).toHaveBeenCalledTimes(opens);
  // Goes by the presence of the keys, as the cases that name them set them to 0 or false. The
  // stealth activity is not dimmed.
  expect(element.querySelector('.item-dimmed') !== null).toBe('visible' in more || 'uservisible' in more);
});

test('shows what its handler learns later', async () => {
  const { element, module, fixture } = show();
  await fixture.whenStable();
  // Changed inside the same object, so no input changes and ngOnChanges isn't called. The row
  // notices it in ngDoCheck, which compares the single values. The script element must be gone
  // from what is drawn.
  Object.assign(module.handlerData, { extraBadge: '<b>3 unread</b><script></script>' });
  fixture.detectChanges();
  expect(element.querySelector('.extra ion-badge')!.innerHTML).toBe('<b>3 unread</b>');
});

// Each record's onDestroy has to run exactly once: the early one when the input is replaced, the
// late one when the row is destroyed.
test('ends what its handler does when the site sends the activity anew, and when the row goes away', () => {
  const [early, late] = [vi.fn(), vi.fn()];
  const handlerData = { title: 'Arch', showDownloadButton: false };
  const { fixture, module } = show({ handlerData: { ...handlerData, onDestroy: early } });
  fixture.componentRef.setInput('module', { ...module, handlerData: { ...handlerData, onDestroy: late } });
  fixture.detectChanges();
  expect([early.mock.calls.length, late.mock.calls.length]).toEqual([1, 0]);
  fixture.destroy();
  expect([early.mock.calls.length, late.mock.calls.length]).toEqual([1, 1]);
});
