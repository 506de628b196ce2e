/*
 * Checks how the delegate collects, orders, keeps and forgets the tabs and menu entries of a
 * course. Handlers made by `tab` or `slowTab` are registered, and a LOGIN event lets the delegate
 * find out which of them work on the site. The results are mostly read through `tabs`, which
 * reduces them to names. `slowTab` holds back its answers, so that a test decides in which order
 * overlapping computations end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreCourseAccessDataType } from '../constants';
import {
  type CoreCourseAccessData,
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsHandler,
  type CoreCourseOptionsMenuHandler,
} from './course-options-delegate';

const { ACCESS_GUEST } = CoreCourseAccessDataType;
const COURSE = 2;
let site: CoreSite;

beforeEach(async () => {
  ({ site } = await useLoggedInSite());
});

const tab = (name: string, more: Partial<CoreCourseOptionsHandler> = {}): CoreCourseOptionsHandler => ({
  name,
  isEnabled: async () => true,
  isEnabledForCourse: () => true,
  getDisplayData: () => ({ title: name, page: name }),
  ...more,
});

/** A handler for guests that only answers when the test lets it. */
function slowTab(): { handler: CoreCourseOptionsHandler; answers: CorePromisedValue<void>[] } {
  const answers: CorePromisedValue<void>[] = [];
  const isEnabledForCourse = async (_: number, { type }: CoreCourseAccessData): Promise<boolean> => {
    // `push` returns the new length, so each call waits for the promise it has just added: the
    // first push gives 1, and the call waits for `answers[0]`. The length of `answers` thus tells
    // how often the handler was asked.
    await answers[answers.push(new CorePromisedValue<void>()) - 1];
    return type === ACCESS_GUEST;
  };
  return { handler: tab('Guests', { isEnabledForCourse }), answers };
}

/**
 * The first handler is polled for after the LOGIN, so it has to be one that is enabled on the
 * site, or the wait runs out.
 */
async function register(...handlers: (CoreCourseOptionsHandler | CoreCourseOptionsMenuHandler)[]): Promise<void> {
  handlers.forEach((handler) => CoreCourseOptionsDelegate.registerHandler(handler));
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await vi.waitFor(() => expect(CoreCourseOptionsDelegate.hasHandler(handlers[0].name, true)).toBe(true));
}

/**
 * Passes a new course record each time, so `loadCourseOptions` finds no options in it and asks for
 * them even without `refresh`.
 */
async function tabs(refresh = false, isGuest = false): Promise<string[]> {
  return (await CoreCourseOptionsDelegate.getHandlersToDisplay({ id: COURSE }, refresh, isGuest)).map(
    ({ name }) => name,
  );
}

test('gives the tabs and menu items of a course, in their order', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const prefetch = vi.fn();
  await register(
    tab('Blog', { priority: 100 }),
    tab('Participants', {
      priority: 600,
      isEnabledForCourse: (_, __, navOptions) => !!navOptions?.['participants'],
      prefetch,
    }),
    tab('Broken', { isEnabledForCourse: () => Promise.reject(new Error('No')) }),
    tab('Odd', {
      getDisplayData: () => {
        throw new Error('No');
      },
    }),
    {
      ...tab('Menu'),
      isMenuHandler: true,
      getMenuDisplayData: () => ({ title: 'Menu', icon: 'fas-bars', page: 'menu' }),
    },
  );
  // Priority 600 comes before 100. Broken drops out when its availability is computed, Odd when
  // its data is read, and Menu is kept in a separate list.
  expect(await tabs()).toEqual(['Participants', 'Blog']);
  const course = { id: COURSE };
  const [first, second] = await CoreCourseOptionsDelegate.getHandlersToDisplay(course);
  // Blog has no `prefetch`, yet its wrapper can be called and just resolves.
  await Promise.all([first.prefetch(course), second.prefetch(course)]);
  expect(prefetch).toHaveBeenCalledWith(course);
  expect((await CoreCourseOptionsDelegate.getMenuHandlersToDisplay(course)).map(({ data }) => data)).toEqual([
    { title: 'Menu', icon: 'fas-bars', page: 'menu' },
  ]);
  expect(await CoreCourseOptionsDelegate.hasHandlersForCourse(course)).toBe(true);
});

test('waits until it is known what the site has', async () => {
  CoreCourseOptionsDelegate.registerHandler(tab('Blog'));
  // Asked before the LOGIN below, so the result has to wait for it; computed too early, the list
  // would be empty.
  const early = tabs();
  await vi.waitFor(() => expect(CoreCourseOptionsDelegate.areHandlersLoaded(COURSE)).toBe(false));
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  expect(await early).toEqual(['Blog']);
});

test('answers everybody who waits with what was asked for last', async () => {
  const { handler, answers } = slowTab();
  await register(handler);
  const enrolled = tabs();
  await vi.waitFor(() => expect(answers.length).toBe(1));
  // a refresh before the first answer must not start again
  const refreshed = tabs(true);
  // Asking as a guest changes the access of the shared entry and begins computation 2, but keeps
  // the `ready` promise of computation 1. All three callers therefore wait for the same promise.
  const guest = tabs(false, true);
  await vi.waitFor(() => expect(answers.length).toBe(2));
  answers[1].resolve();
  expect(await Promise.all([enrolled, refreshed, guest])).toEqual([['Guests'], ['Guests'], ['Guests']]);
  // Computation 1 ends last and finds no tab, as it was begun for default access. Its number no
  // longer matches `update`, which is 2, so the guest result stays.
  answers[0].resolve();
  expect(await tabs(false, true)).toEqual(['Guests']);

  const again = tabs(true, true);
  await vi.waitFor(() => expect(answers.length).toBe(3));
  answers[2].resolve();
  expect(await again).toEqual(['Guests']);
});

test('forgets everything with the account, also what is still being worked out', async () => {
  const { handler, answers } = slowTab();
  await register(handler);
  const old = tabs(false, true);
  await vi.waitFor(() => expect(answers.length).toBe(1));
  CoreCourseOptionsDelegate.clearCoursesHandlers(COURSE); // this must not delete what is still being computed
  // Resolves the pending entry while its lists are still empty. Had the clearing above removed the
  // entry, `old` would hang, as `answers[0]` is never released.
  CoreEvents.trigger(CoreEvents.LOGOUT, {}, site.getId());
  expect(await old).toEqual([]);

  const next = tabs(false, true);
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await vi.waitFor(() => expect(answers.length).toBe(2));
  answers[1].resolve();
  expect(await next).toEqual(['Guests']);
});

test('reads the options of a course again when asked to', async () => {
  const invalidateEnabledForCourse = vi.fn(async () => undefined);
  const refreshed = vi.fn();
  CoreEvents.on('courses_my_courses_refreshed', refreshed);
  await register(tab('Grades', { invalidateEnabledForCourse }));
  // Fills the entry of the course, from which `invalidateCourseHandlers` takes the handlers to
  // call.
  await tabs();
  const invalidated = vi.spyOn(CoreSites.getRequiredCurrentSite(), 'invalidateWsCacheForKey');
  await CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(COURSE);
  expect([refreshed, invalidateEnabledForCourse].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect(invalidated.mock.calls.flat()).toEqual([
    'qzCourses:administrationOptions:5,3,2,1',
    'qzCourses:navigationOptions:5,3,2,1',
  ]);
  expect(CoreCourseOptionsDelegate.areHandlersLoaded(COURSE)).toBe(false);
});
