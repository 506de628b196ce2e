/*
 * Runs the feedback services and pages against a demo site that records the requests it receives.
 * Most tests load the questions once, cut or break the connection, store pages and then sync, and
 * compare what the site got, what still waits and what the user is told. The later ones cover the
 * pages of the form, the dependencies between questions and the format of the answers. Time is
 * shifted in several tests, because the sync has to tell pages that have arrived from pages that
 * haven't.
 */
import { ChangeDetectorRef, Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router } from '@angular/router';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { addPrefetchHandlers, modulesOf } from '@/core/features/course/testing';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { parseAnalysisInfo } from './classes/analysis';
import { getAnswerTexts } from './classes/answer-texts';
import { type AddonModFeedbackFormItem, getItemForm } from './classes/item-form';
import { getPageItemsResponses, setPageItemsResponses } from './classes/page-answers';
import { AddonModFeedbackAttemptPage } from './pages/attempt/attempt';
import { AddonModFeedbackComponentsModule, AddonModFeedbackIndexComponent } from './components/components.module';
import { AddonModFeedbackFormPage } from './pages/form/form';
import { AddonModFeedbackNonRespondentsPage } from './pages/nonrespondents/nonrespondents';
import { ADDON_MOD_FEEDBACK_SCHEMA } from './services/database';
import { AddonModFeedback, AddonModFeedbackProvider } from './services/feedback';
import { AddonModFeedbackOffline } from './services/feedback-offline';
import { AddonModFeedbackSync, AddonModFeedbackSyncProvider } from './services/feedback-sync';
import { AddonModFeedbackPrefetchHandler } from './services/handlers/prefetch';
import type { AddonModFeedbackItem } from './types';

/**
 * The demo site's course with two feedbacks: "How was the tour?" has three pages, and "The anonymous box" has one page
 * and takes one response.
 */
const COURSE = 90;
/**
 * Ids of the feedbacks themselves. The demo site's module() takes the id of the course module
 * instead, such as 9247 for the second one.
 */
const TOUR = 10246;
const BOX = 10247;
const PROCESS = 'mod_feedback_process_page';
/**
 * The ids of the questions are built from the feedback: field('numeric', 2) gives numeric_1024602.
 */
const field = (type: string, item: number) => `${type}_${TOUR * 100 + item}`;
/**
 * Choice 2 of the first question is "No", on which a question of the next page depends. The number
 * is required as well, so this is a complete first page.
 */
const FIRST_PAGE = { [field('multichoice', 1)]: 2, [field('numeric', 2)]: 4 };

const useSite = () => useLoggedInSite('aino', { schemas: [...COURSE_SCHEMAS, ADDON_MOD_FEEDBACK_SCHEMA] });
/**
 * Pages as the site received them, in order of arrival. Both parameters are strings there, hence
 * '0' and 'true' in the expectations.
 */
const sent = ({ received }: DemoSite) =>
  received.filter(({ name }) => name === PROCESS).map(({ params }) => [params['page'], params['goprevious']]);
/**
 * Options come last, so a test can override the course or add a direction.
 */
const process = (page: number, responses = {}, options = {}, id = TOUR) =>
  AddonModFeedback.processPage(id, page, responses, { courseId: COURSE, ...options });
/**
 * Covers all feedbacks of the site, so an empty list means that nothing waits at all.
 */
const waiting = async () => (await AddonModFeedbackOffline.getAllFeedbackResponses()).map(({ page }) => page);

