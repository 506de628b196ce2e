/*
 * Tests how xAPI statements and states pass between the app and the demo site, and what stays in
 * the offline store when the site cannot be reached. A logged-in site, an activity IRI and an
 * agent are made anew before each test. In the results, true stands for data that reached the site
 * and false for data that was kept on the device.
 */
import { beforeEach, expect, it } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreXAPIAgent } from './classes/agent';
import { CoreXAPIIRI } from './classes/iri';
import { CORE_XAPI_SCHEMA } from './services/database';
import { CoreXAPIOffline } from './services/offline';
import { CoreXAPI } from './services/xapi';

const COMPONENT = 'mod_h5pactivity';
const ACTIVITY = 9400;
let demoSite: DemoSite, site: CoreSite, iri: string, agent: object;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('aino', { schemas: [CORE_XAPI_SCHEMA] }));
  iri = await CoreXAPIIRI.generate(ACTIVITY, 'activity');
  agent = CoreXAPIAgent.createFromSite(site).getData();
});

const post = (data: string) => CoreXAPI.postState(COMPONENT, iri, agent, 'state', data, { courseId: 90 });
/**
 * Reads by activity ID, while `post` writes by IRI. Both mean the same activity, as the IRI is
 * generated from `ACTIVITY`.
 */
const get = () =>
  CoreXAPI.getState(COMPONENT, ACTIVITY, 'state', { readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK });

it('keeps what does not arrive, and nothing that the site refuses', async () => {
  const statements = JSON.stringify([{ actor: agent, object: { id: iri } }]);
  const send = () => CoreXAPI.postStatements(ACTIVITY, COMPONENT, statements);
  expect(await send()).toBe(true);
  // A refusal is an answer from the site, so it reaches the caller as an error and nothing is
  // stored to be sent again.
  demoSite.failNext('nopermission', { functionName: 'core_xapi_statement_post' });
  await expect(send()).rejects.toMatchObject({ errorcode: 'nopermission' });
  expect(await CoreXAPIOffline.contextHasData(ACTIVITY)).toBe(false);

  demoSite.offline = true;
  expect(await send()).toBe(false);
  expect(await CoreXAPIOffline.getContextStatements(ACTIVITY)).toMatchObject([{ component: COMPONENT, statements }]);
});

it('gives the state that was saved last', async () => {
  expect(await get()).toBeNull();
  expect(await post('"a"')).toBe(true);
  expect(await get()).toBe('"a"');

  playConnection('none');
  // Both calls save the same state, so the later one replaces the earlier: one row is left,
  // holding "c".
  expect(await Promise.all([post('"b"'), post('"c"')])).toEqual([false, false]);
  expect(await CoreXAPIOffline.getAllStates()).toHaveLength(1);
  expect(await get()).toBe('"c"');
  // The site was last sent "a", so null here means that a deletion made offline also hides the
  // older value.
  await CoreXAPI.deleteState(COMPONENT, iri, agent, 'state');
  expect(await get()).toBeNull();

  playConnection('wifi');
  expect(await CoreXAPI.deleteState(COMPONENT, iri, agent, 'state')).toBe(true);
  expect(await CoreXAPIOffline.itemHasStates(ACTIVITY)).toBe(false);
});

it('keeps what was done while an earlier deletion was on its way', async () => {
  const answer = demoSite.fetch.bind(demoSite);
  const arrived = new CorePromisedValue<void>();
  const answered = new CorePromisedValue<void>();
  // The request is carried out at once, but its answer is held back until `answered` resolves.
  // This leaves a gap in which the deletion is done on the site and still pending in the app.
  demoSite.fetch = async (request) => {
    const response = await answer(request);
    arrived.resolve();
    await answered;
    return response;
  };
  const deletion = CoreXAPI.deleteState(COMPONENT, iri, agent, 'state');
  await arrived;
  const options = { courseId: 90, offline: true }; // as something older waits
  expect(await CoreXAPI.postState(COMPONENT, iri, agent, 'state', '"new"', options)).toBe(false);
  answered.resolve();
  expect(await deletion).toBe(true);
  // The deletion, once finished, may clear only what was there before it, not the state stored in
  // the meantime.
  expect(await get()).toBe('"new"');
});

it('stores no state of another site', async () => {
  playConnection('none');
  await expect(
    CoreXAPI.postState(COMPONENT, 'https://other.example/xapi/activity/1', agent, 'state', '1'),
  ).rejects.toThrow('Invalid activity ID sent to xAPI post state.');
});
