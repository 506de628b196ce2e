/*
 * Tests the form that gathers the answers of a page, together with the played attempt behind it
 * and the synchronising after it, but without the Angular page around them. Two helpers begin an
 * attempt, one on the device and one on the site, and give back a form on an element outside the
 * document. Tests write by setting values in that element, save, and then compare what the device
 * or the demo site holds. Between two saves they lose a reply, cut the line or change the site's
 * attempt directly, as another device would. A form has to be shown before it can save, and is
 * closed at the end so that it doesn't go on saving in the background.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreQuestion } from '@/core/features/question/services/question';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreFile } from '@/core/services/file';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreUtils } from '@/core/services/utils';
import { draftArea } from '../../../../../../demo-site/data/files';
import {
  attemptsAt,
  processAnswers,
  saveAnswers,
  type SiteAttempt,
} from '../../../../../../demo-site/quizzes/attempts';
import { findQuiz } from '../../../../../../demo-site/quizzes/quizzes';
import type { DemoSite } from '../../../../../../demo-site/site';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuiz, AddonModQuizProvider } from '../../services/quiz';
import { AddonModQuizOffline } from '../../services/quiz-offline';
import { AddonModQuizSync } from '../../services/quiz-sync';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuizAnswerForm } from './answer-form';

/** The page with essays in a quiz with every type of question. */
const ESSAYS = 2;

afterEach(() => {
  // Needed if a test fails while its timers are still faked.
  vi.useRealTimers();
});

/** Begins an attempt on the device, with a page on which nothing stands yet. */
async function play(): Promise<{
  demoSite: DemoSite;
  played: AddonModQuizPlayedAttempt;
  questions: CoreQuestionRecord[];
  page: HTMLElement;
  form: AddonModQuizAnswerForm;
}> {
  const { demoSite, site } = await useQuizzes();
  const preflightData = { confirmdatasaved: '1' };
  // A copy, so that the quiz from the service keeps its own period. The short one lets background
  // saves come within the time of a test.
  const quiz = { ...(await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE)), autosaveperiod: 1 };
  const played = new AddonModQuizPlayedAttempt(
    quiz,
    await AddonModQuiz.startAttempt(quiz.id, preflightData),
    preflightData,
    true,
  );
  const { questions } = await played.readPage(0);
  const page = document.createElement('div');
  // The form isn't shown yet: the test fills the page and calls show itself. The callback ignores
  // the new check values, as there are no fields yet to take them.
  return { demoSite, played, questions, page, form: new AddonModQuizAnswerForm(page, site.getId(), () => undefined) };
}

/** Begins an attempt on the site, with a page of two questions. */
async function playOnline(cmId: number, names = ['beam', 'stone']) {
  const { demoSite, site } = await useQuizzes();
  const siteQuiz = findQuiz(demoSite, ({ id }) => id === cmId);
  // Replaced before the attempt begins, as that decides which questions it gets.
  siteQuiz.pages = [names];
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, cmId);
  const played = new AddonModQuizPlayedAttempt(quiz, await AddonModQuiz.startAttempt(quiz.id, {}), {}, false);
  const page = document.createElement('div');
  // Writes the values that the form hands back into the fields of the same name, as the real page
  // has to. Otherwise the next save would go out with outdated check values.
  const form = new AddonModQuizAnswerForm(page, site.getId(), (checks) => {
    for (const { name, value } of Object.values(checks))
      page.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value = value;
  });
  const { questions } = await played.readPage(0);
  // The form finds its fields by this name, so the element has to bear it.
  page.innerHTML = `<form name="${form.name}">${questions.map(({ html }) => html).join('')}</form>`;
  form.show(played, questions);
  // The answers of the first two questions, in the order of the names. With a single name there is
  // no second one, and it is undefined.
  const [first, second] = page.querySelectorAll<HTMLInputElement>('[name$="_answer"]');
  // The site's own record. Tests change it to play another device and read it to see what has
  // arrived.
  const [attempt] = attemptsAt(demoSite, siteQuiz, demoSite.user('aino'));
  return { demoSite, attempt, played, form, first, second };
}

/** Saves what was typed, as happens from time to time. */
async function saveInBackground(form: AddonModQuizAnswerForm, played: AddonModQuizPlayedAttempt): Promise<void> {
  // Starts the private background save by hand instead of waiting for its period, and then waits
  // until it is through.
  form['autoSave']['startSave']([played.quiz, played.attempt, {}]);
  await form['autoSave'].whenSaved();
}

/**
 * What the site holds for each question in order, such as "computer" and "phone"; undefined where
 * nothing was answered.
 */
const answersOf = ({ questions }: SiteAttempt): unknown[] => questions.map(({ answers }) => answers['answer']);

