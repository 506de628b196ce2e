/*
 * Plays the quiz pages in the DOM against a demo site, as a user would, by tapping buttons, typing
 * answers and closing alerts. The set-up before a test creates the demo site, mounts the quiz's
 * routes and logs in; the test then steers that shared site by changing a quiz's pages, letting a
 * call fail or cutting the line. What came of it is read from the visible page, from the calls the
 * site has received, or from what is stored on the device. The helpers poll until something is
 * there, so what counts is the order of steps: a fault has to be set up right before the tap that
 * should meet it.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreFile } from '@/core/services/file';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreNetworkService } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { draftArea } from '../../../../../demo-site/data/files';
import { BANK } from '../../../../../demo-site/questions/bank';
import { attemptsAt } from '../../../../../demo-site/quizzes/attempts';
import { findQuiz } from '../../../../../demo-site/quizzes/quizzes';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModQuizPlayedAttempt } from '../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../constants';
import { AddonModQuizLazyModule } from '../quiz-lazy.module';
import { AddonModQuizModuleHandler } from '../services/handlers/module';
import { AddonModQuizPrefetchHandlerService } from '../services/handlers/prefetch';
import { AddonModQuiz, AddonModQuizProvider } from '../services/quiz';
import { AddonModQuizOffline } from '../services/quiz-offline';
import { fillIn, PRACTICE, Quizzes, QUIZ_TEST_SCHEMAS } from '../testing';

/**
 * The id of a course module, handed to openQuiz, and not a duration. The test that uses it moves
 * the clock by 601 seconds to get past the end.
 */
const TEN_MINUTES = 9084;

/** Not from what is stored. */
const NEW = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };

/**
 * Set anew before a test begins. Tests change it in place and read its list of received calls,
 * which also holds the calls they caused themselves through the services.
 */
let demoSite: DemoSite;