test('a form that was filled in offline arrives in order, once', async () => {
  const { demoSite } = await useSite();
  // The questions have to be read while there is a connection, since the next page is worked out
  // from them on the device.
  await AddonModFeedback.getItems(TOUR);
  playConnection('none');
  // No request is possible here, so the page to jump to comes from the stored questions.
  expect(await process(0, FIRST_PAGE)).toEqual({ jumpto: 1, completed: false, offline: true });
  const { items } = await AddonModFeedback.getPageItemsWithValues(TOUR, 1);
  // the first question is only shown after the answer "No"
  expect(items.map(({ name }) => name)).toEqual(['What went wrong?', 'What did you like?', 'How did you get there?']);
  expect(await process(1, { [field('textarea', 4)]: 'Rain' }, { goPrevious: true })).toMatchObject({ jumpto: 0 });
  // The waiting answer is put into the form again as the number that was stored. The site would
  // return it as text.
  expect((await AddonModFeedback.getPageItemsWithValues(TOUR, 0)).items[2].rawValue).toBe(4);
  // A page with errors is kept, but the user stays on it. It replaces the first version of page 0,
  // and page 2 then ends the form.
  expect([await process(0, FIRST_PAGE, { formHasErrors: true }), await process(2)]).toMatchObject([
    { jumpto: 0 },
    { completed: true },
  ]);

  playConnection('wifi');
  expect(await AddonModFeedbackSync.syncFeedback(TOUR)).toEqual({ updated: true, warnings: [] });
  // Each page arrives once, although page 0 was stored twice. The version with errors goes out as
  // a step back, which the site takes without complaint about its answers.
  expect([sent(demoSite), await waiting(), await AddonModFeedback.isCompleted(TOUR)]).toEqual([
    [
      ['0', 'true'],
      ['1', 'true'],
      ['2', 'false'],
    ],
    [],
    true,
  ]);
});

test('words for a question that is removed by now are kept for their author', async () => {
  const { demoSite } = await useSite();
  await AddonModFeedback.getItems(TOUR);
  playConnection('none');
  // The feedback has no question 99, so the site has no place for this text.
  await process(0, { ...FIRST_PAGE, [field('textarea', 99)]: 'Mind the gap' });
  playConnection('wifi');
  // A site under maintenance has not judged the answers. The sync must fail and leave them
  // waiting, and only the next one may give them up.
  demoSite.failNext('sitemaintenance', { functionName: PROCESS });
  await expect(AddonModFeedbackSync.syncFeedback(TOUR)).rejects.toThrow();
  expect(await CoreRefusedWork.getAll()).toEqual([]); // it still waits

  const { warnings } = await AddonModFeedbackSync.syncFeedback(TOUR);
  // The refused text is stored with the same warning that the sync returns, so its author can find
  // the words again.
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Mind the gap' }]);
});

test('who has left out what must be answered by now is told, and keeps his answers', async () => {
  await useSite();
  await AddonModFeedback.getItems(TOUR);
  playConnection('none');
  // The required number is left out, which the site objects to when the page arrives.
  await process(0, { [field('multichoice', 1)]: 2 });
  playConnection('wifi');
  const { warnings } = await AddonModFeedbackSync.syncFeedback(TOUR);
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Would you come again? No' }]);
  // The accepted choice is back in the form. It is text here, as it comes from the site.
  expect((await AddonModFeedback.getPageItemsWithValues(TOUR, 0)).items[1].rawValue).toBe('2');
});

test('once the only answer has arrived, there is no form any more', async () => {
  await useSite();
  // Goes through the normal reading with its cache, so the last expectation holds only if the sync
  // has discarded the old access rights.
  const canSubmit = async () => (await AddonModFeedback.getFeedbackAccessInformation(BOX)).cansubmit;
  await AddonModFeedback.getItems(BOX);
  expect(await canSubmit()).toBe(true);
  playConnection('none');
  await process(0, {}, {}, BOX);
  playConnection('wifi');
  await AddonModFeedbackSync.syncFeedback(BOX);
  expect(await canSubmit()).toBe(false);
});

test('a step back is never the end of the form', async () => {
  const { demoSite } = await useSite();
  await AddonModFeedback.getItems(BOX);
  playConnection('none');
  // The feedback has a single page, so the same call without goPrevious would complete it.
  await process(0, {}, { goPrevious: true }, BOX);
  playConnection('wifi');
  await AddonModFeedbackSync.syncFeedback(BOX);
  expect([sent(demoSite), await AddonModFeedback.isCompleted(BOX)]).toEqual([[['0', 'true']], false]);
});