test('who leaves before a question is on the page keeps its answer', async () => {
  const { played, questions, page, form } = await play();
  const name = (slot: number, field: string): string => `q${played.attempt.uniqueid}:${slot}_${field}`;
  const choice = { ...questions[0], slot: 3, html: `<input type="radio" name="${name(3, 'sub1_answer')}" value="0">` };
  // A third question with a radio button, since a choice that is missing from the page could be
  // mistaken for one that was taken back.
  form.show(played, [...questions, choice]);
  // Questions 2 and 3 have their check fields on the page but no answer fields yet, while question
  // 1 is complete.
  const checks = [2, 3].map((slot) => `<input name="${name(slot, ':sequencecheck')}" value="1">`);
  page.innerHTML = `<form name="${form.name}"><input name="${name(1, 'answer')}" value="top">${checks.join('')}</form>`;
  // Only question 1 speaks for itself. An empty entry for the others would wipe out answers that
  // are stored already.
  expect(await form.getAnswers()).toEqual({ [name(1, 'answer')]: 'top' });
  await form.close();
});

test('what is written after an answer was checked without anybody hearing of it still counts', async () => {
  const { demoSite, played } = await play();
  // Both texts go with the check value "1", as the reply that would have brought a new one is
  // lost.
  const write = (text: string): Record<string, string> => ({
    [`q${played.attempt.uniqueid}:1_answer`]: text,
    [`q${played.attempt.uniqueid}:1_:sequencecheck`]: '1',
  });
  demoSite.breaksAfter = 'mod_quiz_process_attempt';
  await expect(played.sendAtOnce(async () => write('top'))).rejects.toThrow();
  demoSite.offline = false;
  await played.save(async () => write('bottom'));
  // The site has "top" with a later check value by now. The second text must still be taken,
  // without a warning that it was dropped.
  expect(await AddonModQuizSync.syncQuiz(played.quiz)).toMatchObject({ warnings: [], updated: true });
});

test.each([9093, 9094])(
  'who changes an answer that was checked unheard learns that this does not count (%i)',
  async (cmId) => {
    const { demoSite, played, form, first: checked, second: other } = await playOnline(cmId);
    checked.value = 'first';
    demoSite.breaksAfter = 'mod_quiz_process_attempt';
    // The button belongs to the same question: a name like q5:1_answer becomes q5:1_-submit.
    const name = checked.name.replace('answer', '-submit');
    await expect(form.press({ id: '', name, value: '1', disabled: false })).rejects.toThrow();

    demoSite.offline = false;
    checked.value = 'second';
    other.value = 'another';
    // Twice, as the first failure must not be remembered in a way that lets the second save pass
    // in silence.
    for (let tries = 0; tries < 2; tries++) await expect(form.save()).rejects.toThrow('could not be saved');
    const html = (await played.readQuestions()).map((question) => question.html).join('');
    // The checked text stands and the change to it is refused, but the other answer on the page
    // has been saved in spite of the error.
    expect([html.includes('"first"'), html.includes('"another"')]).toEqual([true, true]);
    // Back to the text that was checked. Nothing is lost any more, so the save goes through.
    checked.value = 'first';
    await form.save();
    await form.close();
  },
);

test('a page that is still open leaves what was answered on a computer since, and sends what was deleted on it', async () => {
  const { demoSite, attempt, form, first, second } = await playOnline(Quizzes.SEVERAL_PAGES);
  second.value = 'phone';
  // The site stores "phone", but the page doesn't hear of it. Emptying the field afterwards is
  // still a change of the user's and has to be sent, though the field was empty at the beginning,
  // too.
  demoSite.breaksAfter = 'mod_quiz_process_attempt';
  await expect(form.save()).rejects.toThrow();
  demoSite.offline = false;
  second.value = '';
  // Goes straight into the site's record, past the app.
  const answerElsewhere = ({ name }: HTMLInputElement): void =>
    processAnswers(attempt, { [name]: 'computer' }, false, false);
  answerElsewhere(first);
  // the next page may not come, and he tries again
  for (let tries = 0; tries < 2; tries++) await form.save();
  // The first field was not touched on the page, so "computer" stays. The second was emptied here,
  // and that wins over "phone".
  expect(answersOf(attempt)).toEqual(['computer', '']);
  answerElsewhere(second);
  await form.save();
  // The empty text has arrived by now and is no longer a change, so what came from elsewhere after
  // it stays as well.
  expect(answersOf(attempt)).toEqual(['computer', 'computer']);
  await form.close();
});

test('a page that is still open leaves the files that were added to an essay on a computer since', async () => {
  const { demoSite, attempt, form, first } = await playOnline(Quizzes.SEVERAL_PAGES, ['beam', 'report']);
  first.value = 'phone';
  // The second name on the page is the essay; only the first question is answered here.
  const essay = attempt.questions[1];
  demoSite.files.add(`${draftArea(attempt.user, 77)}bridge.txt`, 'A bridge');
  processAnswers(attempt, { [`${essay.prefix}attachments`]: '77' }, false, false);
  await form.save();
  // The page knows of no files for the essay. Sending that as its answer would delete the one that
  // was added since.
  expect([answersOf(attempt)[0], essay.responseFiles()[0].files.length]).toEqual(['phone', 1]);
  await form.close();
});