beforeEach(async () => {
  // Comes first, as the log-in below needs the site.
  demoSite = await useDemoSite({ schemas: QUIZ_TEST_SCHEMAS });
  // The same path that openQuiz navigates to, so the two have to be changed together.
  usePages([{ path: 'main/home/mod_quiz', loadChildren: () => AddonModQuizLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  CoreCourseModuleDelegate.registerHandler(AddonModQuizModuleHandler);
});

afterEach(() => {
  // passTime leaves a faked Date behind, and the next test would begin with a clock that is ahead.
  vi.useRealTimers();
});

/**
 * Ionic keeps the pages one has come from in the outlet and hides them, and a page that is moving
 * in is invisible at first. Without those two, what is left is the page the user sees, or null
 * between pages.
 */
const pageElement = (): HTMLElement | null =>
  document.querySelector('ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)');
/**
 * Compares the whole trimmed text, so "Submit" doesn't find "Submit all and finish". A button
 * without text is found by its aria-label, and one inside a hidden element is passed over. Without
 * a container the result is undefined, as when nothing matches.
 */
const button = (text: string, within: ParentNode | null = pageElement()): HTMLElement | undefined =>
  Array.from(within?.querySelectorAll<HTMLElement>('ion-button, button') ?? []).find(
    (element) => (element.textContent.trim() || element.ariaLabel) === text && !element.closest('[hidden]'),
  );
/**
 * Waits for the button and clicks it. The container comes as a function because it is looked up
 * again in each round: an alert or a modal may not be there yet. While it gives null, the current
 * page is searched instead, so a button of the same name on the page would be taken.
 */
async function tap(text: string, within?: () => ParentNode | null): Promise<void> {
  await vi.waitFor(() => expect(button(text, within?.() ?? pageElement()), `the button "${text}"`).toBeTruthy());
  button(text, within?.() ?? pageElement())!.click();
}
/**
 * Takes the first alert in the document, whatever it says. Where an older alert may still be
 * around, tests tap with a selector that asks for a cancel button.
 */
const confirm = (text = 'OK'): Promise<void> => tap(text, () => document.querySelector('ion-alert'));
/** Waits for an alert and closes it. It may not listen yet when it comes. */
async function closeAlert(text = ''): Promise<void> {
  // An alert with a cancel button is a question, and is left for the test to answer.
  const alert = (): Element | null => document.querySelector('ion-alert:not(:has(.alert-button-role-cancel))');
  // The empty default fits whatever the alert says, but there has to be one: without an alert the
  // text is undefined and the check fails until it comes.
  await vi.waitFor(() => expect(alert()?.textContent).toContain(text));
  // Click and check stand in the same polled callback, so the click is repeated until the alert
  // has left the DOM.
  await vi.waitFor(() => {
    button('OK', alert())?.click();
    expect(alert()).toBeNull();
  });
}
/** Sets the clock forward, in seconds. */
const passTime = (seconds: number): void =>
  void vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + seconds * 1000 });
/**
 * Looks up the page in each round, so it also waits for a page that is still moving in. A text
 * that the page before shows as well would pass too early.
 */
async function see(text: string): Promise<void> {
  await vi.waitFor(() => expect(pageElement()?.textContent).toContain(text));
}
/**
 * Types into the first text field of the card that contains the question, so it suits questions
 * that are answered with a single text.
 */
async function answer(question: string, text: string): Promise<void> {
  await see(question);
  const card = Array.from(pageElement()!.querySelectorAll('addon-mod-quiz-question-card')).find(({ textContent }) =>
    textContent.includes(question),
  )!;
  // The text of a card can be there before its field.
  await vi.waitFor(() => expect(card.querySelector('input[type="text"]')).toBeTruthy());
  // Setting the value from code fires no event, so the input event that typing would cause is sent
  // by hand. It has to bubble to reach listeners further up.
  Object.assign(card.querySelector('input[type="text"]')!, { value: text }).dispatchEvent(
    new Event('input', { bubbles: true }),
  );
}
/**
 * Reads the module first and hands it to the page as a parameter. Called while another quiz is
 * open, it puts the new page on top, which is how some tests go elsewhere.
 */
async function openQuiz(id: number): Promise<void> {
  const module = await CoreCourse.getModule(id, PRACTICE);
  await CoreNavigator.navigate(`/main/home/mod_quiz/${PRACTICE}/${id}`, { params: { module } });
}

test('somebody takes a quiz, and sees what was right', async () => {
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  await tap('Next');
  // keyboards and screen readers go on from the beginning of the new page
  await vi.waitFor(() => expect(document.activeElement?.textContent).toMatch(/^\s*Question 4/));
  await answer('the last stone of an arch', 'keystone');
  // The fault hits one call. It is set after the second page has come, so that it meets the tap on
  // Submit and not the one on Next. The second Submit gets through, which shows that the page has
  // stayed usable.
  demoSite.failNext('dberror', { functionName: 'mod_quiz_process_attempt', message: 'Out of paper' });
  await tap('Submit');
  await closeAlert('Out of paper');
  await tap('Submit');

  await see('Summary of your attempt');
  await tap('Submit all and finish');
  await confirm();
  // Both answers count, the one given before the failed call and the one that was part of it.
  await see('4 out of 10 (40%)');
  // The review opens by itself after the attempt is submitted, as no further tap leads there.
  expect(CoreNavigator.getCurrentPath()).toMatch(/\/review\/\d+$/);
});

test('the beginning and the end of an attempt are known, also when the line breaks right after that', async () => {
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  // The state of the last attempt in the list, or undefined as long as there is none.
  const readState = async () => (await AddonModQuiz.getUserAttempts(quiz.id)).at(-1)?.state;
  expect(await readState()).toBeUndefined();
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  // Cut before the list is read again, so the state has to come from the device. Whoever starts or
  // finishes an attempt must therefore see to it that the stored list is up to date, and can't
  // leave that to the next read.
  playConnection('none');
  expect(await readState()).toBe('inprogress');
  playConnection('wifi');
  // No answers, and true to finish the attempt, which takes the state from "inprogress" to
  // "finished".
  await new AddonModQuizPlayedAttempt(quiz, attempt, {}, false).save(async () => ({}), true);
  playConnection('none');
  expect(await readState()).toBe('finished');
});

test('who leaves the quiz before his review has come is not called back', async () => {
  // A single page with one question, so that Submit is there at once.
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [['beam']];
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await tap('Submit');
  await tap('Submit all and finish');
  // A promise that the test settles itself, to hold back the review until the user is elsewhere.
  const review = new CorePromisedValue<never>();
  const read = vi.spyOn(TestBed.inject(AddonModQuizProvider), 'getAttemptReview').mockReturnValue(review);
  await tap('OK', () => document.querySelector('ion-alert:has(.alert-button-role-cancel)'));
  // The review has to be under way before the user leaves. Otherwise nothing could call him back,
  // and the test would pass without showing anything.
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  // the other page is still moving in
  await openQuiz(Quizzes.OFFLINE);
  // Spied on only now, so that the way to the other quiz isn't counted.
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath');
  review.resolve(undefined as never);
  // Lets the code that waited for the review run on. Without these ticks the check would come
  // before a wrong call could.
  await CoreUtils.nextTicks(3);
  expect(navigate).not.toHaveBeenCalled();
});

test('answers to questions of all types are sent', async () => {
  const names = Object.keys(BANK);
  // One page with a question for each key of the bank, in the order of names, which the check at
  // the end relies on.
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [names];
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await see('Which side of a loaded beam');
  // Submit collects what is on the page, so the questions have to be ready first.
  await CoreDirectivesRegistry.waitDirectivesReady(pageElement()!, '.addon-mod-quiz-together');
  await tap('Submit');
  await see('Summary of your attempt');
  const data = demoSite.received.find(({ name }) => name === 'mod_quiz_process_attempt')!.params['data'] as {
    name: string;
  }[];
  // Slots count from 1 and the index from 0: names[0] needs a field that ends in
  // ":1_:sequencecheck", names[1] one with ":2_". What is left over are the types that were not
  // sent, so a failure says which ones.
  expect(names.filter((_, index) => !data.some(({ name }) => name.endsWith(`:${index + 1}_:sequencecheck`)))).toEqual(
    [],
  );
});

test('a page that is still open replaces no answer that was given elsewhere since, of whatever type', async () => {
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [Object.keys(BANK)];
  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(id, {});
  // NEW asks the site, so that the answers filled in match its present state.
  const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, NEW);
  const filled = fillIn(questions);
  await AddonModQuiz.processAttemptOnline(attempt.id, filled, {});
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Continue your attempt');
  await see('Which side of a loaded beam');
  await CoreDirectivesRegistry.waitDirectivesReady(pageElement()!, '.addon-mod-quiz-together');
  // Blanks the answers behind the back of the open page, which still shows the filled ones: a pair
  // like x_answer and "a" becomes x_answer and "".
  const emptied = Object.keys(CoreQuestion.getBasicAnswers(filled)).map((name) => [name, '']);
  await AddonModQuiz.processAttemptOnline(attempt.id, Object.fromEntries(emptied), {});
  await tap('Submit');
  await see('Summary of your attempt');
  // The last call, since the answers that the test sent itself stand before it in the list.
  const { params } = demoSite.received.findLast(({ name }) => name === 'mod_quiz_process_attempt')!;
  const names = (params['data'] as { name: string }[]).map(({ name }) => name);
  // Nobody has typed on the page, so it may send the extra fields but no answer. An answer in this
  // list would bring back what was emptied elsewhere.
  expect(names.filter((name) => !CoreQuestion.isExtraAnswer(name))).toEqual([]);
});