test('pages that were left when the line broke go the next time', async () => {
  const { demoSite } = await useSite();
  // Stored out of order on purpose: the sync has to sort by page, or the end of the form would go
  // out first.
  for (const page of [2, 0, 1]) await AddonModFeedbackOffline.saveResponses(TOUR, page, page ? {} : FIRST_PAGE, COURSE);
  // the site gets the pages later than the device has stored them
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  // The site gets the first page but its reply is lost, so the sync can't know at that moment
  // whether it has arrived.
  demoSite.breaksAfter = PROCESS;
  await expect(AddonModFeedbackSync.syncFeedback(TOUR)).rejects.toThrow();
  demoSite.offline = false;
  expect(await AddonModFeedbackSync.syncFeedback(TOUR)).toMatchObject({ warnings: [] });
  vi.useRealTimers();
  // Page 2 must be the last to arrive, since it ends the response.
  expect([(await waiting()).length, sent(demoSite).at(-1)]).toEqual([0, ['2', 'false']]);
});

test('a page that reaches the site on a slow line, without an answer, is no refused one, and neither is the next', async () => {
  const { demoSite } = await useSite();
  await AddonModFeedback.getItems(TOUR);
  // Bound before it is replaced, as the new function calls the original one.
  const answer = demoSite.fetch.bind(demoSite);
  // Moves the clock on by five seconds while the request is under way, so the site notes a later
  // time than the device did when it stored the page.
  demoSite.fetch = (request) => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
    return answer(request);
  };
  demoSite.breaksAfter = PROCESS;
  // The page reaches the site, but the device keeps it because no reply came.
  await process(0, FIRST_PAGE);
  vi.useRealTimers(); // the user has gone on before the site had the first one
  await process(1, {});
  demoSite.offline = false;
  // No warning may come up, either for the page that had arrived already or for the one stored
  // after it.
  expect(await AddonModFeedbackSync.syncFeedback(TOUR)).toEqual({ updated: true, warnings: [] });
});

test('pages that were left when the app ended go the next time', async () => {
  const { demoSite } = await useSite();
  for (const page of [0, 1, 2]) await AddonModFeedbackOffline.saveResponses(TOUR, page, page ? {} : FIRST_PAGE, COURSE);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5000 });
  const service = TestBed.inject(AddonModFeedbackProvider);
  // Taken before the spy is set, or the mock would call itself for page 0.
  const send = service.processPageOnline.bind(service);
  // Page 0 is really sent. The promise for page 1 never settles, which is how a request looks when
  // the app ends during it.
  const sending = vi
    .spyOn(service, 'processPageOnline')
    .mockImplementation((id, page, ...rest) => (page ? new Promise(() => undefined) : send(id, page, ...rest)));
  void AddonModFeedbackSync.syncFeedback(TOUR);
  // The second call means that page 0 is done and page 1 hangs.
  await vi.waitFor(() => expect(sending).toHaveBeenCalledTimes(2));

  sending.mockRestore();
  // A new provider stands for the next start of the app. The old one still has a sync running that
  // will not end.
  const syncAfterStart = new AddonModFeedbackSyncProvider();
  expect(await syncAfterStart.syncFeedback(TOUR)).toEqual({ updated: true, warnings: [] });
  vi.useRealTimers();
  expect(sent(demoSite).map(([page]) => page)).toEqual(['0', '1', '2']);
});

test('answers can be read with their questions', async () => {
  await useSite();
  // The key with [1] is the first box of a question with several answers, "The steel". Choice 3 of
  // the rated question reads "(5) Very good", its weight and its text.
  const responses = {
    ...FIRST_PAGE,
    [field('textarea', 4)]: 'Rain',
    [field('multichoicerated', 8)]: 3,
    [`${field('multichoice', 5)}[1]`]: 1,
  };
  await AddonModFeedbackOffline.saveResponses(TOUR, 0, responses, COURSE);
  const [page] = await AddonModFeedbackOffline.getFeedbackResponses(TOUR);
  // The texts follow the order of the stored answers and not that of the questions: the guide,
  // question 8, comes before question 5.
  expect(await getAnswerTexts(page, CoreSites.getCurrentSiteId())).toEqual([
    'Would you come again? No',
    'How many bridges did you count? 4',
    'What went wrong? Rain',
    'How good was the guide? (5) Very good',
    'What did you like? The steel',
  ]);
});

