/*
 * Tests the enrolment services with three registered handlers: one for enrolling in the app, one
 * for guests and one for the browser. The type `manual` has no handler and so counts as not
 * supported. `answer` replaces the `read` of the site to set which methods it reports, and the
 * tests check what the helper, the service and the delegate make of them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreEnrolAction } from './constants';
import { CoreEnrol } from './services/enrol';
import { CoreEnrolDelegate } from './services/enrol-delegate';
import { CoreEnrolHelper } from './services/enrol-helper';
import type { CoreEnrolHandler, CoreEnrolMethodRecord } from './types';

let site: CoreSite;
/**
 * Shared by the tests, so its calls are cleared before each one; otherwise the exact list of calls
 * expected below would contain earlier ones.
 */
const ask = vi.fn();

beforeEach(async () => {
  ({ site } = await useLoggedInSite());
  ask.mockClear();
  const icon = { label: 'Enrol', icon: 'fas-key' };
  for (const [type, enrolmentAction] of Object.entries({
    self: CoreEnrolAction.SELF,
    guest: CoreEnrolAction.GUEST,
    fee: CoreEnrolAction.BROWSER,
  })) {
    const handler: CoreEnrolHandler = { name: type, type, enrolmentAction, isEnabled: async () => true };
    // Only this type has icons of its own; the other two show what the helper falls back to.
    if (type === 'self')
      handler.getInfoIcons = async (courseId) => {
        ask(courseId);
        return [icon];
      };
    CoreEnrolDelegate.registerHandler(handler);
  }
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await CoreEnrolDelegate.whenHandlersUpdated();
});

/**
 * The ids are the positions in the list, so the second method has id 1.
 */
function answer(...methods: [type: string, status: boolean | number][]): void {
  const records = methods.map(([type, status], id): CoreEnrolMethodRecord => ({
    id,
    courseid: 5,
    type,
    name: type,
    status,
  }));
  vi.spyOn(site, 'read').mockResolvedValue(records);
}

// A repeated type counts once, `fee` has no icons and gets the one for the browser, and a course
// with guest access alone still shows the lock.
test.each([
  [
    ['self', 'self', 'fee', 'fee'],
    ['fas-key', 'fas-up-right-from-square'],
  ],
  [['manual', 'guest'], ['fas-lock']],
  [[], ['fas-lock']],
])('shows how people get in by %j', async (types, icons) => {
  expect((await CoreEnrolHelper.getEnrolmentIcons(types, 5)).map(({ icon }) => icon)).toEqual(icons);
  expect(ask.mock.calls).toEqual(types.includes('self') ? [[5]] : []);
});

test('sorts the open ways into a course by what the app can do', async () => {
  // Of the two `self` methods only the one with id 1 is open. The closed guest method is dropped,
  // and the open `manual` one sets `hasNotSupported`.
  answer(['guest', 0], ['self', 1], ['manual', true], ['self', false]);
  expect(await CoreEnrolHelper.getEnrolmentsByType(5)).toMatchObject({
    self: [{ id: 1 }],
    guest: [],
    hasBrowser: false,
    hasNotSupported: true,
  });
  // The site sends no record for `fee` or `self`: `fee` still sets `hasBrowser`, but `self` stays
  // empty because there is nothing to list.
  answer(['guest', 0]);
  expect(await CoreEnrolHelper.getEnrolmentsByType(5, ['fee', 'self'])).toEqual({
    self: [],
    guest: [],
    hasBrowser: true,
    hasNotSupported: false,
  });
});

test('reads the ways in that the app knows', async () => {
  answer(['guest', 1], ['self', true], ['manual', 1], ['self', 0]);
  const types = async (...params: Parameters<typeof CoreEnrol.getSupportedCourseEnrolmentMethods>): Promise<string[]> =>
    (await CoreEnrol.getSupportedCourseEnrolmentMethods(...params)).map(({ type }) => type);
  expect(await types(5)).toEqual(['guest', 'self']);
  expect(await types(5, { action: CoreEnrolAction.SELF })).toEqual(['self']);
  // Both filters must match, and the handler of `guest` has another action.
  expect(await types(5, { type: 'guest', action: CoreEnrolAction.SELF })).toEqual([]);
});

test('lets nobody in by a way that it does not know', async () => {
  const method = { id: 1, courseid: 5, type: 'manual', name: '', status: true };
  expect([
    await CoreEnrolDelegate.enrol(method),
    await CoreEnrolDelegate.canAccess(method),
    await CoreEnrolDelegate.validateAccess(method),
  ]).toEqual([false, { canAccess: false }, false]);
});