test('an attempt is submitted once, however often somebody taps', async () => {
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [['beam']];
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await tap('Submit');
  await vi.waitFor(() => expect(button('Submit all and finish')).toBeTruthy());
  // Clicked directly and without an await in between, as tap would wait before the second click
  // and give the page time to react.
  const submit = button('Submit all and finish')!;
  submit.click();
  submit.click();
  // only the question has a button to cancel, and not an error that the test before has left
  await tap('OK', () => document.querySelector('ion-alert:has(.alert-button-role-cancel)'));
  await see('0 out of 10 (0%)');
  // Counted by the parameter and not by the function, as leaving a page goes through the same
  // function without finishing the attempt.
  expect(demoSite.received.filter(({ params }) => params['finishattempt'] === 'true')).toHaveLength(1);
});

test('who submits once more, as nobody has heard of the first time, is told of no error', async () => {
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [['beam']];
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await tap('Submit');
  // In the first round the site closes the attempt but its reply is lost; in the second it is
  // asked to close what is closed already. The user should get to his result all the same.
  for (const isLost of [true, false]) {
    await tap('Submit all and finish');
    // Set after the question has been asked for and before OK, so that the call that finishes the
    // attempt is the one without a reply.
    if (isLost) demoSite.breaksAfter = 'mod_quiz_process_attempt';
    await tap('OK', () => document.querySelector('ion-alert:has(.alert-button-role-cancel)'));
    if (isLost) await closeAlert('can’t connect');
    // The line stays broken until it is mended here. In the second round this changes nothing.
    demoSite.offline = false;
  }
  await see('0 out of 10 (0%)');
});

