/*
 * Runs the enrolment handlers through CoreEnrolDelegate against a demo site, with the dialogs
 * replaced by spies. Before each test a user is logged in and the self, guest and fee handlers are
 * registered, so a test can fetch a method with methodOf and hand it to the delegate. playPrompt
 * stands for the password dialog but calls the real validator, which means that passwords do reach
 * the demo site. One test replaces the site's write instead, to feed selfEnrol refusals of several
 * shapes.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import type {
  CorePasswordModalParams,
  CorePasswordModalResponse,
} from '@/core/components/password-modal/password-modal';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import type { CoreEnrolMethodRecord } from '@/core/features/enrol/types';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonEnrolFeeHandler } from './fee/enrol-handler';
import { AddonEnrolGuestHandler } from './guest/services/enrol-handler';
import { AddonEnrolSelfHandler } from './self/services/enrol-handler';
import { AddonEnrolSelf } from './self/services/self';

/** Courses of the site: one for those who know the key, one for everybody, one for guests with a password. */
const NIGHT = 4;
const ROOFS = 1001;
const READING_CLUB = 5;

let demoSite: DemoSite, site: CoreSite, dialogs: CoreDomUtilsProvider;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
  // The modules that register these at app start are not loaded here, so it is done by hand.
  for (const handler of [AddonEnrolSelfHandler, AddonEnrolGuestHandler, AddonEnrolFeeHandler])
    CoreEnrolDelegate.registerHandler(handler);
  // Comes after the registration, and the next line waits for the delegate, so that no test starts
  // while handlers are still being updated.
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  await CoreEnrolDelegate.whenHandlersUpdated();
  dialogs = TestBed.inject(CoreDomUtilsProvider);
});

/**
 * Takes the first method of the type; a course without one would give undefined.
 */
const methodOf = async (courseId: number, type: string): Promise<CoreEnrolMethodRecord> =>
  (await CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, { type }))[0];

/** Types these passwords into the prompt until one is right. */
function playPrompt(...passwords: string[]): CorePasswordModalResponse[] {
  const answers: CorePasswordModalResponse[] = [];
  // Goes through the whole list in order, even past a right password, and the last answer decides
  // how the dialog ends.
  vi.spyOn(dialogs, 'promptPassword').mockImplementation(async ({ validator }: CorePasswordModalParams = {}) => {
    for (const password of passwords) answers.push(await validator!(password));
    // An empty list or a wrong last password ends like a dialog that the user closes, by
    // rejecting.
    if (!answers.at(-1)?.validated) throw new Error('Closed');
    return answers.at(-1)!;
  });
  // Still empty at this point: it fills up when the handler opens the prompt, so tests look into
  // it afterwards.
  return answers;
}

test('enrols with a key, which may be wrong at first', async () => {
  const answers = playPrompt('duck', 'owl');
  const confirm = vi.spyOn(dialogs, 'showConfirm');
  // The handler first tries without a key, which the site refuses, and only then opens the prompt
  // that gets "duck" and "owl".
  expect(await CoreEnrolDelegate.enrol(await methodOf(NIGHT, 'self'))).toBe(true);
  expect(answers).toMatchObject([
    { validated: false, error: 'Wrong key. It is a bird of the night.' },
    { validated: true },
  ]);
  // A course with a key goes straight to enrolling; the question is for those without one.
  expect(confirm).not.toHaveBeenCalled();
  expect(demoSite.courses.find(({ id }) => id === NIGHT)?.students).toContain('student');
});

test('enrols without a key once the user has agreed', async () => {
  const method = await methodOf(ROOFS, 'self');
  const prompt = playPrompt();
  // The first question is declined and every later one accepted, which gives false and then true
  // for the same method.
  const confirm = vi.spyOn(dialogs, 'showConfirm').mockRejectedValueOnce(new Error('No')).mockResolvedValue(undefined);
  expect(await CoreEnrolDelegate.enrol(method)).toBe(false);
  expect(await CoreEnrolDelegate.enrol(method)).toBe(true);
  // Two questions were asked and no password was ever tried in the prompt.
  expect([confirm.mock.calls.length, prompt]).toEqual([2, []]);
});

