/*
 * Tests how answers to a choice travel between the device and the demo site: made offline,
 * replaced, taken back, refused, or lost on the way. Most of the tests log in to a fresh demo
 * site, switch the connection off and on, and then look at what the site has received and what
 * still waits. The last two are tables for plain functions and need no site.
 */
import { expect, test } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { addPendingResponse } from './classes/pending-response';
import { ADDON_MOD_CHOICE_AUTO_SYNCED } from './constants';
import { AddonModChoice } from './services/choice';
import { AddonModChoiceOffline } from './services/choice-offline';
import { AddonModChoiceSync } from './services/choice-sync';
import { ADDON_MOD_CHOICE_SCHEMA } from './services/database';

/** The demo site's course with two choices: "When & how do we go?", and "Once and for all", whose answer can't be changed. */
const COURSE = 90;
const CHOICE = 10240;
/**
 * Options are numbered from ten times the id of their choice: 102400 is the first of choice 10240,
 * and ONCE * 10 is 102430.
 */
const FIRST = 102400;
const ONCE = 10243;
const SUBMIT = 'mod_choice_submit_choice_response';

const useSite = () => useLoggedInSite('aino', { schemas: [ADDON_MOD_CHOICE_SCHEMA] });
/**
 * Lists the responses sent with the requests for one function, in the order in which the site
 * received them. Its length is thus the number of requests.
 */
const sent = ({ received }: DemoSite, function_ = SUBMIT) =>
  received.filter(({ name }) => name === function_).map(({ params }) => params['responses']);
const choose = (id: number, choice = CHOICE) =>
  AddonModChoice.submitResponse(choice, 'When & how do we go?', COURSE, [id]);
const chosen = async () =>
  (await AddonModChoice.getOptions(CHOICE)).filter(({ checked }) => checked).map(({ id }) => id);

test('an answer made offline arrives once, and only the last one', async () => {
  const { demoSite, site } = await useSite();
  const events: unknown[] = [];
  CoreEvents.on(ADDON_MOD_CHOICE_AUTO_SYNCED, (data) => events.push(data), site.getId());
  playConnection('none');
  // False means that the answer was stored on the device and not sent. The second answer replaces
  // the first.
  expect([await choose(FIRST), await choose(FIRST + 1)]).toEqual([false, false]);
  await expect(AddonModChoiceSync.syncChoice(CHOICE)).rejects.toThrow();

  playConnection('wifi');
  // Two syncs at the same time must share the work, or the answer would be sent twice.
  await Promise.all([AddonModChoiceSync.syncAllChoices(), AddonModChoiceSync.syncChoice(CHOICE)]);
  expect([sent(demoSite), await chosen(), await AddonModChoiceOffline.hasResponse(CHOICE)]).toEqual([
    [[`${FIRST + 1}`]],
    [FIRST + 1],
    false,
  ]);
  // One event is expected although two syncs were started.
  expect(events).toEqual([{ choiceId: CHOICE, userId: site.getUserId(), warnings: [], siteId: site.getId() }]);
});

test('taking an answer back replaces the answer that waits', async () => {
  const { demoSite } = await useSite();
  await choose(FIRST);
  playConnection('none');
  await choose(FIRST + 2);
  // The deletion waits too. It takes the place of FIRST + 2, which therefore never reaches the
  // site.
  expect(await AddonModChoice.deleteResponses(CHOICE, 'When & how do we go?', COURSE)).toBe(false);
  expect(await AddonModChoiceOffline.getResponses()).toMatchObject([{ deleting: 1, responses: [] }]);

  playConnection('wifi');
  expect(await AddonModChoiceSync.syncChoice(CHOICE)).toEqual({ updated: true, warnings: [] });
  // The one submission is that of FIRST, made while online. The deletion has then removed it from
  // the site.
  expect([sent(demoSite).length, await chosen()]).toEqual([1, []]);
});

