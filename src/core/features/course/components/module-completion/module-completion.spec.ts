/*
 * Renders the chip, the list of conditions and the icon for older sites, and compares what users
 * see or what screen readers get. The data function builds the completion data and show renders a
 * component with them, while spies stand in for the user names and for the request that changes a
 * completion. Results that arrive asynchronously are polled with vi.waitFor, so checks that come
 * after such a wait can rely on the view being up to date.
 */
import { ApplicationRef, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { CoreUserProvider } from '@/core/features/user/services/user';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import { CoreCourseHelperProvider } from '../../services/course-helper';
import type { CoreCourseModuleCompletionData } from '../../types';
import { CoreCourseComponentsModule } from '../components.module';
import { CoreCourseModuleCompletionDetailsComponent } from '../module-completion-details/module-completion-details';
import { CoreCourseModuleCompletionLegacyComponent } from '../module-completion-legacy/module-completion-legacy';
import { CoreCourseModuleCompletionComponent } from './module-completion';

const { COMPLETION_INCOMPLETE, COMPLETION_COMPLETE, COMPLETION_COMPLETE_PASS, COMPLETION_COMPLETE_FAIL } =
  CoreCourseCompletionState;
const { COMPLETION_TRACKING_MANUAL, COMPLETION_TRACKING_AUTOMATIC } = CoreCourseCompletionTracking;
/**
 * The status is part of the description, so the expected texts reveal which mark each status got:
 * 1 and 2 are done, 3 is failed and 0 is still to do.
 */
const RULES = [1, 2, 3, 0].map((status) => ({ rulevalue: { status, description: `Rule ${status}` } }));
const AUTOMATIC = { isautomatic: true, tracking: COMPLETION_TRACKING_AUTOMATIC, details: RULES };

/**
 * By default this is a manual activity that a tracked user hasn't completed. Each call returns a
 * new object, so components that get their own data don't share a state.
 */
const data = (more: Partial<CoreCourseModuleCompletionData> = {}): CoreCourseModuleCompletionData => ({
  cmid: 42,
  courseId: 5,
  state: COMPLETION_INCOMPLETE,
  timecompleted: 0,
  tracking: COMPLETION_TRACKING_MANUAL,
  istrackeduser: true,
  ...more,
});

/** Shows one of the components, with these inputs. */
function show<T>(component: Type<T>, inputs: Partial<T>): HTMLElement {
  const fixture = TestBed.createComponent(component);
  // Unlike a plain assignment, setInput runs the transforms of the inputs and marks the component
  // for checking.
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  return fixture.nativeElement as HTMLElement;
}
/**
 * Templates leave line breaks and indentation between elements, which would make the comparisons
 * depend on their layout.
 */
const textOf = (element: HTMLElement): string => element.textContent.replace(/\s+/g, ' ').trim();

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [CoreCourseComponentsModule] });
  vi.spyOn(TestBed.inject(CoreUserProvider), 'getUserFullNameWithDefault').mockResolvedValue('Ada');
});

// A failed activity still reads "To do", as the chip counts it as not completed. Automatic
// completion without conditions leaves nothing to show, and a user who isn't tracked gets a
// neutral word instead of a state.
test.each([
  [{ ...AUTOMATIC, state: COMPLETION_COMPLETE_PASS }, 'Done'],
  [{ ...AUTOMATIC, state: COMPLETION_COMPLETE_FAIL }, 'To do'],
  [{ ...AUTOMATIC, details: [] }, ''],
  [{ ...AUTOMATIC, istrackeduser: false }, 'Completion'],
  [{ state: COMPLETION_COMPLETE }, 'Done'],
  [{}, 'Mark as done'],
])('%o: the chip says "%s"', (completion, text) => {
  expect(
    textOf(show(CoreCourseModuleCompletionComponent, { completion: data(completion), showManualCompletion: true })),
  ).toBe(text);
  // With neither showManualCompletion nor showCompletionConditions, the chip stays empty whatever
  // the state is.
  expect(textOf(show(CoreCourseModuleCompletionComponent, { completion: data(completion) }))).toBe('');
});

test('what waited on the device shows in data that were there before', async () => {
  const completion = data();
  const chip = show(CoreCourseModuleCompletionComponent, {
    completion,
    moduleName: 'Arch',
    showManualCompletion: true,
  }).querySelector('button')!;
  // The same object is changed in place and no input is set again, so a pass of change detection
  // has to be enough for the chip to notice.
  completion.state = COMPLETION_COMPLETE;
  TestBed.inject(ApplicationRef).tick();
  await vi.waitFor(() =>
    expect([textOf(chip), chip.ariaLabel]).toEqual(['Done', 'Arch is marked as done. Press to undo.']),
  );
});

