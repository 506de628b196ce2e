/*
 * Runs the services of this activity, and for some tests its component, against a demo site,
 * mainly to check that results and states arrive once and that no newer state is lost. A login
 * before each test sets demoSite and site, which the helpers share. One helper posts a result and
 * another a state, both through CoreXAPI. A typical test cuts or restores the connection around
 * these calls, runs a sync, and then compares what the site holds with what is left on the device.
 * Some tests wrap demoSite.fetch to act while a request is under way.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import {
  CORE_XAPI_SCHEMA,
  CORE_XAPI_STATEMENTS_TABLE,
  CORE_XAPI_STATES_TABLE,
} from '@/core/features/xapi/services/database';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import type { CoreH5PIframeComponent } from '@/core/features/h5p/components/h5p-iframe/h5p-iframe';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { AddonModH5PActivityIndexComponent } from './components/index/index';
import { getResultTexts } from './classes/result-texts';
import { getContextId, isH5PEventForApp } from './classes/messages';
import { ADDON_MOD_H5PACTIVITY_SCHEMA } from './services/database';
import { AddonModH5PActivity } from './services/h5pactivity';
import { AddonModH5PActivitySync } from './services/h5pactivity-sync';

const COURSE = 90;
/**
 * The same number serves as course module id and as context id, so it goes to getH5PActivity as
 * well as to getH5PActivityByContextId and contextHasData.
 */
const CM = 9400;
const ID = 10400;
const COMPONENT = 'mod_h5pactivity';
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('aino', {
    schemas: [...COURSE_SCHEMAS, CORE_XAPI_SCHEMA, CORE_H5P_SCHEMA, ADDON_MOD_H5PACTIVITY_SCHEMA],
  }));
});

it('finds an activity by each of its ids', async () => {
  const found = await Promise.all([
    AddonModH5PActivity.getH5PActivity(COURSE, CM),
    AddonModH5PActivity.getH5PActivityById(COURSE, ID),
    AddonModH5PActivity.getH5PActivityByContextId(COURSE, CM),
  ]);
  expect(found.map(({ name }) => name)).toEqual(Array(3).fill('Tap three times'));
  // An id that fits no activity must reject, not resolve with undefined.
  await expect(AddonModH5PActivity.getH5PActivity(COURSE, 1)).rejects.toThrow();
});

it('shows a teacher everybody, page by page, and also without a line', async () => {
  await logIn(demoSite, 'teacher');
  const first = await AddonModH5PActivity.getUsersAttempts(ID);
  // Numbers reach the site as text. The page came back as full as it was asked for, 21 of 21, and
  // canLoadMore says that another request is worthwhile.
  expect([demoSite.received.at(-1)?.params, first.canLoadMore, first.users.length]).toEqual([
    { h5pactivityid: String(ID), page: '0', perpage: '21' },
    true,
    21,
  ]);
  const all = await AddonModH5PActivity.getAllUsersAttempts(ID);
  const ids = all.map(({ userid }) => userid);
  // Sets are compared because the order in which the pages list the students does not matter here.
  expect(new Set(ids)).toEqual(
    new Set(demoSite.courses.find(({ id }) => id === COURSE)!.students.map((name) => demoSite.user(name).id)),
  );

  playConnection('none');
  // With the line gone, the attempts of a single user have to come from what getAllUsersAttempts
  // fetched before.
  const someone = all.find(({ attempts }) => attempts.length > 1)!;
  const { attempts } = await AddonModH5PActivity.getUserAttempts(ID, { userId: someone.userid });
  expect(attempts[0]).toMatchObject({ timecreated: someone.attempts[0].timecreated, durationReadable: '-' });
  // Fails for a time that was turned from seconds into milliseconds twice, as that would be about
  // a thousand times Date.now().
  expect(attempts[0].timecreated).toBeLessThan(Date.now());
  // The answers of an attempt were not asked for while there was a line, so there is nothing to
  // fall back on.
  await expect(AddonModH5PActivity.getAttemptResults(ID, 1)).rejects.toThrow();
});

/**
 * Posts a full score of 3 out of 3. Two calls with the same duration pass on identical statements,
 * which the tests about equal results depend on. JSON.stringify leaves an undefined duration out.
 */
async function finish(duration?: string): Promise<void> {
  const iri = await CoreXAPIIRI.generate(CM, 'activity');
  const agent = CoreXAPIAgent.createFromSite(site).getData();
  const result = { score: { raw: 3, max: 3 }, completion: true, duration };
  await CoreXAPI.postStatements(CM, COMPONENT, JSON.stringify([{ actor: agent, object: { id: iri }, result }]), {
    courseId: COURSE,
    extra: 'Taps',
  });
}