test.each([
  ['the line breaks', processAnswers],
  ['the line breaks', saveAnswers],
  ['the session ends', processAnswers],
  ['the session ends', saveAnswers],
])(
  'a page that waits as %s leaves what was answered on a computer before it is sent (%o)',
  async (reason, answerElsewhere) => {
    const { demoSite, attempt, played, form, first, second } = await playOnline(Quizzes.SEVERAL_PAGES);
    second.value = 'phone';
    // Two ways not to arrive: offline lasts until it is taken back, while the ended session is met
    // by a single call.
    if (reason === 'the line breaks') demoSite.offline = true;
    else demoSite.failNext('tokeninvalid', { functionName: 'mod_quiz_process_attempt' });
    await expect(form.save()).rejects.toThrow();
    // The page is gone before the site is answered elsewhere, so what waits on the device must
    // itself tell which answers were changed here.
    await form.close();
    demoSite.offline = false;
    answerElsewhere(attempt, { [first.name]: 'computer' }, false, false);
    expect((await AddonModQuizSync.syncQuiz(played.quiz)).warnings).toEqual([]);
    expect(answersOf(attempt)).toEqual(['computer', 'phone']);
  },
);

test('a choice that was taken back is taken back on the site, too, when its page waits after a save in the background', async () => {
  const { demoSite, attempt, played, form, first } = await playOnline(Quizzes.SEVERAL_PAGES, ['keystone']);
  const { name } = first;
  // The site begins with option "1", and the page is read after that, so the form knows this as
  // the state to compare with.
  saveAnswers(attempt, { [name]: '1' });
  const { questions } = await played.readPage(0);
  // With a name for its options, the question is treated as a choice, though its field is a text
  // input here.
  form.show(played, [{ ...questions[0], optionsName: name }]);
  const check = first.form!.querySelector('[name$=":sequencecheck"]')!;
  // An empty field stands for no option being chosen. The check field has to be kept, as the
  // question can't be sent without it.
  first.form!.replaceChildren(check, Object.assign(document.createElement('input'), { name, value: '' }));
  // After this save the form could take the empty choice for known. When the page has to wait
  // later, the change must still be part of it.
  await saveInBackground(form, played);
  demoSite.offline = true;
  await expect(form.save()).rejects.toThrow();
  await form.close();
  demoSite.offline = false;
  await AddonModQuizSync.syncQuiz(played.quiz);
  // The choice has to arrive as "-1". Had it been left out, the "1" from the beginning would still
  // stand.
  expect(attempt.questions[0].answers['answer']).toBe('-1');
});

test('a save in the background arrives, as it leaves out what was answered on a computer since', async () => {
  const { attempt, played, form, first, second } = await playOnline(Quizzes.SEVERAL_PAGES);
  // Answered after the page was read, so the page's check value for this question is outdated. The
  // background save has to do without it to get the second answer through.
  processAnswers(attempt, { [first.name]: 'computer' }, false, false);
  second.value = 'phone';
  await saveInBackground(form, played);
  expect(answersOf(attempt)).toEqual(['computer', 'phone']);
  await form.close();
});

test('who goes on is not told that saving has failed, as an answer was checked on a computer since', async () => {
  const { attempt, form, first, second } = await playOnline(9093);
  const check = first.name.replace('answer', '-submit');
  // Answer and check come in one step, so this question has moved on while the page shows it as
  // open.
  processAnswers(attempt, { [first.name]: 'computer', [check]: '1' }, false, false);
  second.value = 'phone';
  // The untouched first answer is no reason for an error, neither at once nor on a second try.
  for (let tries = 0; tries < 2; tries++) await form.save();
  expect(answersOf(attempt)).toEqual(['computer', 'phone']);
  await form.close();
});

test('an answer that could not be checked is still saved in the background', async () => {
  const { demoSite, played, questions, page, form } = await play();
  const name = `q${played.attempt.uniqueid}:1_answer`;
  page.innerHTML = `<form name="${form.name}"><input name="${name}" value="top"></form>`;
  form.show(played, questions);
  // The check fails as the site can't be reached. Pressing the button may hold up the background
  // save, but must let it go on after the failure.
  demoSite.offline = true;
  await expect(
    form.press({ id: '', name: `q${played.attempt.uniqueid}:1_-submit`, value: '1', disabled: false }),
  ).rejects.toThrow();
  demoSite.offline = false;
  const stored = () => CoreQuestion.getAnswer(ADDON_MOD_QUIZ_COMPONENT, played.attempt.id, name);
  // No save is called for here; the text has to get into the store by the form's own timer.
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ value: 'top' }));
  await form.close();
});