test('no page overtakes one that waits', async () => {
  const { demoSite } = await useSite();
  await AddonModFeedbackOffline.saveResponses(TOUR, 0, FIRST_PAGE, COURSE);
  // it is shown because of the answer "No"
  expect((await AddonModFeedback.getPageItemsWithValues(TOUR, 1)).items[0].name).toBe('What went wrong?');
  // There is a connection, yet the page is stored, because sending it would put it in front of
  // page 0.
  expect(await process(1)).toMatchObject({ jumpto: 2, offline: true });
  expect(sent(demoSite)).toEqual([]);
  await AddonModFeedbackSync.syncFeedback(TOUR);
  // The list is built from left to right, so sent is read before page 2 goes out and holds two
  // entries.
  expect([sent(demoSite), await process(2)]).toMatchObject([
    [
      ['0', 'false'],
      ['1', 'false'],
    ],
    { completed: true },
  ]);
});

/**
 * Builds the form page without a router or a template. The route and the change detector are
 * stubs, and the fields that opening the page would fill are set by hand before the first page is
 * fetched.
 */
async function openForm(): Promise<AddonModFeedbackFormPage> {
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [
      { provide: ActivatedRoute, useValue: {} },
      { provide: ChangeDetectorRef, useValue: { markForCheck: () => undefined } },
    ],
  });
  // The page injects its services while it is constructed, so that has to happen within an
  // injection context.
  const page = runInInjectionContext(injector, () => new AddonModFeedbackFormPage());
  // Destroying the page removes its listeners, which would otherwise react in later tests.
  onTestFinished(() => page.ngOnDestroy());
  const feedback = await AddonModFeedback.getFeedbackById(COURSE, TOUR);
  Object.assign(page, { feedback, courseId: COURSE, cmId: feedback.coursemodule, feedbackLoaded: true });
  await page['fetchPage'](feedback, 0);
  return page;
}

test('what was answered on a page is still there when the app has ended, unless the site has got something else', async () => {
  const { demoSite } = await useSite();
  const answers = (page: AddonModFeedbackFormPage) => getPageItemsResponses(page.items);
  const page = await openForm();
  setPageItemsResponses(page.items, FIRST_PAGE);
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // A hidden document may be the last thing an app notices before it ends, so the page has to keep
  // its answers at this event.
  document.dispatchEvent(new Event('visibilitychange'));
  // Keeping them takes a moment and nothing here can be awaited, so a new form is opened until
  // they appear.
  await vi.waitFor(async () => expect(answers(await openForm())).toMatchObject(FIRST_PAGE));
  // Kept answers are a draft: they are neither sent nor among the pages that wait for a sync.
  expect([sent(demoSite), await waiting()]).toEqual([[], []]);

  const newer = { ...FIRST_PAGE, [field('numeric', 2)]: 5 };
  // The site now has 5 where the draft has 4. The newer answer has to win when the form is opened
  // again.
  await process(0, newer);
  expect(answers(await openForm())).toMatchObject(newer);
});

test('who comes back to a form that another tab has only hidden is asked again before he loses his answers', async () => {
  await useSite();
  const asked = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const page = await openForm();
  setPageItemsResponses(page.items, FIRST_PAGE);
  await page.canLeave();
  // Entering the view again has to undo what the first canLeave has settled. Otherwise the second
  // one would let the user go without a question.
  page.ionViewDidEnter();
  await page.canLeave();
  expect(asked).toHaveBeenCalledTimes(2);
});

test('who has to log in again finds his answers afterwards', async () => {
  await useSite();
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const page = await openForm();
  setPageItemsResponses(page.items, FIRST_PAGE);
  // The address shows that the user is on the way to the login and has not decided to drop the
  // answers.
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/login/reconnect');
  await page.canLeave();
  page.ngOnDestroy();
  await vi.waitFor(async () => expect(getPageItemsResponses((await openForm()).items)).toMatchObject(FIRST_PAGE));
});