describe('marking an activity', () => {
  test.each([
    [true, 'Done', 'Arch & beam is marked as done. Press to undo.', { state: COMPLETION_COMPLETE }],
    [false, 'Mark as done', 'Mark Arch & beam as done', { state: COMPLETION_INCOMPLETE }],
  ])('accepted by the site: %s', async (accepted, text, label, completion) => {
    // The spy does what the rest of the code relies on: an accepted change is written into the
    // object that was passed in. A refused one leaves the object alone and returns undefined.
    vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'changeManualCompletion').mockImplementation(async (changed) => {
      if (accepted) changed!.state = COMPLETION_COMPLETE;
      return accepted ? { status: true } : undefined;
    });
    const changed = vi.fn();
    const opened = vi.fn();
    // The name holds an HTML entity, while the expected labels have a plain "&", so this also
    // checks that labels are decoded.
    const inputs = { moduleName: 'Arch &amp; beam', showManualCompletion: true };
    CoreEvents.on(CoreEvents.MANUAL_COMPLETION_CHANGED, changed);
    // The first two chips show the same activity, 42, but have separate data objects. The copy can
    // only follow the first through the event. The third shows activity 43 and must stay as it is.
    const [chip, copy, other] = [42, 42, 43].map((cmid) =>
      show(CoreCourseModuleCompletionComponent, { ...inputs, completion: data({ cmid }) }).querySelector('button')!,
    );
    // The parent plays the part of the row around the chip. Its listener must not run, because the
    // chip stops the click from bubbling.
    chip.parentElement!.addEventListener('click', opened);
    chip.click();

    await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce());
    // Spreading false adds nothing, so "changed: false" is only demanded when the site refused.
    expect(changed.mock.calls[0][0]).toMatchObject({ completion, ...(!accepted && { changed: false }) });
    await vi.waitFor(() =>
      expect([chip, copy].map((button) => [textOf(button), button.ariaLabel])).toEqual([
        [text, label],
        [text, label],
      ]),
    );
    expect([textOf(other), opened.mock.calls.length]).toEqual(['Mark as done', 0]);
  });
});

// A tracked user reads a result before each condition. A user who isn't tracked reads the bare
// conditions, here only the first rule, followed by the manual one.
test.each([
  [
    'a student',
    { ...AUTOMATIC, istrackeduser: true },
    ['You must', 'Done: Rule 1', 'Done: Rule 2', 'Failed: Rule 3', 'To do: Rule 0'],
  ],
  ['a teacher', { details: RULES.slice(0, 1), istrackeduser: false }, ['Students must', 'Rule 1', 'Mark as done']],
])('what %s reads about the conditions', async (_, completion, texts) => {
  const element = show(CoreCourseModuleCompletionDetailsComponent, {
    completion: data({ ...completion, overrideby: 3 }),
  });
  await vi.waitFor(() =>
    expect(Array.from(element.querySelectorAll<HTMLElement>('h2, [role=listitem]'), textOf)).toEqual(texts),
  );
  // The name of the user who made the override is absent from the visible text and only found in
  // the label.
  expect(element.querySelector('[role=listitem]')!.ariaLabel).toContain('Rule 1 (set by Ada)');
});

test.each([
  [{ overrideby: 3 }, 'manual-n-override', 'Not done: Arch (set by Ada). Select to mark it as done.'],
  [{ tracking: COMPLETION_TRACKING_AUTOMATIC, state: COMPLETION_COMPLETE_PASS }, 'auto-pass', 'Done: Arch (passed)'],
])('the icon for older sites: %o', async (completion, image, text) => {
  vi.spyOn(TestBed.inject(CoreUserProvider), 'getProfile').mockResolvedValue({ id: 3, fullname: 'Ada' });
  const element = show(CoreCourseModuleCompletionLegacyComponent, {
    completion: data(completion),
    moduleName: 'Arch',
    moduleId: 42,
  });
  // The component sets the description after the image, so once the text is there the image can be
  // checked without another wait.
  await vi.waitFor(() => expect(element.innerHTML).toContain(text));
  expect(element.querySelector('img')!.src).toContain(`assets/img/completion/completion-${image}.svg`);
});
