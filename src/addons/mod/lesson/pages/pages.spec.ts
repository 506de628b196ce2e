/*
 * Takes lessons the way a user does, by tapping and typing in the rendered pages, and checks both
 * what is on the screen and what the demo site has recorded. A new site, the databases and a
 * logged-in student are set up before each test. The helpers find controls by their visible text
 * and poll, since navigation and requests finish at their own pace. Failures are staged through
 * the demo site, which can go offline, refuse a call, lose a reply or run on another clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { holdAnswers, logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { currentRetake, finishedRetakes } from '../../../../../demo-site/lessons/retakes';
import type { DemoSite } from '../../../../../demo-site/site';
import { ADDON_MOD_LESSON_COMPONENT } from '../constants';
import { AddonModLessonLazyModule } from '../lesson-lazy.module';
import { AddonModLessonModuleHandler } from '../services/handlers/module';
import { AddonModLessonPrefetchHandler } from '../services/handlers/prefetch';
import { AddonModLesson } from '../services/lesson';
import { AddonModLessonOffline } from '../services/lesson-offline';
import { LESSON_TEST_SCHEMAS, Lessons, lessonOnSite, PRACTICE } from '../testing';
import type { AddonModLessonPageWSData } from '../types';

let demoSite: DemoSite;
beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: LESSON_TEST_SCHEMAS });
  usePages([{ path: 'main/home/mod_lesson', loadChildren: () => AddonModLessonLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  CoreCourseModuleDelegate.registerHandler(AddonModLessonModuleHandler);
});

/**
 * The outlet keeps earlier pages in the DOM, so hidden and invisible ones are left out; otherwise
 * a button of the page underneath could be found.
 */
const pageElement = (): HTMLElement | null =>
  document.querySelector('ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)');
const alertElement = (): HTMLElement | null => document.querySelector('ion-alert');
/**
 * The whole trimmed text has to match, so a longer label that merely contains the word is not
 * taken. A container that isn't there yet gives undefined, which lets callers poll.
 */
const find = (text: string, within: ParentNode | null): HTMLElement | undefined =>
  Array.from(within?.querySelectorAll<HTMLElement>('ion-button, button, ion-radio, ion-item[button]') ?? []).find(
    (element) => element.textContent.trim() === text && !element.closest('[hidden]'),
  );
/**
 * `within` is a function because the page may be replaced between two tries: the container is
 * looked up anew for each try and again for the click.
 */
async function tap(text: string, within = pageElement): Promise<void> {
  await vi.waitFor(() => expect(find(text, within()), `"${text}"`).toBeTruthy());
  find(text, within())!.click();
}
async function see(text: string, within = pageElement): Promise<void> {
  await vi.waitFor(() => expect(within()?.textContent).toContain(text));
}
/**
 * Passes at once when no alert is open, so wait for its text with `see` first; otherwise a dialog
 * that comes late stays open.
 */
async function confirm(text = 'OK'): Promise<void> {
  // the dialog takes no taps while it is appearing
  await vi.waitFor(() => {
    find(text, alertElement())?.click();
    expect(alertElement()).toBeNull();
  });
}
/**
 * Clicks at each try until the checked radio carries this text. Choosing the same option again
 * does no harm, so the repetition is fine here, unlike for a button that submits.
 */
async function choose(text: string): Promise<void> {
  await vi.waitFor(() => {
    find(text, pageElement())?.click();
    expect(pageElement()!.querySelector('ion-radio.radio-checked')?.textContent.trim()).toBe(text);
  });
}
async function write(text: string): Promise<void> {
  await vi.waitFor(() => expect(pageElement()!.querySelector('ion-input input')).toBeTruthy());
  // Setting the value from code fires no event, so one is dispatched by hand; without it the form
  // would keep its old value.
  Object.assign(pageElement()!.querySelector('ion-input input')!, { value: text }).dispatchEvent(
    new Event('input', { bubbles: true }),
  );
}
/**
 * `id` is that of the course module, not of the lesson. The module is fetched first and travels
 * along as a parameter, next to those of the caller.
 */