test('an answer without a line is there again, and reaches the site when the user comes back', async () => {
  await openQuiz(Quizzes.OFFLINE);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  playConnection('none');
  // From here on the pages come from the device, as the quiz was downloaded when the attempt
  // began.
  await tap('Next');
  await answer('the last stone of an arch', 'keystone');
  await tap('Previous');
  await see('Which side of a loaded beam');
  // the answer is saved on the device
  await see('Answer saved');
  await vi.waitFor(() =>
    expect(pageElement()!.querySelector<HTMLInputElement>('input[type="text"]')?.value).toBe('bottom'),
  );

  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE);
  // While the player is open, the quiz is blocked for synchronising, and one attempt waits on the
  // device. Both have to hold before the line comes back, or the rest would show nothing.
  expect([
    CoreSync.isBlocked(ADDON_MOD_QUIZ_COMPONENT, id),
    (await AddonModQuizOffline.getQuizAttempts(id)).length,
  ]).toEqual([true, 1]);
  playConnection('wifi');
  // Leaving the player and going on with the attempt is what has to bring the answers to the site.
  await CoreNavigator.back();
  await tap('Continue your attempt');
  await vi.waitFor(async () => expect(await AddonModQuizOffline.getQuizAttempts(id)).toEqual([]));
  // Two pages were answered, but a single call brings them.
  expect(demoSite.received.filter(({ name }) => name === 'mod_quiz_process_attempt')).toHaveLength(1);
});

test('nobody is asked to go on with an attempt that was finished without a line', async () => {
  await openQuiz(Quizzes.OFFLINE);
  await tap('Attempt quiz');
  await see('Which side of a loaded beam');
  // The attempt has begun on the site; the rest of it, up to the end, happens on the device.
  playConnection('none');
  await tap('Next');
  await tap('Submit');
  await tap('Submit all and finish');
  await confirm();
  await see('Finished, but not synchronised yet');
  // Checked after the message above has come, as the button would also be missing on a page that
  // is still loading.
  expect(button('Continue your attempt')).toBeUndefined();
});

test("who can't get in can try again, with the attempt that has begun", async () => {
  await openQuiz(Quizzes.SEVERAL_PAGES);
  // The attempt begins, but reading its summary fails, so the site has an attempt that the user
  // hasn't got into.
  demoSite.failNext('dberror', { functionName: 'mod_quiz_get_attempt_summary' });
  await tap('Attempt quiz');
  await confirm();
  await tap('Start attempt');
  await see('Which side of a loaded beam');
  // The second tap goes on with the attempt from the first one. A second start would show up here
  // as a second call.
  expect(demoSite.received.filter(({ name }) => name === 'mod_quiz_start_attempt')).toHaveLength(1);
});

test('where one can only go forward, a page that could not be read is read later', async () => {
  await openQuiz(Quizzes.FORWARD);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  // Reading the next page fails, not the saving of this one. As there is no way back in this quiz,
  // the second tap must lead to the page that is still owed.
  demoSite.failNext('dberror', { functionName: 'mod_quiz_get_attempt_data', message: 'Out of paper' });
  await tap('Next');
  await closeAlert('Out of paper');
  await tap('Next');
  // The first page has to be gone before looking for Submit, which shows that the second tap has
  // really moved on.
  await vi.waitFor(() => expect(pageElement()!.textContent).not.toContain('Which side of a loaded beam'));
  await see('Submit');
});

test("the files of an answer are still there when the next page can't be read", async () => {
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [['report'], ['beam']];
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await vi.waitFor(() => expect(button('Add file')).toBeTruthy());
  // Adds the file to the list that the page works with, in place of a file picker. This relies on
  // getFiles handing out the list itself and not a copy.
  CoreFileSession.getFiles(ADDON_MOD_QUIZ_COMPONENT, `${Quizzes.SEVERAL_PAGES}_1_1`).push(
    await CoreFile.writeFile('tmp/bridge.txt', 'A bridge'),
  );

  demoSite.failNext('dberror', { functionName: 'mod_quiz_get_attempt_data', message: 'Out of paper' });
  await tap('Next');
  await closeAlert('Out of paper');
  await tap('Next');
  await see('Which side of a loaded beam');

  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  // Asked of the site, since the point is what has arrived there.
  const [attempt] = await AddonModQuiz.getUserAttempts(id, NEW);
  const {
    questions: [question],
  } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, NEW);
  expect(question.responsefileareas).toMatchObject([{ area: 'attachments', files: [{ filename: 'bridge.txt' }] }]);
  // The second tap sends the page again, and must not take the file that has already arrived for
  // one to be deleted.
  expect(demoSite.received.map(({ name }) => name)).not.toContain('core_files_delete_draft_files');
});