test('a page that has arrived is filled in with its answers when the line breaks right after it', async () => {
  await useSite();
  const shown = async () =>
    (await AddonModFeedback.getPageItemsWithValues(TOUR, 0)).items.map(({ rawValue }) => rawValue);
  await AddonModFeedback.getItems(TOUR);
  // Fills the cache with the page before it is answered. The same goes for the page to resume,
  // read in the next step, so both would be out of date offline if sending did not renew them.
  await shown();
  await AddonModFeedback.getResumePage(TOUR);
  await process(0, FIRST_PAGE);
  playConnection('none');
  // The first question shown takes no answer, hence undefined. Page 1 is where the user would go
  // on.
  expect([await shown(), await AddonModFeedback.getResumePage(TOUR)]).toEqual([[undefined, '2', '4'], 1]);
});

test('words keep their signs when one comes back to them', async () => {
  await useSite();
  await process(0, FIRST_PAGE);
  await process(1, { [field('textarea', 4)]: 'Rain & <wind>' });
  const read = async (readingStrategy?: CoreSitesReadingStrategy) =>
    (await AddonModFeedback.getPageItemsWithValues(TOUR, 1, { readingStrategy })).items[0].rawValue;
  // The cached copy comes from the device and the other from the site. Both must give the plain
  // signs, neither escaped nor with the part in angle brackets removed.
  expect([
    await read(CoreSitesReadingStrategy.PREFER_CACHE),
    await read(CoreSitesReadingStrategy.ONLY_NETWORK),
  ]).toEqual(['Rain & <wind>', 'Rain & <wind>']);
});

test('the last page waits on when nobody can tell whether it has arrived', async () => {
  const { demoSite } = await useSite();
  await process(0, FIRST_PAGE);
  // Stored directly, so that the last page waits although there is a connection.
  await AddonModFeedbackOffline.saveResponses(TOUR, 2, {}, COURSE);
  // The line breaks at the question about the current response. Without that answer the sync can't
  // tell whether page 2 has arrived, so it must neither send nor delete it.
  demoSite.breaksAfter = 'mod_feedback_get_current_completed_tmp';
  await expect(AddonModFeedbackSync.syncFeedback(TOUR)).rejects.toThrow();
  expect(await waiting()).toEqual([2]);
});

test('the next response begins when the one that is complete has been sent', async () => {
  await useSite();
  const navigator = TestBed.inject(CoreNavigatorService);
  const { coursemodule: cmId } = await AddonModFeedback.getFeedbackById(COURSE, TOUR);
  await AddonModFeedback.getItems(TOUR);
  // Answers with the course for any name but cmId, which is enough for the two numbers that the
  // page asks for.
  vi.spyOn(navigator, 'getRequiredRouteNumberParam').mockImplementation((name) => (name === 'cmId' ? cmId : COURSE));
  vi.spyOn(navigator, 'getRouteParam').mockReturnValue(undefined);
  const open = async () => {
    const page = await openForm();
    await page.ngOnInit();
    return page.completedOffline;
  };
  // Opened once online, so that all it reads is in the cache for the offline visit.
  await open();
  playConnection('none');
  for (const page of [0, 1, 2]) await process(page, page ? {} : FIRST_PAGE);
  // The response is complete but still on the device, so no new one can begin yet.
  expect(await open()).toBe(true);
  playConnection('wifi');
  // With a connection, opening the form sends the waiting pages first and then starts afresh.
  expect([await open(), await waiting()]).toEqual([false, []]);
});