/**
 * The data is passed on as it is, so a JSON string has to bring its own quotes, as in '"half"'.
 * Tests set offline to leave a state on the device while something else is going on.
 */
async function save(data: string, offline = false): Promise<void> {
  const iri = await CoreXAPIIRI.generate(CM, 'activity');
  const agent = CoreXAPIAgent.createFromSite(site).getData();
  await CoreXAPI.postState(COMPONENT, iri, agent, 'state', data, { courseId: COURSE, extra: 'Taps', offline });
}

/**
 * ONLY_NETWORK makes the site itself answer, so the value cannot come from what the device
 * remembers.
 */
const stateOnSite = () =>
  CoreXAPI.getStateFromServer(COMPONENT, CM, 'state', { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK });

it('sends what was finished offline, and how far the user is since', async () => {
  playConnection('none');
  await expect(AddonModH5PActivitySync.syncActivity(CM)).rejects.toThrow();
  await finish();
  await save('"newer"');

  playConnection('wifi');
  // Both calls start before either has ended, and they must report the same outcome.
  const [result, same] = await Promise.all([
    AddonModH5PActivitySync.syncActivity(CM),
    AddonModH5PActivitySync.syncActivity(CM),
  ]);
  expect([result, same]).toEqual(Array(2).fill({ updated: true, warnings: [] }));
  // For an array, toMatchObject also demands the same length, so two syncs at once have made one
  // attempt and not two. The statement says nothing about success, hence null.
  expect((await AddonModH5PActivity.getUserAttempts(ID)).attempts).toMatchObject([
    { rawscore: 3, completion: 1, success: null },
  ]);
  expect([await stateOnSite(), await CoreXAPIOffline.contextHasData(CM)]).toEqual(['"newer"', false]);
});

it.each(['PT12.6S', undefined])(
  'makes one attempt of results of which only the site knows that they have arrived, after %s',
  async (duration) => {
    await finish(duration);
    // The site takes the next result and then the line breaks, so the app has to keep it without
    // knowing that it arrived. The line stays broken until offline is set back.
    demoSite.breaksAfter = 'core_xapi_statement_post';
    await finish(duration);
    demoSite.offline = false;
    // a second result with the same marks
    await CoreXAPIOffline.saveStatements(
      CM,
      COMPONENT,
      (await CoreXAPIOffline.getContextStatements(CM))[0].statements,
      { courseId: COURSE },
    );
    await AddonModH5PActivitySync.syncActivity(CM);
    const { attempts } = await AddonModH5PActivity.getUserAttempts(ID);
    // Three are right: the first result, the second whose arrival the app did not learn of, and
    // the copy put into the store. Four would mean that the second was sent again, two that the
    // copy was mistaken for it.
    expect([attempts.length, await CoreXAPIOffline.contextHasData(CM)]).toEqual([3, false]);
  },
);

it('sends both of two equal results, also when the line breaks between them', async () => {
  playConnection('none');
  await finish();
  await finish();
  playConnection('wifi');
  const answer = demoSite.fetch.bind(demoSite);
  let sent = 0;
  demoSite.fetch = async (request) => {
    // The counter goes up only for statement posts, as && stops before it for other requests.
    // Number 1 arrives, number 2 fails before the site sees it, and the next sync sends that
    // result as number 3, which makes two attempts.
    if (request.url.includes('core_xapi_statement_post') && ++sent === 2) throw new TypeError('Failed to fetch');
    return answer(request);
  };
  await expect(AddonModH5PActivitySync.syncActivity(CM)).rejects.toThrow();
  await AddonModH5PActivitySync.syncActivity(CM);
  expect((await AddonModH5PActivity.getUserAttempts(ID)).attempts).toHaveLength(2);
});

// The first result either arrives unnoticed or does not arrive, and the equal second one makes
// these cases hard to tell apart. Sending the first again after it had arrived would give three
// attempts, and dropping it when it had not would give one.
it.each([false, true])('sends a result once that was followed by an equal one (has arrived: %s)', async (arrives) => {
  if (arrives) demoSite.breaksAfter = 'core_xapi_statement_post';
  else demoSite.offline = true;
  await finish();
  demoSite.offline = false;
  await finish();
  await AddonModH5PActivitySync.syncActivity(CM);
  expect((await AddonModH5PActivity.getUserAttempts(ID)).attempts).toHaveLength(2);
});