test.each([true, false])(
  'a file of an essay can be taken away where the site can delete it (%s)',
  async (canDelete) => {
    const quiz = findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES);
    quiz.pages = [['report']];
    if (!canDelete) demoSite.missingFunctions.add('core_files_delete_draft_files');
    // The functions that a site offers come with its info, so that has to be read again after one
    // was taken away.
    await CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId());
    await AddonModQuiz.startAttempt((await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES)).id, {});
    const user = demoSite.user('aino');
    // The record that the demo site keeps of the attempt, which exists since startAttempt above.
    const [
      {
        questions: [essay],
      },
    ] = attemptsAt(demoSite, quiz, user);
    // The file is laid into draft area 77 first, and the answer then names that area by its
    // number, as an upload from elsewhere would.
    demoSite.files.add(`${draftArea(user, 77)}plan.pdf`, 'A bridge');
    essay.save({ [`${essay.prefix}attachments`]: '77' });
    await openQuiz(Quizzes.SEVERAL_PAGES);
    await tap('Continue your attempt');
    await see('plan.pdf');
    // The button to delete is the one in the danger colour. The file's name has been seen by now,
    // so a missing button is not just a list that hasn't loaded.
    expect(!!pageElement()!.querySelector('core-file [color="danger"]')).toBe(canDelete);
  },
);

test('who has one answer checked keeps the files of another, also when the rest happens on the device', async () => {
  // Changed before the quiz is opened, so that the download has it, too. The essay and the
  // question to be checked share the first page, and a check of one must not cost the other its
  // files.
  Object.assign(
    findQuiz(demoSite, ({ id }) => id === Quizzes.OFFLINE),
    { pages: [['report', 'beam'], ['stone']], preferredbehaviour: 'immediatefeedback' },
  );
  await openQuiz(Quizzes.OFFLINE);
  await tap('Attempt quiz');
  await vi.waitFor(() => expect(button('Add file')).toBeTruthy());
  CoreFileSession.getFiles(ADDON_MOD_QUIZ_COMPONENT, `${Quizzes.OFFLINE}_1_1`).push(
    await CoreFile.writeFile('tmp/bridge.txt', 'A bridge'),
  );
  await answer('Which side of a loaded beam', 'bottom');
  await tap('Check');
  await confirm();
  await see('Correct');

  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE);
  const [attempt] = await AddonModQuiz.getUserAttempts(id, NEW);
  const {
    questions: [question],
  } = await AddonModQuiz.getAttemptData(attempt.id, 0, { confirmdatasaved: '1' }, NEW);
  expect(question.responsefileareas).toMatchObject([{ area: 'attachments', files: [{ filename: 'bridge.txt' }] }]);
  // The essay is the first question on the page and is skipped; the second is the one that was
  // checked.
  const [, checked] = await AddonModQuiz.getAttemptSummary(attempt.id, {}); // as the list of questions shows it
  expect(checked.state).toBe('gradedright');
});

test('an answer that was also given elsewhere is sent with what the site wants to see now', async () => {
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const [attempt] = await AddonModQuiz.getUserAttempts(id, NEW);
  // Answers the same question past the open page, which still holds the check number from before
  // this answer.
  await AddonModQuiz.processAttemptOnline(
    attempt.id,
    { [`q${attempt.uniqueid}:1_answer`]: 'top', [`q${attempt.uniqueid}:1_:sequencecheck`]: '1' },
    {},
  );

  await tap('Next');
  await see('the last stone of an arch');
  const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, NEW);
  // The page was sent last, so its "bottom" replaces "top". Sent with the old check number, it
  // would not have counted.
  expect(questions[0].html).toContain('value="bottom"');
});