test('when the next page does not come, the user can try again', async () => {
  const { demoSite } = await useSite();
  const errors = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const page = await openForm();
  // Kept to compare the array itself later: the failed step must leave the page's items untouched.
  const { items } = page;
  for (const question of items) if (question.required) question.value = 2;
  // Both ways to the questions of the next page have to fail, as the app can work a page out from
  // all questions when the first request gives an error.
  for (const name of ['page_items', 'items']) demoSite.failNext('nope', { functionName: `mod_feedback_get_${name}` });
  await page.gotoPage(false);
  expect([errors.mock.calls.length, page.currentPage, page.items === items]).toEqual([1, 0, true]);
  await Promise.all([page.gotoPage(false), page.gotoPage(false)]); // two taps on the button must only go one page on
  // Two pages were sent in all: one at the first try, which failed only when the next page was
  // fetched, and one for the two taps together.
  expect([errors.mock.calls.length, page.currentPage, page.items[0].name, sent(demoSite).length]).toEqual([
    1,
    1,
    'What went wrong?',
    2,
  ]);
});

test.each([
  ['a form', AddonModFeedbackFormPage],
  ['a response', AddonModFeedbackAttemptPage],
  ['a list of people', AddonModFeedbackNonRespondentsPage],
])('%s that does not come takes people back, but not those who have left its page', async (_, Page) => {
  await useSite();
  playConnection('none');
  const navigator = TestBed.inject(CoreNavigatorService);
  vi.spyOn(navigator, 'getRequiredRouteNumberParam').mockReturnValue(COURSE);
  vi.spyOn(navigator, 'getRouteParam').mockReturnValue(undefined);
  const back = vi.spyOn(navigator, 'backFrom').mockResolvedValue();
  const errors = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const open = () => {
    const injector = Injector.create({
      parent: TestBed.inject(Injector),
      providers: [
        { provide: ActivatedRoute, useValue: {} },
        { provide: ChangeDetectorRef, useValue: { markForCheck: () => undefined } },
      ],
    });
    // Not awaited, so that the test can destroy the page while its requests are still running.
    void runInInjectionContext(injector, () => new Page()).ngOnInit();
    return injector;
  };
  // The first page is left before its error comes, the second one stays. Only the second may go
  // back and show a message, so each is counted once.
  open().destroy();
  open();
  await vi.waitFor(() => expect(back).toHaveBeenCalled());
  await CoreUtils.wait(100); // in which the other page would follow
  expect([back.mock.calls.length, errors.mock.calls.length]).toEqual([1, 1]);
});

test('only one response: the second is dropped, and the user is told', async () => {
  const { demoSite } = await useSite();
  await process(0, {}, {}, BOX);
  // Stored past processPage, which would refuse a second response while there is a connection.
  await AddonModFeedbackOffline.saveResponses(BOX, 0, { [`textarea_${BOX * 100}`]: 'More' }, COURSE);
  const { warnings } = await AddonModFeedbackSync.syncFeedback(BOX);
  // The site got one request, so the second response was dropped without being sent.
  expect([warnings, sent(demoSite).length, await waiting()]).toEqual([
    [expect.stringContaining('You have answered this feedback.')],
    1,
    [],
  ]);
  expect((await CoreRefusedWork.getAll())[0].text).toBe('What should we know? More');
  // Online the user is told at once, and nothing is stored for later.
  await expect(process(0, {}, {}, BOX)).rejects.toThrow('already completed');
});

test.each([
  [
    'the last of several pages',
    TOUR,
    [
      FIRST_PAGE,
      { [field('textarea', 4)]: 'Rain & wind' },
      { [field('multichoicerated', 8)]: 3, [field('textfield', 9)]: 'Good' },
    ],
  ],
  ['the only answer', BOX, [{ [`textarea_${BOX * 100 + 1}`]: 'Rain & wind' }]],
])('%s is not sent again when only the site knows that it has arrived', async (_title, id, pages) => {
  const { demoSite } = await useSite();
  await AddonModFeedback.getItems(id);
  for (const [page, responses] of pages.entries()) {
    // Breaks the line on the last page only. The pages before it get their reply and are not
    // stored.
    if (page === pages.length - 1) demoSite.breaksAfter = PROCESS;
    await process(page, responses, {}, id);
  }
  expect(await waiting()).toEqual([pages.length - 1]);
  demoSite.offline = false;
  // The sync has to find out from the site that the response is complete. It reports an update,
  // since that is news to the device.
  expect(await AddonModFeedbackSync.syncFeedback(id)).toEqual({ updated: true, warnings: [] });
  // The number of requests has not gone up, so the sync has recognised its own answers.
  expect([sent(demoSite).length, await waiting()]).toEqual([pages.length, []]);
});