it('sends a result that got lost right after an equal one had arrived', async () => {
  await finish();
  demoSite.offline = true;
  await finish();
  demoSite.offline = false;
  await AddonModH5PActivitySync.syncActivity(CM);
  // One attempt would mean that the earlier equal result was taken as proof that the lost one had
  // arrived.
  expect((await AddonModH5PActivity.getUserAttempts(ID)).attempts).toHaveLength(2);
});

it('tells what the site refuses, and drops a state that is older than that of the site', async () => {
  playConnection('none');
  await finish();
  await save('"older"');
  playConnection('wifi');
  // the attempt is made later, on another device
  demoSite.clockAhead = 60_000;
  // The site dates this state a minute ahead, so the one kept on the device counts as older and
  // has to give way.
  await save('"from elsewhere"');
  // Only the result is refused. The sync must still resolve, pass the message on as a warning and
  // go on to the state.
  demoSite.failNext('nopermission', { functionName: 'core_xapi_statement_post', message: 'Not you.' });
  const { warnings } = await AddonModH5PActivitySync.syncActivity(CM);
  // Sorting makes the check independent of the order in which the two warnings were added.
  expect(warnings.sort()).toEqual([expect.stringContaining('Taps'), expect.stringContaining('Not you.')]);
  // The refused result has to leave the device too, or later syncs would try it again.
  expect([await stateOnSite(), await CoreXAPIOffline.contextHasData(CM)]).toEqual(['"from elsewhere"', false]);
});

// What this device sent gets a site time 20 seconds ahead, so it looks newer than the state that
// is still stored. The second sync has to recognise it as the device's own and send "next attempt"
// without a warning, and it must not repeat the result.
it.each([
  ['before', 'core_xapi_statement_post'],
  ['during', 'core_xapi_statement_post'],
  ['before', 'core_xapi_post_state'],
])(
  'takes nothing of its own for a change elsewhere, when somebody went on %s a sync that ended after %s',
  async (when, last) => {
    const goOn = () => save('"next attempt"', true);
    playConnection('none');
    await finish();
    if (when === 'before') await goOn();
    playConnection('wifi');
    // the site dates results by their arrival
    demoSite.clockAhead = 20_000;
    demoSite.breaksAfter = last;
    // The request goes on only after the state is stored, so the user went on after the sync had
    // begun and before the site was told.
    if (when === 'during') onNextRequest((next) => goOn().then(next));
    await expect(AddonModH5PActivitySync.syncActivity(CM)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModH5PActivitySync.syncActivity(CM)).toEqual({ updated: true, warnings: [] });
    expect([await stateOnSite(), (await AddonModH5PActivity.getUserAttempts(ID)).attempts.length]).toEqual([
      '"next attempt"',
      1,
    ]);
  },
);

/** Does something while the next request is on its way. */
function onNextRequest(answer: (next: () => Promise<Response>) => Promise<Response>): void {
  // Binding is needed because the function is called later without demoSite in front of it.
  const fetch = demoSite.fetch.bind(demoSite);
  demoSite.fetch = (request) => {
    // The old function is put back before answer runs. Requests that answer makes itself therefore
    // go straight through instead of calling answer again without end.
    demoSite.fetch = fetch;
    return answer(() => fetch(request));
  };
}

// The last two columns say whether the request reaches the site and how many attempts there must
// be in the end. A result counts as one attempt whether it arrived before the app closed or is
// sent by the sync.
it.each([
  ['a result arrives', finish, true, 1],
  ['a result is on its way and does not arrive', finish, false, 1],
  ['a state arrives', () => save('"half"'), true, 0],
])('loses nothing when the app is closed while %s', async (_, send, arrives, attempts) => {
  const db = site.getDb();
  const tables = [CORE_XAPI_STATEMENTS_TABLE, CORE_XAPI_STATES_TABLE];
  let left: SQLiteDBRecordValues[][] = [];
  onNextRequest(async (next) => {
    // contents do that while they are closed
    await save('"last"', true);
    // This copy is taken before the request is let through, so it holds what a closed app would
    // leave behind, whatever the code does after the error.
    left = await Promise.all(tables.map((table) => db.getAllRecords<SQLiteDBRecordValues>(table)));
    demoSite.clockAhead = 20_000;
    if (arrives) await next();
    demoSite.clockAhead = 0;
    // The sender sees a failure in either case, even if the site has taken the request.
    throw new TypeError('The app is closed');
  });
  await send();
  // the device is as it was when the app was closed
  for (const [index, table] of tables.entries()) {
    // The app went on running after the error and may have changed these tables, so they are
    // emptied and refilled. Promise.all keeps the order, so left[index] belongs to the table at
    // the same index.
    await db.deleteRecords(table);
    await db.insertRecords(table, left[index]);
  }

  expect(await AddonModH5PActivitySync.syncActivity(CM)).toEqual({ updated: true, warnings: [] });
  expect([await stateOnSite(), (await AddonModH5PActivity.getUserAttempts(ID)).attempts.length]).toEqual([
    '"last"',
    attempts,
  ]);
});