test('nobody leaves without knowing that the answers are not saved', async () => {
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  // The same failure twice: who cancels stays in the player, who confirms leaves without saving.
  for (const [choice, stays] of [
    ['Cancel', true],
    ['OK', false],
  ] as const) {
    // A fault is used up by one call, so each round needs its own.
    demoSite.failNext('dberror', { functionName: 'mod_quiz_process_attempt' });
    // Not awaited, as going back can't end before the test has answered the question below.
    void CoreNavigator.back();
    await vi.waitFor(() => expect(document.querySelector('ion-alert')?.textContent).toContain('leave the quiz anyway'));
    await confirm(choice);
    // Without this wait the second round could find the alert of the first.
    await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeNull());
    if (stays) expect(CoreNavigator.getCurrentPath()).toMatch(/\/player$/);
  }
  await see('Continue your attempt');
});

test('what somebody has written when the session ends is there again after the log-in', async () => {
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  // The session ends at the very call that saves the page on leaving. Unlike after other errors,
  // no question is answered here: the page has to let the user go.
  demoSite.failNext('tokeninvalid', { functionName: 'mod_quiz_process_attempt' });
  // as the page does on which the user logs in again
  void CoreNavigator.back();
  await tap('Continue your attempt');
  await see('Which side of a loaded beam');
  await vi.waitFor(() =>
    expect(pageElement()!.querySelector<HTMLInputElement>('input[type="text"]')?.value).toBe('bottom'),
  );
  const { id } = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  // Once the attempt has been gone on with, nothing may be left waiting on the device.
  expect(await AddonModQuizOffline.getQuizAttempts(id)).toEqual([]);
});

test('an answer that was checked without anybody hearing of it can be checked again', async () => {
  Object.assign(
    findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES),
    { pages: [['beam']], preferredbehaviour: 'immediatefeedback' },
  );
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await answer('Which side of a loaded beam', 'bottom');
  // The site checks the answer, and only the reply is lost. The page still offers Check, and the
  // second tap has to cope with a question that has moved on.
  demoSite.breaksAfter = 'mod_quiz_process_attempt';
  await tap('Check');
  await confirm();
  await closeAlert('can’t connect');
  demoSite.offline = false;
  await tap('Check');
  await confirm();
  await see('Correct');
});

test('an attempt whose clock runs is gone on with, though nobody has heard that it has begun', async () => {
  // A function, as the modal is looked up again whenever a tap waits for it.
  const modal = (): Element | null => document.querySelector('ion-modal');
  await openQuiz(Quizzes.TIMED);
  await tap('Attempt quiz');
  // The attempt begins on the site and its clock runs, while the app has seen nothing but an
  // error. The second tap has to find that attempt.
  demoSite.breaksAfter = 'mod_quiz_start_attempt';
  await tap('Start attempt', modal);
  // closes the message that there is no connection
  await closeAlert();
  demoSite.offline = false;
  await tap('Start attempt', modal);
  await see('Which side of a loaded beam');
});

test('who goes elsewhere while a quiz is being downloaded stays there', async () => {
  await openQuiz(Quizzes.OFFLINE);
  await vi.waitFor(() => expect(button('Attempt quiz')).toBeTruthy());
  // Watches without replacing anything: the real download runs, and its promise can be awaited
  // below.
  const download = vi.spyOn(TestBed.inject(AddonModQuizPrefetchHandlerService), 'prefetch');
  button('Attempt quiz')!.click();
  await openQuiz(Quizzes.SEVERAL_PAGES);
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath');
  // The download has to end before the check, as that is the moment when the first page could open
  // its player.
  await download.mock.results[0].value;
  await CoreUtils.nextTicks(3);
  expect(navigate).not.toHaveBeenCalled();
});

test('a line that is gone for a moment when the time is over costs nobody the answers', async () => {
  await openQuiz(Quizzes.TIMED);
  await tap('Attempt quiz');
  await tap('Start attempt', () => document.querySelector('ion-modal'));
  await answer('Which side of a loaded beam', 'bottom');
  // Spied on at the prototype, since the page creates its played attempt itself.
  const save = vi.spyOn(AddonModQuizPlayedAttempt.prototype, 'save');
  demoSite.offline = true;
  passTime(61);
  // The line may come back only after one save has failed, or there would be nothing to try again.
  await vi.waitFor(() => expect(save.mock.settledResults[0]?.type).toBe('rejected'));
  demoSite.offline = false;
  await vi.waitFor(() => expect(pageElement()?.textContent).toContain('To have it graded, submit it by'));
  // The failed try never reached the site, so the repeated one is the only call in the list.
  expect(demoSite.received.filter(({ params }) => params['timeup'] === 'true')).toHaveLength(1);
});