async function openLesson(id: number, params = {}): Promise<void> {
  const module = await CoreCourse.getModule(id, PRACTICE);
  await CoreNavigator.navigate(`/main/home/mod_lesson/${PRACTICE}/${id}`, { params: { module, ...params } });
}
/**
 * Blocks are kept by the lesson's own id, so the course module id is translated first.
 */
const isBlocked = (cmId: number): boolean =>
  CoreSync.isBlocked(ADDON_MOD_LESSON_COMPONENT, lessonOnSite(demoSite, cmId).id);

test('the connection breaks in a locked lesson: it goes on, and the site gets all of it once somebody is back', async () => {
  await openLesson(Lessons.PASSWORD);
  await write('keystone');
  await tap('Continue');
  await tap('Start');
  await see('A beam bends');
  // The password is handed on to the player, but must not show up in the address.
  expect(location.href).not.toContain('keystone');

  // From here on the answers can only be kept on the device. The three given below are all right,
  // hence the 3 at the end.
  demoSite.offline = true;
  await tap('Next');
  await choose('It is pulled');
  await tap('Submit');
  await see('So put the steel there.');
  await tap('Continue');
  await write('steel');
  await tap('Submit');
  await tap('Continue');
  await write('12');
  await tap('Submit');
  await tap('Continue');
  await see('You have finished offline');
  await see('Correct answers: 3');

  const lesson = lessonOnSite(demoSite, Lessons.PASSWORD);
  const finished = (): number => finishedRetakes(demoSite, lesson, demoSite.user('aino')).length;
  // Still offline: the device holds a finished retake while the site knows of none. No
  // synchronisation is called by hand afterwards; going back with the connection restored has to
  // turn the 0 into 1.
  expect([await AddonModLessonOffline.hasFinishedRetake(lesson.id), finished()]).toEqual([true, 0]);
  demoSite.offline = false;
  await CoreNavigator.back();
  await vi.waitFor(() => expect(finished()).toBe(1));
  await tap('Start');
  await see('Attempts so far: 1');
});

test('a retake that was finished offline is finished once, and its end is shown', async () => {
  const lesson = lessonOnSite(demoSite, Lessons.EVERY_TYPE);
  await AddonModLesson.launchRetake(lesson.id);
  const { id, type } = (await AddonModLesson.getPages(lesson.id))[0].page;
  const page = { id, type } as AddonModLessonPageWSData;
  // The answer and the end are stored through the services, as if the retake had been taken
  // offline, so that the player finds them waiting when it opens.
  await AddonModLessonOffline.processPage(lesson.id, PRACTICE, 0, page, { jumpto: '-1' }, lesson.pages[1].id);
  await AddonModLessonOffline.finishRetake(lesson.id, PRACTICE, 0, true);
  // The site refuses the stored answer. That has to be reported, yet the retake still ends and can
  // be reviewed.
  demoSite.failNext('nopermission', { functionName: 'mod_lesson_process_page', message: 'Not this one' });
  await CoreNavigator.navigate(`/main/home/mod_lesson/${PRACTICE}/${Lessons.EVERY_TYPE}/player`);
  await see('Not this one', alertElement);
  await confirm();
  await see('Congratulations');
  await tap('Review the lesson');
  await see('How do we get over?');
  expect(finishedRetakes(demoSite, lesson, demoSite.user('aino'))).toHaveLength(1);
  expect(demoSite.received.filter(({ name }) => name === 'mod_lesson_finish_attempt')).toHaveLength(1);
});

