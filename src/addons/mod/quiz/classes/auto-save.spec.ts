/*
 * Runs the auto-save against a demo site, with a detached element as the page and a small form in
 * it. The first test drives the timers by hand and compares the calls that reach the site with
 * what was written at each stage. The second lets a save fail, changes the answers and drops the
 * pending save, then checks that what the device kept reaches the site through a synchronisation.
 */
import { TestBed } from '@angular/core/testing';
import { filter, firstValueFrom } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModQuiz } from '../services/quiz';
import { AddonModQuizSync } from '../services/quiz-sync';
import { PRACTICE, Quizzes, useQuizzes } from '../testing';
import { AddonModQuizAutoSave } from './auto-save';

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useQuizzes());
});
afterEach(() => {
  // The first test fakes timers; if it fails midway, the next one must not inherit them.
  vi.useRealTimers();
});

test('answers are saved while somebody is still writing, and again when that has failed', async () => {
  const explain = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openPopover').mockResolvedValue(undefined);
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const page = document.createElement('div');
  // The first entry comes on subscribing, as the current state is emitted at once.
  const errors: boolean[] = [];
  const autoSave = new AddonModQuizAutoSave('answers', 'button', page);
  page.innerHTML = `<form name="answers"><input name="q${attempt.uniqueid}:1_answer"></form>`;
  autoSave.onError().subscribe((isError) => errors.push(isError));
  // Setting the value fires no event, so a change is noticed only by a periodic check, a touch or
  // a pause of the app.
  const write = (text: string): void => {
    page.querySelector('input')!.value = text;
  };
  const saved = (): unknown[] =>
    demoSite.received.filter(({ name }) => name === 'mod_quiz_save_attempt').map(({ params }) => params['data']);
  const sent = (value: string): unknown => [{ name: `q${attempt.uniqueid}:1_answer`, value }];

  // Date is not faked, so it runs at its real pace while minutes of timers are skipped.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  /** Lets time pass, and then the call through. */
  const pass = async (seconds: number, calls: number): Promise<void> => {
    for (let second = 0; second < seconds; second++) await vi.advanceTimersByTimeAsync(1000);
    // Real work behind the call may need more turns; the limit of 500 lets a missing call fail in
    // the assertion instead of hanging the test.
    for (let time = 0; saved().length < calls && time < 500; time++) await vi.advanceTimersByTimeAsync(1);
    await vi.advanceTimersByTimeAsync(1000);
  };
  autoSave.startCheckChangesProcess(quiz, attempt, {}, false);
  // With the extra second at the end this advances 5 seconds, past the 2.5 seconds after which the
  // baseline is taken.
  await pass(4, 0);
  const late = document.createElement('fieldset');
  late.innerHTML = ['answer', ':sequencecheck']
    .map((field) => `<input name="q${attempt.uniqueid}:2_${field}" value="1">`)
    .join('');
  // The second question arrives after the baseline. Its values are new, but its slot was absent at
  // the previous check, so they don't count as an edit.
  page.querySelector('form')!.append(late);
  await pass(70, 0);
  // nobody has changed anything since the page was opened
  expect(saved()).toEqual([]);
  late.remove();

  demoSite.failNext('dberror', { functionName: 'mod_quiz_save_attempt' });
  write('top');
  // A check sees the change within 5 seconds, and the autosave pause of the quiz follows.
  await pass(66, 1);
  write('bottom');
  // The failure has already set the next timer, and the retry reads the form when it fires, so it
  // sends the newer text.
  await pass(60, 2);
  // One explanation for one failure; the last false comes from the successful retry.
  expect([saved(), errors, explain.mock.calls.length]).toEqual([
    [sent('top'), sent('bottom')],
    [false, true, false],
    1,
  ]);

  write('both');
  // The property is read-only, hence the mocked getter.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange')); // from now on, the system may end the app
  await pass(1, 3);
  expect(saved().at(-1)).toEqual(sent('both'));

  autoSave.stopCheckChangesProcess();
  write('neither');
  // Stopping also ends the subscription to pauses, so this event must not cause a fourth save.
  document.dispatchEvent(new Event('visibilitychange'));
  await pass(120, 3);
  expect(saved()).toHaveLength(3);

  const field = page.querySelector('input')!;
  field.remove();
  autoSave.startCheckChangesProcess(quiz, attempt, {}, false);
  // With no field in the form, this touch takes an empty baseline.
  page.dispatchEvent(new Event('pointerdown')); // somebody cannot wait for the question
  page.querySelector('form')!.append(field);
  // One slot now against none before makes this touch check again. That records the field with its
  // old text, so the next change counts as an edit without any timer having run.
  field.dispatchEvent(new Event('keydown'));
  write('at once');
  document.dispatchEvent(new Event('visibilitychange'));
  await pass(1, 4);
  expect(saved().at(-1)).toEqual(sent('at once'));
  autoSave.stopCheckChangesProcess();
});

test('when the app ends, an answer deleted after a save does not come back, and a choice made since does', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openPopover').mockResolvedValue(undefined);
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const page = document.createElement('div');
  const fields = [1, 2].map((slot) => {
    const name = `q${attempt.uniqueid}:${slot}_`;
    const type = slot === 1 ? 'text' : 'radio';
    return `<input type="${type}" name="${name}answer"><input name="${name}:sequencecheck" value="1">`;
  });
  page.innerHTML = `<form name="answers">${fields.join('')}</form>`;
  const autoSave = new AddonModQuizAutoSave('answers', 'button', page);
  autoSave.startCheckChangesProcess(quiz, attempt, {}, false);
  // Takes the baseline at once, without waiting for the timer.
  page.dispatchEvent(new Event('keydown'));
  page.querySelector('input')!.value = 'top';
  demoSite.breaksAfter = 'mod_quiz_save_attempt';
  document.dispatchEvent(new Event('visibilitychange'));
  // Waits until the failed save has been reported, so that the edits below come after it.
  await firstValueFrom(autoSave.onError().pipe(filter((isError) => isError)));

  page.querySelector('input')!.value = '';
  page.querySelector<HTMLInputElement>('[type=radio]')!.checked = true;
  // Nothing is known of the site's answers after the failure, so both questions count as typed.
  // The emptied text is therefore kept as an explicit empty value.
  autoSave.checkChanges(quiz, attempt, {}, false);
  autoSave.stopCheckChangesProcess();
  // Drops the save that is still due, which leaves the stored copy as the way for these answers to
  // reach the site.
  autoSave.cancelAutoSave();
  const db = site.getDb();
  // The copy is written without being awaited, hence the polling.
  await expect.poll(() => db.countRecords(OUTBOX_TABLE_NAME)).toBe(1);
  await db.updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
  await CoreSites.migrateSiteSchemas(site);
  demoSite.offline = false;
  await AddonModQuizSync.syncQuiz(quiz);
  const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 });
  expect(questions[0].html).toContain('value=""');
  // A checked radio button without a value attribute submits "on".
  expect(questions[1].html).toContain('value="on"');
});
