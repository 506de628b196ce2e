/*
 * Checks that what a content said right before the app ended is brought back later, once and
 * without replacing anything newer. The setup puts a row into the table of activities being
 * played, as if the app had ended during play, and a helper leaves messages of the content with
 * CorePackageResults. The tests then call recover, in part alongside a sync, and look at the
 * attempts, states and rows that result.
 */
import { beforeEach, expect, it } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { CORE_XAPI_SCHEMA } from '@/core/features/xapi/services/database';
import { CoreXAPIOffline } from '@/core/features/xapi/services/offline';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CorePackageResults } from '@/core/services/package-results';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_H5PACTIVITY_SCHEMA, ADDON_MOD_H5PACTIVITY_PLAYING_TABLE } from './database';
import { AddonModH5PActivity } from './h5pactivity';
import { AddonModH5PActivityPlayback } from './h5pactivity-playback';
import { AddonModH5PActivitySync } from './h5pactivity-sync';

const COURSE = 90;
const CM = 9400;
/**
 * This context gets no row in the table of activities being played, so what is left for it must
 * not be brought back.
 */
const OTHER = 9401;
const ID = 10400;
const COMPONENT = 'mod_h5pactivity';
const HOUR = 3_600_000;
let site: CoreSite;

beforeEach(async () => {
  const schemas = [...COURSE_SCHEMAS, CORE_XAPI_SCHEMA, CORE_H5P_SCHEMA, ADDON_MOD_H5PACTIVITY_SCHEMA];
  ({ site } = await useLoggedInSite('aino', { schemas }));
  await site
    .getDb()
    .insertRecord(ADDON_MOD_H5PACTIVITY_PLAYING_TABLE, { contextid: CM, courseid: COURSE, name: 'Taps' });
});

/** What a content has said right before the app ended. */
async function leave(id: string, action: string, more: object, age = 0, contextId = CM): Promise<void> {
  const activityId = await CoreXAPIIRI.generate(contextId, 'activity');
  const agent = CoreXAPIAgent.createFromSite(site).getData();
  // A result is wrapped in a list of statements while a state carries its fields directly, the
  // same shapes that contents use in their messages to the app.
  const about =
    action === 'xapi_post_statement'
      ? { statements: [{ actor: agent, object: { id: activityId }, ...more }] }
      : { activityId, agent, stateId: 'state', ...more };
  const results = { environment: 'kestroapp', context: 'h5p', component: COMPONENT, action, ...about };
  // The age in milliseconds dates the message back, which lets a test put it before or after other
  // changes.
  await CorePackageResults.keep({ siteId: site.getId(), name: 'h5p' }, { id, time: Date.now() - age, results });
}

it('brings back what was done before the app ended, each thing once', async () => {
  const result = { score: { raw: 3, max: 3 }, completion: true };
  // The state is an object where the others are strings. It must be passed over without stopping
  // those that follow.
  await leave('0', 'xapi_post_state', { stateData: { of: 'a faulty content' } });
  await leave('1', 'xapi_post_state', { stateData: '"done"' }, 3000);
  await leave('2', 'xapi_post_statement', { result }, 2000);
  await leave('3', 'xapi_post_state', { stateData: '"next attempt"' });
  await leave('4', 'xapi_post_state', { stateData: '"of another content"' }, 0, OTHER);
  // Recovery and sync start together, so they must not both send the same result.
  await Promise.all([AddonModH5PActivityPlayback.recover(site.getId()), AddonModH5PActivitySync.syncAllActivities()]);
  // A second recovery must find nothing left, or the single attempt expected below would become
  // two.
  await AddonModH5PActivityPlayback.recover(site.getId());
  await AddonModH5PActivitySync.syncAllActivities(undefined, true);
  expect((await AddonModH5PActivity.getUserAttempts(ID)).attempts).toMatchObject([{ rawscore: 3 }]);
  // This state was said after the result, so the result must not clear it as it may clear "done"
  // from before.
  expect(await CoreXAPI.getState(COMPONENT, CM, 'state')).toBe('"next attempt"');
  expect(await CoreXAPI.getState(COMPONENT, OTHER, 'state')).toBeNull();
  // The row has done its work once everything is recovered, so it has to go.
  expect(await site.getDb().countRecords(ADDON_MOD_H5PACTIVITY_PLAYING_TABLE)).toBe(0);
});

it('a state that was left takes the place of no newer one', async () => {
  await CoreXAPIOffline.saveState(COMPONENT, CM, 'state', '"newer"', { courseId: COURSE });
  // Dated an hour before the state saved above, so recovery has to compare times and not simply
  // write what it finds last.
  await leave('1', 'xapi_post_state', { stateData: '"older"' }, HOUR);
  await AddonModH5PActivityPlayback.recover(site.getId());
  expect(await CoreXAPI.getState(COMPONENT, CM, 'state')).toBe('"newer"');
});

it('what could not be brought back before a content was opened again is not forgotten when that is closed', async () => {
  const siteId = site.getId();
  const activity = await AddonModH5PActivity.getH5PActivity(COURSE, CM);
  // The row of the earlier play is still there, so begin must cope with an activity that is
  // already listed.
  await AddonModH5PActivityPlayback.begin(activity, COURSE, siteId);
  await leave('1', 'xapi_post_statement', { result: { score: { raw: 2, max: 3 }, completion: true } });
  await AddonModH5PActivityPlayback.end(activity, siteId);
  await AddonModH5PActivityPlayback.recover(siteId);
  // Had end removed the row while something was still left, recover would no longer know this
  // activity and the result would be lost.
  expect(await CoreXAPIOffline.getContextStatements(CM)).toHaveLength(1);
});