test.each([
  ['go with the next tap', false],
  ['are not taken for sent when the site has closed the attempt', true],
])('answers that could not be sent when the time was over %s', async (_result, isClosed) => {
  await openQuiz(Quizzes.TIMED);
  await tap('Attempt quiz');
  await tap('Start attempt', () => document.querySelector('ion-modal'));
  await answer('Which side of a loaded beam', 'bottom');
  demoSite.offline = true;
  // 61 seconds are enough to get past the end of this quiz, as in the tests below.
  passTime(61);
  await closeAlert('can’t connect');
  demoSite.offline = false;
  // Set when the line is back, so that it meets the second try. The user must then hear that the
  // attempt is closed, and not that his answers have arrived.
  if (isClosed)
    demoSite.failNext('attemptalreadyclosed', { functionName: 'mod_quiz_process_attempt', message: 'Already closed' });
  // The time is over, so this tap sends what is still waiting instead of turning the page.
  await tap('Next');
  await (isClosed ? closeAlert('Already closed') : see('To have it graded, submit it by'));
});

test('answers that could not be sent when the time was over go when the line is back', async () => {
  const connects = new Subject<void>();
  // Stands in for the signal that the connection is stable, so the test decides when it comes. It
  // has to be in place before the quiz is opened and subscribes to it.
  vi.spyOn(TestBed.inject(CoreNetworkService), 'onConnectShouldBeStable').mockReturnValue(connects);
  await openQuiz(Quizzes.TIMED);
  await tap('Attempt quiz');
  await tap('Start attempt', () => document.querySelector('ion-modal'));
  await answer('Which side of a loaded beam', 'bottom');
  demoSite.offline = true;
  passTime(61);
  await closeAlert('can’t connect');
  await see('Not sent yet');
  demoSite.offline = false;
  // No tap follows: the signal alone has to send the answers.
  connects.next();
  await see('To have it graded, submit it by');
});

test('when the time is over, the site gets the page, and the user may still submit', async () => {
  await openQuiz(Quizzes.TIMED);
  await tap('Attempt quiz');
  await tap('Start attempt', () => document.querySelector('ion-modal'));
  await answer('Which side of a loaded beam', 'bottom');
  passTime(61);
  await see('To have it graded, submit it by');
  const calls = demoSite.received.filter(({ name }) => name === 'mod_quiz_process_attempt');
  // The page goes out as late but unfinished, which leaves the submitting to the user.
  expect(calls.map(({ params }) => [params['finishattempt'], params['timeup']])).toEqual([['false', 'true']]);

  // without a question: there is no way back anyway
  await tap('Submit all and finish');
  await see('2 out of 10 (20%)');
});

test('when the time is over while somebody looks at something else, that stays, and the attempt is closed', async () => {
  await openQuiz(TEN_MINUTES);
  await tap('Attempt quiz');
  await tap('Start attempt', () => document.querySelector('ion-modal'));
  await answer('Which side of a loaded beam', 'bottom');
  await openQuiz(Quizzes.SEVERAL_PAGES);
  await tap('Attempt quiz');
  await see('Which side of a loaded beam');
  // Marks where the list of calls ends now, so that the search below sees later ones only.
  const { length } = demoSite.received;

  passTime(601);
  await vi.waitFor(() =>
    expect(demoSite.received.slice(length).find(({ params }) => params['timeup'] === 'true')).toBeTruthy(),
  );
  // The page may still be covered while the other attempt is closed, and going back has to wait
  // for that.
  await vi.waitFor(() => expect(document.querySelector('ion-loading')).toBeNull());
  expect(CoreNavigator.getCurrentPath()).toContain(`${Quizzes.SEVERAL_PAGES}/player`);
  // The first step back leads to the second quiz, whose attempt is still open. The next one leads
  // to the first quiz, which is closed by now and graded with its one answer.
  await CoreNavigator.back();
  await see('Continue your attempt');
  await CoreNavigator.back();
  await see('2 out of 10 (20%)');
});