test('the same answers are a second response if the user gives them twice, but not if they are only sent twice', async () => {
  const { demoSite } = await useSite();
  const { module } = demoSite.module(9247);
  // This feedback normally takes one response, with which the second would be refused and not
  // compared.
  module.record = { ...module.record, multiple_submit: true };
  const answer = { [`textarea_${BOX * 100 + 1}`]: 'More' };
  await AddonModFeedback.getItems(BOX);
  await process(0, answer, {}, BOX);
  const later = Date.now() + 60_000;
  // The second response is given a minute after the first. As the answers are equal, the time is
  // what tells them apart.
  vi.spyOn(Date, 'now').mockReturnValue(later);
  // doesn't arrive
  demoSite.offline = true;
  await process(0, answer, {}, BOX);
  demoSite.offline = false;
  // arrives, but the reply is lost
  demoSite.breaksAfter = PROCESS;
  await expect(AddonModFeedbackSync.syncFeedback(BOX)).rejects.toThrow();
  demoSite.offline = false;
  // The site has both responses, but the page still waits, as its reply never came.
  expect([sent(demoSite).length, await waiting()]).toEqual([2, [0]]);
  await AddonModFeedbackSync.syncFeedback(BOX);
  // Still two requests: the sync saw that the waiting response is the one that arrived last.
  expect([sent(demoSite).length, await waiting()]).toEqual([2, []]);
});

test('a feedback without questions offers students no form', async () => {
  TestBed.configureTestingModule({ imports: [AddonModFeedbackComponentsModule] });
  await useSite();
  const provider = TestBed.inject(AddonModFeedbackProvider);
  const access = await AddonModFeedback.getFeedbackAccessInformation(BOX);
  const [module] = (await modulesOf(COURSE, 'feedback')).filter(({ instance }) => instance === BOX);
  for (const isempty of [false, true]) {
    // The two rounds differ in this one value, so nothing else can account for the button.
    vi.spyOn(provider, 'getFeedbackAccessInformation').mockResolvedValue({ ...access, isempty });
    const fixture = TestBed.createComponent(AddonModFeedbackIndexComponent);
    // The inputs must be set before the first change detection, which runs ngOnInit and reads
    // them.
    Object.assign(fixture.componentInstance, { module, courseId: COURSE });
    fixture.autoDetectChanges();
    // ngOnInit is not awaited by Angular, so the end of the first load has to be waited for.
    await vi.waitFor(() => expect(fixture.componentInstance.tabsReady).toBe(true));
    await fixture.whenStable();
    expect((fixture.nativeElement as HTMLElement).textContent.includes('Answer the questions')).toBe(!isempty);
  }
});

test('a download submits nothing', async () => {
  const { demoSite, site } = await useSite();
  await addPrefetchHandlers(site, AddonModFeedbackPrefetchHandler);
  const module = (await modulesOf(COURSE, 'feedback')).find(({ instance }) => instance === BOX)!;
  await AddonModFeedbackPrefetchHandler.prefetch(module, COURSE);
  await AddonModFeedbackPrefetchHandler.prefetch(module, COURSE);
  // Two downloads lead to a single request, and that is a step back on page 0, which can't end the
  // response.
  expect([sent(demoSite), await AddonModFeedback.isCompleted(BOX)]).toEqual([[['0', 'true']], false]);
});

/**
 * A question with id 7, so its answers are named numeric_7 and the like. The last argument
 * overrides any field.
 */
const item = (typ: string, presentation: string, more: Partial<AddonModFeedbackItem> = {}): AddonModFeedbackItem => ({
  id: 7,
  typ,
  presentation,
  name: 'Q',
  options: '',
  hasvalue: true,
  dependitem: 0,
  dependvalue: '',
  ...more,
});