test('what is saved in the background never replaces what was written later', async () => {
  const { played, questions, page, form } = await play();
  const name = `q${played.attempt.uniqueid}:1_answer`;
  page.innerHTML = `<form name="${form.name}"><input name="${name}"></form>`;
  const write = (text: string): void => {
    page.querySelector('input')!.value = text;
  };

  const provider = TestBed.inject(AddonModQuizProvider);
  // Bound before the spy takes its place, as a call through the provider would end up in the spy
  // again.
  const save = provider.saveAttempt.bind(provider);
  const isSlow = new CorePromisedValue<void>();
  // Holds back the first save until the test lets it go; later ones run as usual.
  const inBackground = vi.spyOn(provider, 'saveAttempt').mockImplementationOnce(async (...params) => {
    await isSlow;
    await save(...params);
  });
  // Only timers are faked, so the background save can be brought on without waiting while promises
  // go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  form.show(played, questions);
  // First some time with the field untouched, then "top", so that there is a change to save. In
  // the seven seconds after it one save begins, and stays the only one as long as it hangs.
  await vi.advanceTimersByTimeAsync(3000);
  write('top');
  await vi.advanceTimersByTimeAsync(7000);
  expect(inBackground).toHaveBeenCalledTimes(1);
  vi.useRealTimers();

  write('bottom');
  // Not awaited yet: the save with "top" still hangs, and this one has to queue behind it. If it
  // overtook the other, "top" would be written last and replace "bottom".
  const saved = form.save();
  // a save that doesn't wait for the other one would be over by now
  await Promise.race([saved, CoreUtils.wait(500)]);
  isSlow.resolve();
  await saved;
  // The slow save has to be over, too, before the store is read, or a late "top" would go
  // unnoticed.
  await inBackground.mock.results[0].value;
  await form.close();
  expect(await CoreQuestion.getAnswer(ADDON_MOD_QUIZ_COMPONENT, played.attempt.id, name)).toMatchObject({
    value: 'bottom',
  });
});

test('answers wait when the line breaks while the site is asked what it wants to see with them', async () => {
  const { demoSite, site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const played = new AddonModQuizPlayedAttempt(quiz, await AddonModQuiz.startAttempt(quiz.id, {}), {}, false);
  const page = document.createElement('div');
  const form = new AddonModQuizAnswerForm(page, site.getId(), () => undefined);
  const { questions } = await played.readPage(0);
  page.innerHTML = `<form name="${form.name}">${questions[0].html}</form>`;
  form.show(played, questions);
  // The first save gets through. The second one asks the site about the questions first, and that
  // is where the line breaks.
  await form.save();
  vi.spyOn(played, 'readQuestions').mockImplementation(async () => {
    demoSite.offline = true;
    throw new CoreNetworkError();
  });
  // The error still reaches the user, but the page must have been put on the device by then.
  await expect(form.save()).rejects.toThrow();
  await form.close();
  expect(await AddonModQuizOffline.getAllAttempts()).toHaveLength(1);
});

test('an essay that does not arrive waits with its new files', async () => {
  const { demoSite, site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.EVERY_TYPE);
  const played = new AddonModQuizPlayedAttempt(quiz, await AddonModQuiz.startAttempt(quiz.id, {}), {}, false);
  const page = document.createElement('div');
  const form = new AddonModQuizAnswerForm(page, site.getId(), () => undefined);
  // Used twice: for the essay as it is at the beginning, and for what the site has after
  // synchronising.
  const readEssay = async (): Promise<CoreQuestionRecord> => (await played.readPage(ESSAYS)).questions[0];
  const essay = await readEssay();
  page.innerHTML = `<form name="${form.name}">${essay.html}</form>`;
  page.querySelector('textarea')!.value = 'It stands.';
  form.show(played, [essay]);
  const photo = await CoreFile.writeFile('tmp/bridge.txt', 'A bridge');
  // The id has to be built the same way as the form does it, or the form would not find the file
  // among the session's files.
  CoreFileSession.setFiles(ADDON_MOD_QUIZ_COMPONENT, CoreQuestion.getQuestionComponentId(essay, quiz.coursemodule), [
    photo,
  ]);

  demoSite.offline = true;
  await expect(form.save()).rejects.toThrow();
  await form.close();
  demoSite.offline = false;
  expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toEqual([]);
  // Read again, as text and file travel separately: the file has to be uploaded when synchronising
  // before the answer can refer to it.
  const { html, responsefileareas } = await readEssay();
  expect([html.includes('It stands.'), responsefileareas?.flatMap(({ files }) => files)]).toMatchObject([
    true,
    [{ filename: 'bridge.txt' }],
  ]);
});