it('leaves a result alone that is on its way', async () => {
  let isWaiting: boolean | undefined;
  onNextRequest(async (next) => {
    // A result on its way must not count as waiting, or the sync on the next line would send it a
    // second time and make two attempts.
    isWaiting = await CoreXAPIOffline.contextHasData(CM);
    await AddonModH5PActivitySync.syncAllActivities(undefined, true);
    return next();
  });
  await finish();
  expect([isWaiting, (await AddonModH5PActivity.getUserAttempts(ID)).attempts.length]).toEqual([false, 1]);
});

it('keeps what the user does after a result, though that has not arrived yet', async () => {
  const { component, say, sayState, activityId, agent } = await playContent();
  const finished = vi.fn();
  component.onActivityFinish.subscribe(finished);

  onNextRequest(async (next) => {
    window.dispatchEvent(new Event('beforeunload'));
    sayState('next attempt');
    // Messages to the window return no promise, so the test polls. The result may arrive only once
    // the state is on the device, as the point is that its arrival does not clear that state.
    await vi.waitFor(async () => expect(await CoreXAPIOffline.itemHasStates(CM)).toBe(true));
    return next();
  });
  say('xapi_post_statement', { statements: [{ actor: agent, object: { id: activityId } }] });
  await vi.waitFor(() => expect(finished).toHaveBeenCalled());
  expect(await CoreXAPIOffline.getItemStates(CM)).toMatchObject([{ statedata: '"next attempt"' }]);
  // The test made the component with new and not through a view, so Angular will not destroy it.
  component.ngOnDestroy();
});

it('tells only once that the site refuses how far somebody is, as contents say that at each tap', async () => {
  const { component, sayState } = await playContent();
  const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const sent = () => demoSite.received.filter(({ name }) => name === 'core_xapi_post_state').length;
  for (const times of [1, 2]) {
    // The failure is set anew in each round, so that both states are refused.
    demoSite.failNext('nopermission', { functionName: 'core_xapi_post_state' });
    sayState(`${times}`);
    await vi.waitFor(() => expect(sent()).toBe(times));
    // The request is counted before the app has dealt with the refusal. Without this pause a
    // second message could come after the check below.
    await new Promise((done) => setTimeout(done, 100));
  }
  expect(tell).toHaveBeenCalledOnce();
  component.ngOnDestroy();
});

// The answers are checked for order and fallbacks: '1[,]0' gives Wood before Stone as the response
// has it, not as the choices are listed, and '0[.]0' pairs a source with a target. A name stands
// in for an absent description, a score can stand alone, and a statement with none of these gives
// no text, so five statements make four lines.
it('says in words what somebody has answered', () => {
  const about = (words: string, more = {}) => ({ description: { 'en-US': `<p>${words}</p>` }, ...more });
  const choices = [
    { id: '0', ...about('Stone') },
    { id: '1', ...about('Wood') },
  ];
  const score = { raw: 1, max: 2 };
  expect(
    getResultTexts(
      JSON.stringify([
        { object: { definition: about('Bridges are of', { choices }) }, result: { response: '1[,]0', score } },
        {
          object: { definition: about('What fits?', { source: choices, target: [{ id: '0', ...about('Arch') }] }) },
          result: { response: '0[.]0' },
        },
        { object: { definition: { name: { 'en-US': 'Why' } } }, result: { response: 'It lasts' } },
        { object: {}, result: { score } },
        { result: {} },
      ]),
    ),
  ).toEqual(['Bridges are of: Wood, Stone (1 out of 2)', 'What fits? Stone – Arch', 'Why: It lasts', '1 out of 2']);
});