test('tells why nobody can be enrolled', async () => {
  // Fetched before anything is made to fail, so that the second half tests the enrolment and not
  // the search for the method.
  const method = await methodOf(NIGHT, 'self');
  const tell = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue(null);
  // Hits the request for the details of the method, where the handler shows the error and also
  // rejects.
  demoSite.failNext('nopermission', { functionName: 'enrol_self_get_instance_info' });
  await expect(CoreEnrolDelegate.enrol(await methodOf(READING_CLUB, 'self'))).rejects.toThrow();
  // Closing the course makes the enrolment itself fail; that error is shown too, but the result is
  // false instead of a rejection.
  demoSite.courses.find(({ id }) => id === NIGHT)!.isOpen = false;
  expect(await CoreEnrolDelegate.enrol(method)).toBe(false);
  expect(tell.mock.calls.map(([error]) => (error as Error).message)).toEqual([
    expect.anything(),
    'You cannot enrol yourself in this course.',
  ]);
});

// In the first case the second warning wins, because a wrong key is looked for before falling back
// to the first warning. The number 9 comes out as the text "9".
test.each([
  [
    [
      { warningcode: '1', message: 'a' },
      { warningcode: '3', message: 'bad key' },
    ],
    { errorcode: 'CoreCoursesEnrolInvalidKey', message: 'bad key' },
  ],
  [[{ warningcode: 9, message: 'x' }], { errorcode: '9', message: 'x' }],
  [[], { message: 'WS enrol_self_enrol_user failed without warnings' }],
  [undefined, { message: 'WS enrol_self_enrol_user failed' }],
])('understands the refusal %j', async (warnings, error) => {
  // An empty list is truthy and becomes an answer without warnings, while undefined stays
  // undefined and plays a site that answers nothing.
  vi.spyOn(site, 'write').mockResolvedValue(warnings && { status: false, warnings });
  await expect(AddonEnrolSelf.selfEnrol(NIGHT)).rejects.toMatchObject(error);
});

test('lets guests in who know the password', async () => {
  const method = await methodOf(READING_CLUB, 'guest');
  const answers = playPrompt('sun', 'moon');
  expect(await CoreEnrolDelegate.canAccess(method)).toEqual({ canAccess: true, requiresUserInput: true });
  expect(await CoreEnrolDelegate.validateAccess(method)).toBe(true);
  expect(answers[0]).toMatchObject({ validated: false, error: 'The password begins with “m”.' });
  // Replaces the earlier prompt; ending on a wrong password counts as closing it, so access is
  // refused without an error.
  playPrompt('sun');
  expect(await CoreEnrolDelegate.validateAccess(method)).toBe(false);

  // Now the site cannot check passwords: the reading club is closed to guests, while the course
  // without a password still lets them in.
  vi.spyOn(site, 'wsAvailable').mockImplementation((name) => name !== 'enrol_guest_validate_password');
  expect(await CoreEnrolDelegate.canAccess(method)).toEqual({ canAccess: false, requiresUserInput: true });
  expect([
    await CoreEnrolDelegate.validateAccess(method),
    await CoreEnrolDelegate.validateAccess(await methodOf(NIGHT, 'guest')),
  ]).toEqual([false, true]);
});

test.each([
  [NIGHT, ['fas-key', 'fas-unlock']],
  [ROOFS, ['fas-right-to-bracket']],
  [READING_CLUB, ['fas-right-to-bracket', 'fas-key']],
])('shows how to get into course %i', async (courseId, icons) => {
  // Promise.all keeps the order of the types, so icons for self enrolment come before those for
  // guests whichever answer arrives first.
  const found = await Promise.all(
    ['self', 'guest', 'fee'].map((type) => CoreEnrolDelegate.getInfoIcons(type, courseId)),
  );
  expect(found.flat().map(({ icon }) => icon)).toEqual(icons);
});