test("an answer is given once, though the next page can't be read at first, unless it was changed", async () => {
  await openLesson(Lessons.ONLINE);
  await tap('Start');
  await tap('Next');
  await choose('Nothing');
  // Not awaited: the player's `canLeave` holds the navigation until the dialog is answered, which
  // happens only below.
  void CoreNavigator.back();
  await see('Are you sure you want to leave this page?', alertElement);
  await confirm('Cancel');

  await choose('It is pulled');
  await tap('Submit');
  pageElement()!.querySelector('form')!.requestSubmit(); // as when the user holds the key down
  await see('So put the steel there.');
  await tap('Continue');
  // The site accepts the answer, but reading the next page fails. The player then remembers that
  // page together with the answer it belongs to.
  const submitWithoutPaper = async (): Promise<void> => {
    demoSite.failNext('dberror', { functionName: 'mod_lesson_get_page_data', message: 'Out of paper' });
    await tap('Submit');
    await see('Out of paper', alertElement);
    await confirm();
  };
  await write('copper');
  await submitWithoutPaper();
  await write('steel');
  await submitWithoutPaper();
  await tap('Submit');
  await see('How many rods?');
  const { attempts } = currentRetake(demoSite, lessonOnSite(demoSite, Lessons.ONLINE), demoSite.user('aino'))!;
  // "copper" is sent and the next page fails; "steel" differs from the remembered answer, so it is
  // sent too; the second "steel" matches and only reads the page again. `slice(1)` drops the first
  // question's answer, and a duplicate from the held key would show up here.
  expect(attempts.slice(1).map(({ useranswer }) => useranswer)).toEqual(['copper', 'steel']);
});

test('an answer and the end count once, though nobody hears that they have arrived', async () => {
  const callsOf = (name: string): number => demoSite.received.filter((call) => call.name === name).length;
  // The call reaches the site but its reply is lost, so the user sees an error and submits the
  // same thing again once the connection is back.
  const submitTwice = async (breaksAfter: string): Promise<void> => {
    demoSite.breaksAfter = breaksAfter;
    await tap('Submit');
    await see('The connection to the site was lost', alertElement);
    await confirm();
    demoSite.offline = false;
    await tap('Submit');
  };
  await openLesson(Lessons.ONLINE);
  await tap('Start');
  await tap('Next');
  await choose('It is pulled');
  await submitTwice('mod_lesson_process_page');
  await see('Which metal');
  await write('steel');
  await tap('Submit');
  await see('How many rods?');
  await write('12');
  await submitTwice('mod_lesson_finish_attempt');
  await see('The attempt was finished on the site', alertElement);
  await confirm();
  // The player leaves by itself after this error, so the test doesn't navigate back.
  await see('Start');
  // Four calls are 2 for the first answer, whose reply was lost, and 1 each for "steel" and "12".
  // The end was sent once: the second Submit found the retake already over.
  expect([callsOf('mod_lesson_process_page'), callsOf('mod_lesson_finish_attempt')]).toEqual([4, 1]);
});

test('who chooses a page after the end takes the lesson once more', async () => {
  const choosePage = async (title: string): Promise<void> => {
    await vi.waitFor(() => expect(pageElement()!.querySelector('ion-buttons[slot=end] ion-button')).toBeTruthy());
    pageElement()!.querySelector<HTMLElement>('ion-buttons[slot=end] ion-button')!.click();
    // The menu opens in a modal outside the page, so the default container would not find its
    // entries.
    await tap(title, () => document.querySelector('ion-modal'));
    await vi.waitFor(() => expect(document.querySelector('ion-modal')).toBeNull());
  };
  await openLesson(Lessons.MENU);
  await tap('Start');
  await see('Press a square');
  await choosePage('Well carried');
  await tap('Finish');
  await see('Congratulations');
  // The retake is over by now, so `changePage` launches a new one instead of just loading the
  // page.
  await choosePage('Push or pull');
  await tap('Try it');
  await see('What happens to the rod below?');
  // Retakes count from 0, so 1 is the second. The array has to match in length as well: views from
  // the first retake must not carry over.
  expect(currentRetake(demoSite, lessonOnSite(demoSite, Lessons.MENU), demoSite.user('aino'))).toMatchObject({
    number: 1,
    views: [expect.anything()],
  });

  await choose('It is pushed');
  await choosePage('Well carried');
  await see('Are you sure you want to leave this page?', alertElement);
  await confirm('Cancel');
  await see('What happens to the rod below?');
});