// Answers are numbers of choices and dependencies are texts: '3' is the third choice, "Blue", and
// '1|3' holds it as one of two. In a rated choice the part before #### is the weight and does not
// belong to the text. A label takes no answer, so even an empty condition is not met.
test.each<[string, string, string | number, string, boolean]>([
  ['multichoice', 'r>>>>>Red|Green|Blue<<<<<1', '3', 'Blue', true],
  ['multichoice', 'r>>>>>Red|Green|Blue<<<<<1', '3', 'Red', false],
  ['multichoice', 'c>>>>>Red|Green|Blue', '1|3', 'Blue', true],
  ['multichoicerated', 'r>>>>>1####Bad|2####Good', 2, 'Good', true],
  ['multichoicerated', 'r>>>>>1####Bad|2####Good', 2, '2####Good', false],
  ['numeric', '0|9', 5, '5', true],
  ['label', '', '', '', false],
])('what depends on %s %s, answered %s: shown for %s is %s', (typ, presentation, rawValue, dependvalue, expected) => {
  const dependent = item('textarea', '', { dependitem: 7, dependvalue });
  expect(AddonModFeedback.checkDependencyItem([item(typ, presentation, { rawValue })], dependent)).toBe(expected);
});

// The last column holds isEmpty and hasError. 0 is a given answer for a number, so it is out of
// the range from 1 to 10 but not empty. For a list 0 means that nothing was chosen, so a required
// one is empty. With several choices, field [0] is 0 and each box sends its own number or 0: '2|3'
// gives 0, 2 and 3.
test.each<[string, AddonModFeedbackItem, Partial<AddonModFeedbackFormItem>, object, [boolean, boolean]]>([
  ['a number in its range', item('numeric', '1|10', { rawValue: '4' }), {}, { numeric_7: 4 }, [false, false]],
  ['0 below the range', item('numeric', '1|10', { required: true }), { value: 0 }, { numeric_7: 0 }, [false, true]],
  ['no number', item('numeric', '|', { required: true }), {}, { numeric_7: '' }, [true, false]],
  [
    'several choices',
    item('multichoice', 'c>>>>>A|B|C', { rawValue: '2|3' }),
    {},
    { 'multichoice_7[0]': 0, 'multichoice_7[1]': 0, 'multichoice_7[2]': 2, 'multichoice_7[3]': 3 },
    [false, false],
  ],
  [
    'a list without an answer',
    item('multichoice', 'd>>>>>A|B', { required: true }),
    {},
    { 'multichoice_7[0]': 0 },
    [true, false],
  ],
  [
    'a rated choice',
    item('multichoicerated', 'r>>>>>1####A|2####B', { rawValue: 2 }),
    {},
    { multichoicerated_7: 2 },
    [false, false],
  ],
])('sends %s', (_title, question, more, expected, marks) => {
  // The extra values go in after the form was made, so they stand for what a user has typed.
  const form = Object.assign(getItemForm(question)!, more);
  expect([getPageItemsResponses([form]), [form.isEmpty, form.hasError]]).toEqual([expected, marks]);
});

test('counts what people have chosen', () => {
  // The site delivers each choice as a JSON text of its own, with its share as a fraction of 1.
  const count = (answertext: string, answercount: number, quotient: number) =>
    JSON.stringify({ answertext, answercount, quotient });
  const analysed = parseAnalysisInfo({
    ...item('multichoice', 'r>>>>>Yes|No|Never'),
    num: 1,
    data: [count('Yes', 3, 0.75), count('No', 1, 0.25), count('Never', 0, 0)],
  });
  // 0.75 becomes 75.00%. A choice that nobody took keeps its label without a percentage, but its 0
  // stays in the data so that labels and values have the same positions.
  expect(analysed).toMatchObject({
    labels: ['Yes (75.00%)', 'No (25.00%)', 'Never'],
    chartData: [3, 1, 0],
    chartType: 'doughnut',
  });
});
