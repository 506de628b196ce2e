/*
 * Tests of the source behind the list of submissions, run against a demo site with a teacher
 * logged in. They cover which submissions a filter or group leaves, the state shown for each, and
 * the paths and ids built from them. Each test sets up its own site through `useAssignments`
 * before it loads a source.
 */
import { expect, it } from 'vitest';
import { playConnection } from '@/testing/demo-site';
import { AddonModAssignSubmissionsFilter as Filter } from '../constants';
import { AddonModAssignOffline } from '../services/assign-offline';
import { Assignments, PRACTICE, useAssignments } from '../testing';
import { AddonModAssignSubmissionsSource } from './submissions-source';

const GROUP_OF_NINE = 91;

/**
 * The group has to be set before the assignment is loaded, because the tests read the items
 * straight afterwards.
 */
async function load(cmId: number, filter?: Filter, groupId = 0): Promise<AddonModAssignSubmissionsSource> {
  const source = new AddonModAssignSubmissionsSource(PRACTICE, cmId, filter);
  source.groupId = groupId;
  await source.loadAssignment(true);
  return source;
}

it('lists submissions by state and group', async () => {
  await useAssignments('teacher');
  const { ATTEMPTS, ESSAY } = Assignments;
  const sources = await Promise.all([
    load(ATTEMPTS),
    load(ATTEMPTS, Filter.DRAFT),
    load(ATTEMPTS, Filter.SUBMITTED),
    load(ATTEMPTS, Filter.NEED_GRADING),
    load(ESSAY, Filter.ALL, GROUP_OF_NINE),
  ]);
  // Drafts and submitted ones make 25 of the 30, so at least 5 appear under neither filter.
  expect(sources.map((source) => source.getItems()?.length)).toEqual([30, 6, 19, 14, 9]);
});

it('tells how far each of them is, also on the device', async () => {
  const { demoSite } = await useAssignments('teacher');
  const user = (name: string) => demoSite.user(name);
  const source = await load(Assignments.ESSAY);
  const { assign } = source;
  const editor = { text: 'Once more', format: '1', itemid: '0' };
  demoSite.run(
    'mod_assign_save_submission',
    { assignmentid: String(assign!.id), plugindata: { onlinetext_editor: editor } },
    user('farah'),
  );
  // Without a connection, the grade of 70 for Chiara stays on the device.
  playConnection('none');
  await AddonModAssignOffline.submitGradingForm(
    assign!.id,
    user('chiara').id,
    PRACTICE,
    70,
    0,
    false,
    '',
    false,
    {},
    {},
  );
  playConnection('wifi');
  // the grade can't be sent, and so goes on waiting on the device
  demoSite.failNext('sitemaintenance', { functionName: 'mod_assign_submit_grading_form' });

  // Farah's new text went straight to the site after the first load, so the cache has to go before
  // the list can show it.
  await source.invalidateCache();
  await source.loadAssignment(true);
  const states = source
    .getItems()!
    .slice(0, 6)
    .map(({ userfullname, gradingStatusTranslationId: key, gradingColor }) => [
      userfullname?.split(' ')[0],
      key.replace('addon.mod_assign.', ''),
      gradingColor,
    ]);
  // Farah had a grade before submitting again, hence the follow-up state. Chiara's waiting grade
  // has a state of its own, without a colour.
  expect(states).toEqual([
    ['Aino', '', ''],
    ['Bilal', 'graded', 'success'],
    ['Chiara', 'gradenotsynced', ''],
    ['Dmitri', 'notgraded', 'danger'],
    ['Elif', 'notgraded', 'danger'],
    ['Farah', 'gradedfollowupsubmit', 'danger'],
  ]);
});

// The path and the parameters are expected to carry `blindid`, not the user's own id.
it('leads to the page of each, by numbers while names are hidden', async () => {
  await useAssignments('teacher');
  const source = await load(Assignments.BLIND, Filter.SUBMITTED);
  const [first] = source.getItems()!;
  expect([source.getItemPath(first), source.getItemQueryParams(first)]).toEqual([
    String(first.blindid),
    { blindId: first.blindid, groupId: 0, selectedStatus: 'submitted' },
  ]);
  const ids = [undefined, Filter.ALL, Filter.DRAFT].map((status) =>
    AddonModAssignSubmissionsSource.getSourceId(3, 12, status),
  );
  // No status and `Filter.ALL` give different ids, so a source kept under one isn't found under
  // the other.
  expect(ids).toEqual(['submissions-3-12-__empty__', 'submissions-3-12-', 'submissions-3-12-draft']);
});