test('a lesson that has changed can be taken offline as it was', async () => {
  CoreCourseModulePrefetchDelegate.registerHandler(AddonModLessonPrefetchHandler);
  await AddonModLessonPrefetchHandler.prefetch(await CoreCourse.getModule(Lessons.POINTS, PRACTICE), PRACTICE);
  // The status is set by hand, which marks the download as outdated without having to change the
  // lesson on the site.
  await CoreFilepool.storePackageStatus(
    CoreSites.getCurrentSiteId(),
    CoreConstants.OUTDATED,
    ADDON_MOD_LESSON_COMPONENT,
    Lessons.POINTS,
  );
  await openLesson(Lessons.POINTS);
  await see('Start');
  // The connection goes only after the first page is there, so that Start has to work from the
  // outdated download.
  playConnection('none');
  demoSite.offline = true;
  await tap('Start');
  await see('A beam bends');
});

test('who leaves while the lesson is being read leaves nothing behind', async () => {
  await openLesson(Lessons.ONLINE);
  await see('Start');
  // Emptied so that the checks below see only the requests made from the player on.
  demoSite.received.length = 0;
  const { asked, release } = holdAnswers(demoSite);
  await CoreNavigator.navigate(`/main/home/mod_lesson/${PRACTICE}/${Lessons.ONLINE}/player`);
  await asked;
  await vi.waitFor(() => expect(isBlocked(Lessons.ONLINE)).toBe(true));
  await CoreNavigator.back();
  // The block has to go while the answers are still held back, not just when the reading has
  // ended.
  await vi.waitFor(() => expect(isBlocked(Lessons.ONLINE)).toBe(false));
  release();
  await vi.waitFor(() => expect(demoSite.received).not.toEqual([]));
  // That nothing happens can't be polled for, so a fixed time has to pass before the checks.
  await CoreUtils.wait(100); // in which the lesson would begin
  await see('Start');
  expect([
    CoreNavigator.getCurrentPath().endsWith(`/${Lessons.ONLINE}`),
    demoSite.received.some(({ name }) => name === 'mod_lesson_launch_attempt'),
  ]).toEqual([true, false]);
});

test('the time ends the lesson', async () => {
  await openLesson(Lessons.TIMED);
  await tap('Start');
  await see('A beam bends');
  await vi.waitFor(() => expect(pageElement()!.querySelector('.core-timer-time-left')).toBeTruthy());
  const { timelimit } = lessonOnSite(demoSite, Lessons.TIMED);
  // Only `Date` is faked, so real timers keep running and polling works. Each call starts from the
  // date already faked, so the shifts add up.
  const pass = (): void => void vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + timelimit * 1000 });

  // not when only the clock of the device is set forward
  demoSite.clockAhead = -timelimit * 1000;
  // With a limit of 60 seconds, the device is now 60 ahead and the site's clock, set 60 behind it,
  // has not moved. The second call puts the site 60 ahead too, and the time is really over.
  pass();
  await vi.waitFor(() => expect(demoSite.received.at(-1)?.name).toBe('core_webservice_get_site_info'));
  await CoreUtils.wait(500);
  await see('A beam bends');

  pass();
  await see('Your time is over');
  expect(demoSite.received.findLast(({ name }) => name === 'mod_lesson_finish_attempt')?.params).toMatchObject({
    outoftime: 'true',
  });
});

test('teachers see how a group has done, and each retake', async () => {
  await logIn(demoSite, 'teacher');
  // The group must narrow the report: one student is listed and another must be missing.
  await openLesson(Lessons.EVERY_TYPE, { action: 'report', group: 92 });
  await see('Average score');
  await see('Jun Park');
  expect(pageElement()?.textContent).not.toContain('Dmitri Orlov');
  await CoreNavigator.navigate(
    `/main/home/mod_lesson/${PRACTICE}/${Lessons.EVERY_TYPE}/user-retake/${demoSite.user('elif').id}`,
    { params: { retake: 0 } },
  );
  await see('True/false: Stone');
  // 0 is a real retake number here and must reach the site rather than be dropped as an empty
  // value.
  expect(demoSite.received.findLast(({ name }) => name === 'mod_lesson_get_user_attempt')?.params).toMatchObject({
    lessonattempt: '0',
  });
});