test('what the site refuses is told, and not tried again', async () => {
  const { demoSite } = await useSite();
  await choose(ONCE * 10, ONCE);
  // With a connection, a refusal by the site is thrown to the caller instead of leaving an answer
  // to wait.
  await expect(choose(ONCE * 10, ONCE)).rejects.toThrow('You have answered already.');
  await expect(AddonModChoice.deleteResponsesOnline(ONCE, [])).rejects.toThrow('can’t be taken back');
  playConnection('none');
  await AddonModChoice.deleteResponses(ONCE, 'Once and for all', COURSE);
  playConnection('wifi');
  const { updated, warnings } = await AddonModChoiceSync.syncChoice(ONCE);
  // Updated is true even though the site refused, because the waiting deletion has been dealt with
  // and is gone.
  expect([updated, warnings]).toEqual([true, [expect.stringMatching(/Once and for all.*can’t be taken back/)]]);
  await AddonModChoiceSync.syncChoice(ONCE);
  // One request comes from the direct call above and one from the first sync. The second sync
  // finds nothing left to send.
  expect(sent(demoSite, 'mod_choice_delete_choice_responses')).toHaveLength(2);
});

test('a refused answer can be read', async () => {
  const { demoSite } = await useSite();
  const [, { text }] = await AddonModChoice.getOptions(CHOICE);
  playConnection('none');
  await choose(FIRST + 1);
  playConnection('wifi');
  demoSite.failNext('choicefull', { functionName: SUBMIT });
  await AddonModChoiceSync.syncChoice(CHOICE);
  // The text of the option is kept, not just its id, so that the user can tell which answer was
  // lost.
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ text }]);
});

test('an answer of which only the site knows that it has arrived is no refused one', async () => {
  const { demoSite } = await useSite();
  // The site takes the answer, but the connection breaks before the app hears of it. The app must
  // then treat the answer as not sent and keep it.
  demoSite.breaksAfter = SUBMIT;
  expect(await choose(ONCE * 10, ONCE)).toBe(false);
  demoSite.offline = false;
  // This choice can't be answered twice, so sending again would be refused. No warning may follow,
  // since the site already has this very answer.
  expect(await AddonModChoiceSync.syncChoice(ONCE)).toEqual({ updated: true, warnings: [] });
  expect(await AddonModChoiceOffline.hasResponse(ONCE)).toBe(false);
});

test('an answer that has arrived is also shown when the line breaks right after it', async () => {
  await useSite();
  await choose(FIRST);
  // Stores the options with the first answer. If saving the second one left that copy as it was,
  // the offline read below would still show FIRST.
  await chosen();
  await choose(FIRST + 1);
  playConnection('none');
  expect(await chosen()).toEqual([FIRST + 1]);
});

test('an answer that does not arrive waits', async () => {
  const { demoSite } = await useSite();
  demoSite.offline = true;
  expect(await choose(FIRST)).toBe(false);
  expect(await AddonModChoiceOffline.getResponse(CHOICE)).toMatchObject({ responses: [FIRST], deleting: 0 });
});

test.each([
  [
    'a new answer',
    { deleting: 0, responses: [9] },
    [
      [2, false, 1],
      [5, false, 3],
      [9, true, 1],
    ],
  ],
  [
    'none any more',
    { deleting: 1, responses: [] },
    [
      [2, false, 1],
      [5, false, 3],
      [9, false, 0],
    ],
  ],
  [
    'without an option that was not chosen',
    { deleting: 1, responses: [2] },
    [
      [2, false, 1],
      [5, true, 4],
      [9, false, 0],
    ],
  ],
])('shows %s before the site has it', (_title, response, expected) => {
  const option = (id: number, countanswers: number, checked = false) => ({
    id,
    text: '',
    maxanswers: 0,
    countanswers,
    checked,
    disabled: false,
  });
  // The options go in unsorted as 5, 2, 9, and must come out by id. In the first case, option 5
  // loses its tick and falls from 4 to 3, while option 9 rises from 0 to 1. In the last, only
  // option 2 is taken back, which was not chosen, so nothing changes.
  const shown = addPendingResponse([option(5, 4, true), option(2, 1), option(9, 0)], response);
  expect(shown.map(({ id, checked, countanswers }) => [id, checked, countanswers])).toEqual(expected);
});

test.each([
  [0, 0, true, false],
  [1, 0, true, true],
  [1, 0, false, false],
  [2, 0, true, false],
  [2, 1000, false, true],
  [3, 0, false, true],
])('results shown %i, closed %i, answered %s: %s', (showresults, timeclose, hasAnswered, expected) => {
  // A closing time of 0 means that there is none, so setting 2 hides the results even after an
  // answer. A closing time of 1000 seconds lies far in the past, and so the same setting shows
  // them.
  expect(AddonModChoice.canStudentSeeResults({ showresults, timeclose }, hasAnswered)).toBe(expected);
});