it('knows how far the user was, also when the line goes right after the site was told', async () => {
  const read = () => CoreXAPI.getState(COMPONENT, CM, 'state');
  expect(await read()).toBeNull();
  await save('"half"');
  playConnection('none');
  // The value was sent while there was a line, and it must be readable afterwards although
  // getState found nothing on the site before.
  expect(await read()).toBe('"half"');
  await save('"more"');

  playConnection('wifi');
  await AddonModH5PActivitySync.syncActivity(CM);
  playConnection('none');
  // Nothing read the state between the sync and the loss of the line, so the sync itself has to
  // replace the remembered "half".
  expect(await read()).toBe('"more"');
});

it('goes on from a state that is still on its way', async () => {
  await save('"half"');
  let state: string | null = null;
  onNextRequest(async (next) => {
    // The site still holds "half" at this moment, so the newer value can only come from the
    // device.
    state = await CoreXAPI.getState(COMPONENT, CM, 'state');
    return next();
  });
  await save('"more"');
  expect([state, await stateOnSite()]).toEqual(['"more"', '"more"']);
});

it.each([
  ['arrives late', (next: () => Promise<Response>) => next()],
  ['fails late', () => Promise.reject(new TypeError('The line was gone'))],
])('a state that %s takes the place of no newer one', async (_, answer) => {
  let newer: Promise<unknown> | undefined;
  onNextRequest(async (next) => {
    // The newer save is not awaited here, since it may have to wait for this very request and then
    // neither would end.
    newer = save('"more"');
    await new Promise((done) => setTimeout(done, 100));
    return answer(next);
  });
  await save('"half"');
  await newer;
  // Whether the older request succeeds or fails, its late end must neither put "half" back nor
  // leave it waiting on the device.
  expect([await CoreXAPIOffline.contextHasData(CM), await stateOnSite()]).toEqual([false, '"more"']);
});

it('sends results also when the site does not tell its states', async () => {
  playConnection('none');
  await finish();
  await save('"half"');
  playConnection('wifi');
  demoSite.failNext('nopermission', { functionName: 'core_xapi_get_states' });
  await AddonModH5PActivitySync.syncActivity(CM);
  // Not knowing how far the site is must hold back neither the result nor the state, so both have
  // to be gone from the device.
  expect(await CoreXAPIOffline.contextHasData(CM)).toBe(false);
});

it('keeps a state that the site does not keep', async () => {
  playConnection('none');
  await save(' ');
  playConnection('wifi');
  // The site ends up without this blank state, so the sync may not report an update or delete the
  // only copy.
  expect((await AddonModH5PActivitySync.syncActivity(CM)).updated).toBe(false);
  expect(await CoreXAPIOffline.itemHasStates(CM)).toBe(true);
});

it('knows messages of contents', () => {
  // Both environment and context have to fit, and data that is no object must give false instead
  // of throwing, as a window can receive messages of many kinds.
  expect(
    [{ environment: 'kestroapp', context: 'h5p' }, { environment: 'other', context: 'h5p' }, null, 'text'].map(
      isH5PEventForApp,
    ),
  ).toEqual([true, false, false, false]);
  // The id is the number after "activity", without the query behind it. Another kind of IRI or
  // none at all gives undefined.
  expect(
    ['https://s.example/xapi/activity/55?subContentId=1', 'https://s.example/xapi/element/55', undefined].map(
      getContextId,
    ),
  ).toEqual([55, undefined, undefined]);
});

/** What a content that is being played says to the app. */
async function playContent() {
  // An injection context lets inject work during new. No template is rendered, so the frame and
  // the inputs are assigned by hand below.
  const component = TestBed.runInInjectionContext(() => new AddonModH5PActivityIndexComponent());
  const h5pActivity = await AddonModH5PActivity.getH5PActivity(COURSE, CM);
  const frame = { hasSent: () => true } as Partial<CoreH5PIframeComponent> as CoreH5PIframeComponent;
  const module = { id: CM };
  Object.assign(component, {
    frame,
    h5pActivity,
    module,
    courseId: COURSE,
    siteId: site.getId(),
    saveStateEnabled: true,
  });
  const activityId = await CoreXAPIIRI.generate(CM, 'activity');
  const agent = CoreXAPIAgent.createFromSite(site).getData();
  const say = (action: string, more: object) =>
    window.dispatchEvent(
      new MessageEvent('message', {
        data: { environment: 'kestroapp', context: 'h5p', component: COMPONENT, action, ...more },
      }),
    );
  // The state is turned into JSON here, so 'next attempt' is stored with quotes around it.
  const sayState = (state: string) =>
    say('xapi_post_state', { activityId, agent, stateId: 'state', stateData: JSON.stringify(state) });
  return { component, say, sayState, activityId, agent };
}
