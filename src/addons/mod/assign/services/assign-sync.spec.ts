/*
 * Checks how work and grades stored on the device reach a demo site, and what becomes of them when
 * the line breaks, an answer gets lost or the site has changed meanwhile. The tests store
 * something, run a sync, and compare the state of the site with the warnings, the refused work and
 * the rows that still wait. The demo site and the assignment are shared variables, which must be
 * set before the helpers are used. Many tests move the clock by five seconds between steps,
 * because the times decide which version is newer.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { CoreCronDelegateService } from '@/core/services/cron-delegate';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreFileEntry, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { findAssignment } from '../../../../../demo-site/assignments/assignments';
import { gradeOf } from '../../../../../demo-site/assignments/submissions';
import { gradeItems } from '../../../../../demo-site/data/grades';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../constants';
import { saveEdit } from '../pages/edit/save';
import { Assignments, PRACTICE, useAssignments } from '../testing';
import type { AddonModAssignAssign, AddonModAssignPluginData, AddonModAssignSubmission } from '../types';
import { AddonModAssign } from './assign';
import { AddonModAssignHelper, AddonModAssignHelperProvider } from './assign-helper';
import { AddonModAssignOffline } from './assign-offline';
import { AddonModAssignSync, AddonModAssignSyncProvider } from './assign-sync';
import { ADDON_MOD_ASSIGN_GRADES_TABLE } from './database';
import { AddonModAssignFeedbackDelegate } from './feedback-delegate';

let demoSite: DemoSite, assign: AddonModAssignAssign;
/**
 * Looks at what the site has received, so a call whose answer got lost counts as well. This is how
 * tests find out that nothing was sent twice.
 */
const callsOf = (name: string): unknown[] => demoSite.received.filter((call) => call.name === name);
/**
 * Covers submissions and grades of the current assignment only. Rows of another assignment do not
 * show up here.
 */
const isStored = (): Promise<boolean> => AddonModAssignOffline.hasAssignOfflineData(assign.id);
/**
 * Used as the reading strategy where a test needs the present state of the site, not an answer
 * stored earlier.
 */
const ONLY_NETWORK = 2;

/**
 * Reads the submission of the current user. The tests rely on there being one, hence the assertion
 * at the end.
 */
async function getSubmission(): Promise<AddonModAssignSubmission> {
  const { lastattempt } = await AddonModAssign.getSubmissionStatus(assign.id, { readingStrategy: ONLY_NETWORK });
  return AddonModAssign.getSubmissionObjectFromAttempt(assign, lastattempt)!;
}

describe('work made offline', () => {
  // The same shape goes into the offline store and to saveSubmissionOnline, so a test can put
  // equal or different texts on the device and on the site.
  const text = (words: string): AddonModAssignPluginData => ({
    onlinetext_editor: { text: words, format: 1, itemid: 0 },
  });
  // The demo site has to be there first, since the assignment is fetched from it.
  const use = async (cmId: number): Promise<void> => {
    ({ demoSite } = await useAssignments());
    assign = await AddonModAssign.getAssignment(PRACTICE, cmId);
  };

  it('is sent and submitted, also when the site closes in between', async () => {
    await use(Assignments.TEXT);
    const { timemodified } = await getSubmission();
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Stone</p>'), timemodified, false);
    await AddonModAssignOffline.markSubmitted(assign.id, PRACTICE, true, true, timemodified);
    // The failure is tied to the second of the two calls, so the text has already arrived when the
    // sync breaks off. The request for grading must still wait then, and the next run has to
    // finish it.
    demoSite.failNext('sitemaintenance', { functionName: 'mod_assign_submit_for_grading' });
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    expect(await isStored()).toBe(true);

    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    expect([(await getSubmission()).status, await isStored()]).toEqual(['submitted', false]);
  });

  it('is sent also when the app has started without an open account', async () => {
    await use(Assignments.TEXT);
    const { timemodified } = await getSubmission();
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Stone</p>'), timemodified, false);
    // No site is current from here on, so the sync of all assignments has to find the account with
    // waiting work by itself.
    await CoreSites.logout();
    await AddonModAssignSync.syncAllAssignments();
    expect(callsOf('mod_assign_save_submission')).toHaveLength(1);
  });

  it('is submitted, when all that got lost was the answer of the site', async () => {
    await use(Assignments.TEXT);
    const { timemodified } = await getSubmission();
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Stone</p>'), timemodified, false);
    await AddonModAssignOffline.markSubmitted(assign.id, PRACTICE, true, true, timemodified);
    // The line breaks once after the save and once after the request, so both answers get lost.
    // Each following run has to learn from the site what has arrived. The single save call in the
    // end shows that the text was not sent again.
    for (const name of ['mod_assign_save_submission', 'mod_assign_submit_for_grading']) {
      demoSite.breaksAfter = name;
      await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
      // The break leaves the demo site offline, so it has to be brought back before the next run.
      demoSite.offline = false;
    }
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    expect([(await getSubmission()).status, await isStored(), callsOf('mod_assign_save_submission').length]).toEqual([
      'submitted',
      false,
      1,
    ]);
  });

  it('is submitted also when that is asked for while it is on its way', async () => {
    await use(Assignments.TEXT);
    const { timemodified } = await getSubmission();
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Stone</p>'), timemodified, false);
    // Bound before the spy takes its place, so that the mock can still reach the real answer
    // without calling itself.
    const answer = demoSite.fetch.bind(demoSite);
    let isMarked = false;
    vi.spyOn(demoSite, 'fetch').mockImplementation(async (request) => {
      const response = await answer(request);
      // Stores the request after the site has taken the work but before the app has its answer.
      // The row then differs from the one that was sent, as submitted has gone from 0 to 1. The
      // running sync must notice this and ask for grading too, instead of dropping the row. The
      // flag keeps this to one time.
      if (callsOf('mod_assign_save_submission').length && !isMarked) {
        isMarked = true;
        await AddonModAssignOffline.markSubmitted(assign.id, PRACTICE, true, true, timemodified);
      }
      return response;
    });
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    expect([(await getSubmission()).status, await isStored(), callsOf('mod_assign_save_submission').length]).toEqual([
      'submitted',
      false,
      1,
    ]);
  });

  // In both cases the author asked for grading when the site had "Stone". If the same text is
  // merely saved once more, the request still holds. If the text is "Wood" by now, the work stays
  // a draft and a warning says so, because nobody asked to have that text graded.
  it.each([
    ['submitted', '<p>Stone</p>', []],
    ['draft', '<p>Wood</p>', [expect.stringContaining('not submitted')]],
  ])(
    'is %s in the end when its author has asked for grading, and the site has %s by now',
    async (status, now, told) => {
      await use(Assignments.TEXT);
      await AddonModAssign.saveSubmissionOnline(assign.id, text('<p>Stone</p>'));
      // Read before the line goes, as this is the state in which the author asks for grading.
      await getSubmission();
      demoSite.offline = true;
      // the device may only guess when it has changed the work itself
      await AddonModAssign.submitForGrading(assign.id, PRACTICE, true, 100);
      demoSite.offline = false;
      await AddonModAssign.saveSubmissionOnline(assign.id, text(now));
      const { warnings } = await AddonModAssignSync.syncAssign(assign.id);
      expect([(await getSubmission()).status, warnings]).toEqual([status, told]);
    },
  );

  it('gives way to newer work, also when its author has gone on with it since, and tells so', async () => {
    await use(Assignments.TEXT);
    // The online time 100 is far older than the submission on the site. The edit below starts from
    // the newer submission, but the row holds work already and keeps its 100. So the sync still
    // sees a conflict: it sends nothing, removes the row and keeps the text "Old" among the
    // refused work.
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Begun</p>'), 100, false);
    const submission = await getSubmission();
    await saveEdit({
      assign,
      submission,
      inputData: { onlinetext_editor_text: 'Old' },
      userId: submission.userid,
      mustWait: true,
      siteId: CoreSites.getCurrentSiteId(),
    });
    const { updated, warnings } = await AddonModAssignSync.syncAssign(assign.id);
    expect([updated, warnings, await isStored(), callsOf('mod_assign_save_submission')]).toEqual([
      true,
      [expect.stringContaining('changed on the site')],
      false,
      [],
    ]);
    expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Old' }]);
  });

  it('takes the place of newer work that its author has been asked about', async () => {
    await use(Assignments.TEXT);
    const submission = await getSubmission();
    await AddonModAssign.saveSubmissionOnline(assign.id, text('<p>Newer</p>'));
    // The edit began with the older submission, and this is the newer one that the author has been
    // shown. Handing it to saveEdit as seen makes it the state to compare with, so the sync finds
    // no conflict and "Mine" replaces "Newer".
    const seen = await getSubmission();
    const inputData = { onlinetext_editor_text: 'Mine' };
    const { userid: userId } = submission;
    demoSite.offline = true;
    await saveEdit({
      assign,
      submission,
      seen,
      inputData,
      userId,
      mustWait: false,
      siteId: CoreSites.getCurrentSiteId(),
    });
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    expect(JSON.stringify((await getSubmission()).plugins)).toContain('Mine');
  });

  it.each([true, false])(
    'is kept for its author when the assignment wants another kind of work by now (other work is there: %s)',
    async (isOther) => {
      await use(Assignments.FILES);
      // With 100 the submission on the site counts as newer, with its real time nothing has
      // changed there. Both ways must lead to the same end: the assignment takes files only, so
      // the text goes to the refused work with the warning that the sync returns.
      const timemodified = isOther ? 100 : (await getSubmission()).timemodified;
      await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('<p>Stone</p>'), timemodified, false);
      const { warnings } = await AddonModAssignSync.syncAssign(assign.id);
      expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Stone' }]);
    },
  );

  it('is kept for its author as far as the assignment no longer takes it', async () => {
    await use(Assignments.FILES);
    const { timemodified } = await getSubmission();
    const file = await CoreFile.writeFile('tmp/arch.txt', 'An arch');
    const files = await AddonModAssignHelper.storeSubmissionFiles(assign.id, 'submission_file', [file]);
    // Mixes a part that the assignment takes, the file, with one that it does not take, the text.
    const data = { ...text('<p>Stone</p>'), files_filemanager: files };
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, data, timemodified, false);
    // The site gets the file, but the app does not learn of it. Refusing the text now would be too
    // early, as the outcome of the whole save is open.
    demoSite.breaksAfter = 'mod_assign_save_submission';
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    expect(await CoreRefusedWork.getAll()).toEqual([]); // nobody knows yet what has arrived
    demoSite.offline = false;
    const { warnings } = await AddonModAssignSync.syncAssign(assign.id);
    // Only the text is handed back. The list of files is empty because arch.txt did reach the
    // site.
    expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Stone', files: [] }]);
    expect(JSON.stringify((await getSubmission()).plugins)).toContain('arch.txt');
  });

  it('goes on from what was saved without an answer', async () => {
    await use(Assignments.BOTH);
    // Only the date is faked. Timers go on as usual, so waiting code does not hang while the test
    // moves the clock.
    vi.useFakeTimers({ toFake: ['Date'] });
    // Registered at once, so that the real clock comes back also when an expectation fails.
    onTestFinished(() => void vi.useRealTimers());
    const submission = await getSubmission();
    const save = async (words: string, file: string, mustWait: boolean): Promise<string> => {
      // Each save gets a clearly later time than the one before, also where times are kept in
      // whole seconds.
      vi.setSystemTime(Date.now() + 5000);
      CoreFileSession.setFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id, [
        await CoreFile.writeFile(`tmp/${file}`, 'An arch'),
      ]);
      const inputData = { onlinetext_editor_text: words };
      return saveEdit({
        assign,
        submission,
        inputData,
        mustWait,
        userId: submission.userid,
        siteId: CoreSites.getCurrentSiteId(),
      });
    };
    demoSite.breaksAfter = 'mod_assign_save_submission';
    // "One" reaches the site but its answer gets lost, so it is kept on the device as well. "Two"
    // has to wait and is stored over it. The sync must then recognise "One" on the site as the
    // author's own earlier work and not as a newer version that "Two" has to give way to.
    expect([await save('One', 'arch.txt', false), await save('Two', 'beam.txt', true)]).toEqual(['device', 'device']);
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    // The plugins may come in either order, so the pattern accepts both.
    expect(JSON.stringify((await getSubmission()).plugins)).toMatch(/Two.*beam.txt|beam.txt.*Two/);
  });

  it('gives way to a newer file of the same name', async () => {
    await use(Assignments.FILES);
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const submission = await getSubmission();
    const write = (content: string): Promise<CoreFileEntry> => CoreFile.writeFile('tmp/arch.txt', content);
    CoreFileSession.setFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id, [await write('A draft')]);
    demoSite.offline = true;
    await saveEdit({
      assign,
      submission,
      inputData: {},
      userId: submission.userid,
      mustWait: false,
      siteId: CoreSites.getCurrentSiteId(),
    });

    // The file on the site becomes newer than the one on the device, while both are called
    // arch.txt. The sync must not take the equal name for an equal file and overwrite the finished
    // work with the draft.
    vi.setSystemTime(Date.now() + 5000);
    demoSite.offline = false;
    await AddonModAssign.saveSubmissionOnline(assign.id, {
      files_filemanager: await AddonModAssignHelper.uploadFiles(assign.id, [await write('The finished work')]),
    });
    expect((await AddonModAssignSync.syncAssign(assign.id)).warnings).toEqual([
      expect.stringContaining('changed on the site'),
    ]);
    // Looks into the file area of the demo site itself, so that the content is compared and not
    // just the name.
    const [file] = demoSite.files.list(`/${Assignments.FILES}/assignsubmission_file/`);
    expect(await file.content.text()).toBe('The finished work');
  });

  it('keeps its files through a failed save and a second edit', async () => {
    await use(Assignments.BOTH);
    const submission = await getSubmission();
    const { userid: userId } = submission;
    const file = await CoreFile.writeFile('tmp/arch.txt', 'An arch');
    const edit = { assign, submission, userId, siteId: CoreSites.getCurrentSiteId() };
    CoreFileSession.setFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id, [file]);
    demoSite.offline = true;
    // The save is allowed to go to the site, finds it offline and falls back to the device.
    expect(await saveEdit({ ...edit, inputData: { onlinetext_editor_text: 'One' }, mustWait: false })).toBe('device');
    // The entry names the files that are on the site already and counts those kept on the device:
    // none there, one here. The second edit has to carry this one along.
    expect((await AddonModAssignOffline.getSubmission(assign.id)).plugindata['files_filemanager']).toEqual({
      online: [],
      offline: 1,
    });
    expect(await saveEdit({ ...edit, inputData: { onlinetext_editor_text: 'Two' }, mustWait: true })).toBe('device');

    Object.assign(demoSite, { offline: false, breaksAfter: undefined });
    await AddonModAssignSync.syncAssign(assign.id);
    const { plugins = [] } = await getSubmission();
    // Picks the plugins by type, so the check does not depend on their order.
    const sent = Object.fromEntries(plugins.map((plugin) => [plugin.type, plugin]));
    expect(AddonModAssign.getSubmissionPluginAttachments(sent['file']).map(({ filename }) => filename)).toEqual([
      'arch.txt',
    ]);
    expect([AddonModAssign.getSubmissionPluginText(sent['onlinetext']), await isStored()]).toEqual([
      '<p>Two</p>',
      false,
    ]);
  });

  it('leaves the files of the site as they are there now', async () => {
    await use(Assignments.FILES);
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const edit = async (...files: CoreFileEntry[]): Promise<string> => {
      vi.setSystemTime(Date.now() + 5000);
      const submission = await getSubmission();
      const { userid: userId } = submission;
      CoreFileSession.setFiles(ADDON_MOD_ASSIGN_COMPONENT, assign.id, files);
      // The number of files decides about the line: the two edits with one file each reach the
      // site, the third one with two files is stored on the device.
      if (files.length > 1) demoSite.offline = true;
      return saveEdit({
        assign,
        submission,
        inputData: {},
        userId,
        mustWait: false,
        siteId: CoreSites.getCurrentSiteId(),
      });
    };
    const getFiles = async (): Promise<CoreWSFile[]> =>
      AddonModAssign.getSubmissionPluginAttachments((await getSubmission()).plugins![0]);
    const write = (path: string, content: string): Promise<CoreFileEntry> => CoreFile.writeFile(`tmp/${path}`, content);

    expect(await edit(await write('1/arch.txt', 'first'))).toBe('site');
    const [seen] = await getFiles();
    // Puts the first content of arch.txt on the device under its time. After the next edit the
    // site has another arch.txt, so an outdated copy of the same name lies ready to be mistaken
    // for it.
    await CoreFilepool.downloadUrl(
      CoreSites.getCurrentSiteId(),
      CoreFileHelper.getFileUrl(seen),
      false,
      undefined,
      undefined,
      seen.timemodified,
    );
    expect(await edit(await write('2/arch.txt', 'second'))).toBe('site');
    // Keeps the file of the site as it is and adds a second one. The sync has to leave "second" in
    // place. If it sent the copy on the device instead, "first" would come back.
    expect(await edit((await getFiles())[0], await write('beam.txt', 'a beam'))).toBe('device');

    demoSite.offline = false;
    await AddonModAssignSync.syncAssign(assign.id);
    const sent = demoSite.files.list(`/${Assignments.FILES}/assignsubmission_file/`);
    expect(await Promise.all(sent.map(({ content }) => content.text()))).toEqual(['second', 'a beam']);
  });
});

describe('grades made offline', () => {
  let userId = 0;
  // Stores a grade for this student alone, with attempt number 0 and no further attempt. Outcomes
  // and plugin data are empty. With null the row brings no points.
  const store = (grade: number | null): Promise<void> =>
    AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, grade, 0, false, '', false, {}, {});
  // Each test in this group starts with 70 points waiting for one student in the essay assignment.
  // Tests that switch to another assignment are not affected by that row, as rows are read by
  // assignment.
  beforeEach(async () => {
    ({ demoSite } = await useAssignments('teacher'));
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
    userId = demoSite.user('chiara').id;
    await store(70);
  });

  it('wait while the teacher works on them, and are sent then', async () => {
    const id = AddonModAssignSync.getGradeSyncId(assign.id, userId);
    // Stands for a teacher who has this student open for grading. The sync must leave the grade
    // alone and name the student in gradesBlocked, without a warning.
    CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, id);
    expect(await AddonModAssignSync.syncAssign(assign.id)).toEqual({
      updated: false,
      warnings: [],
      gradesBlocked: [userId],
    });
    // Unblocking is expected to start the network handlers on its own. They are replaced here, so
    // that the grade is sent by the explicit sync below and by nothing else.
    const begin = vi.spyOn(TestBed.inject(CoreCronDelegateService), 'startNetworkHandlers').mockReturnValue();
    CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, id);
    expect(begin).toHaveBeenCalledOnce();
    expect(await AddonModAssignSync.syncAssign(assign.id)).toEqual({ updated: true, warnings: [], gradesBlocked: [] });
    const { feedback } = await AddonModAssign.getSubmissionStatus(assign.id, { userId });
    expect([feedback?.gradefordisplay, await isStored()]).toEqual(['70.00 / 100.00', false]);
  });

  it('leave no draft of what was sent, but what was written since', async () => {
    const [plugin] = AddonModAssignHelper.getPluginsEnabled(assign, 'assignfeedback');
    // Saves a draft and returns the same comment in the shape that is stored with a grade.
    const draft = async (text: string): Promise<AddonModAssignPluginData> => {
      await AddonModAssignFeedbackDelegate.saveFeedbackDraft(assign.id, userId, plugin, { text, format: 1 });
      return { assignfeedbackcomments_editor: { text, format: 1 } };
    };
    const sync = async (comment: AddonModAssignPluginData): Promise<unknown> => {
      await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, 0, false, '', false, {}, comment);
      await AddonModAssignSync.syncAssign(assign.id);
      return AddonModAssignFeedbackDelegate.getPluginDraftData(assign.id, userId, plugin);
    };
    // The draft equals the comment that was sent, so nothing may be left of it.
    expect(await sync(await draft('<p>Fine</p>'))).toBeUndefined();

    vi.setSystemTime(Date.now() + 5000);
    const comment = await draft('<p>Better</p>');
    // "Better" goes with the grade, but the draft has moved on to "Very good" by the time of the
    // sync. A draft that differs from what was sent is newer writing and has to survive.
    await draft('<p>Very good</p>');
    expect(await sync(comment)).toMatchObject({ text: '<p>Very good</p>' });
  });

  it('count as sent, when all that got lost was the answer of the site', async () => {
    // the site's grade is newer than this one
    await CoreSites.getRequiredCurrentSite()
      .getDb()
      .updateRecords(ADDON_MOD_ASSIGN_GRADES_TABLE, { timemodified: 100 });
    demoSite.breaksAfter = 'mod_assign_submit_grading_form';
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    // By its time the grade would lose against the one on the site. But that one is the same
    // grade, sent in the first run, so there must be neither a warning nor a second call.
    expect([callsOf('mod_assign_submit_grading_form').length, await isStored()]).toEqual([1, false]);
  });

  it('keep the other languages of a comment that was left as it is shown, also when the answer gets lost', async () => {
    const comment = (text: string): AddonModAssignPluginData => ({
      assignfeedbackcomments_editor: { text, format: 1 },
    });
    // A tuple, so that it can be spread into the positional arguments between the points and the
    // comment.
    const grade = [0, false, '', false, {}] as const;
    await AddonModAssign.submitGradingFormOnline(assign.id, userId, 55, ...grade, comment(GREETING));
    vi.setSystemTime(Date.now() + 5000);
    // "Hello" is what the teacher sees of the greeting with its several languages. Coming back
    // unchanged, it must not be saved as a new comment, or the other languages would be gone.
    await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, ...grade, comment('Hello'));
    vi.setSystemTime(Date.now() + 5000);
    demoSite.breaksAfter = 'mod_assign_submit_grading_form';
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    const site = findAssignment(demoSite, assign.id);
    // Checked in the data of the demo site, where the unfiltered text is kept: the points are new,
    // the comment is still the full greeting.
    expect(gradeOf(demoSite, site, demoSite.user('chiara'))).toMatchObject({ grade: 70, comment: GREETING });
  });

  it('name the student when somebody else has graded meanwhile', async () => {
    await CoreSites.getRequiredCurrentSite()
      .getDb()
      .updateRecords(ADDON_MOD_ASSIGN_GRADES_TABLE, { timemodified: 100 });
    // The grade of the device now has the time 100 and this one is given afterwards, so the site
    // is ahead and the waiting grade must give way.
    await AddonModAssign.submitGradingFormOnline(assign.id, userId, 55, 0, false, '', false, {}, {});
    const { warnings } = await AddonModAssignSync.syncAssign(assign.id);
    // The name is put into the warning as HTML, hence the escaped apostrophe.
    expect(warnings).toEqual([expect.stringMatching(/Chiara D&#39;Amico.*changed on the site/)]);
  });

  it('leave the points of the assignment alone when they are only a comment', async () => {
    await AddonModAssign.submitGradingFormOnline(assign.id, userId, 55, 0, false, '', false, {}, {});
    vi.setSystemTime(Date.now() + 5000);
    // Takes the place of the 70 stored at the start, so what waits has no points any more.
    await store(null);
    // somebody has changed them in the gradebook since
    const item = demoSite.state(gradeItems).find(({ cmid }) => cmid === Assignments.ESSAY)!;
    Object.assign(item, { points: { chiara: 20 }, graded: { chiara: Date.now() } });
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    const grades = await AddonModAssign.getAssignmentGrades(assign.id, { readingStrategy: ONLY_NETWORK });
    // Sending the row may neither clear the 55 nor bring the 20 from the gradebook into the
    // assignment.
    expect(grades.find(({ userid }) => userid === userId)?.grade).toBe('55.00000');
  });

  it('leave the comment to the teacher when the assignment has none any more', async () => {
    // Without plugins the comment that waits with the grade has no place on the site.
    vi.spyOn(TestBed.inject(AddonModAssignHelperProvider), 'getPluginsEnabled').mockReturnValue([]);
    const comment = { assignfeedbackcomments_editor: { text: 'Well built', format: 1 } };
    await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, 0, false, '', false, {}, comment);
    // The first run fails while the grade is being sent. The comment must not be handed back yet,
    // since the next run deals with the same row again. In the end it may be there only once.
    demoSite.failNext('sitemaintenance', { functionName: 'mod_assign_submit_grading_form' });
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    expect(await CoreRefusedWork.getAll()).toEqual([]); // it still waits
    const { warnings } = await AddonModAssignSync.syncAssign(assign.id);
    expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], text: 'Well built' }]);
  });

  it('end in a group as they were given last, whatever the line does', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const course = demoSite.courses.find(({ id }) => id === PRACTICE)!;
    course.students = ['aino', 'bilal', 'chiara'];
    const ids = course.students.map((name) => demoSite.user(name).id);
    let seed = 1;
    // A simple generator with a fixed seed, so each run makes the same choices and a failing step
    // can be repeated. It returns numbers from 0 to count - 1. Starting from 1, the first state is
    // 48271, and pick(3) gives 1, so the line is bad in the first step. The product stays below
    // 2^53 and is therefore exact.
    const pick = (count: number): number => (seed = (seed * 48271) % 2147483647) % count;
    let isBad = false;
    const breakLine = (): void => {
      // On a bad line about one call in six fails. It runs before and after the real answer, so a
      // request gets lost either before the site has seen it or after it has acted on it. The app
      // can't tell the two apart.
      if (isBad && !pick(6)) throw new TypeError('Failed to fetch');
    };
    const answer = demoSite.fetch.bind(demoSite);
    vi.spyOn(demoSite, 'fetch').mockImplementation(async (request) => {
      breakLine();
      const response = await answer(request);
      breakLine();
      return response;
    });
    const sync = () => AddonModAssignSync.syncAssign(assign.id);
    // The points that each member should have in the end, kept beside the app and the site as the
    // measure for both.
    const last = new Map<number, number>();
    for (let step = 1; step <= 400; step++) {
      vi.setSystemTime(Date.now() + 5000);
      isBad = pick(3) > 0;
      // A member by chance, for the whole group in half of the cases, and straight to the site in
      // one of five.
      const [id, isForAll, isOnSite] = [ids[pick(3)], !pick(2), !pick(5)];
      const form = [-1, false, '', isForAll, {}, {}] as const;
      // Neighbouring steps give different points, so a grade that is out of date stands out. Step
      // 150 gives 50.
      const points = step % 100;
      // A grade given straight to the site has no row on the device to be sent from later, so it
      // must not fail.
      if (isOnSite) isBad = false;
      if (isOnSite) await AddonModAssign.submitGradingFormOnline(assign.id, id, points, ...form);
      else await AddonModAssign.submitGradingForm(assign.id, id, PRACTICE, points, ...form);
      // A grade for all replaces what the others had, too. One for a single member leaves them
      // alone.
      for (const member of isForAll ? ids : [id]) last.set(member, points);
      vi.setSystemTime(Date.now() + 5000);
      // Syncs at odd moments and ignores failures, because a later run has to make up for whatever
      // went wrong.
      if (!pick(3)) await sync().catch(() => undefined);
      // Grades pile up over eight steps before the result is checked, which makes 50 checks in 400
      // steps.
      if (step % 8) continue;

      isBad = false;
      await sync();
      const grades = await AddonModAssign.getAssignmentGrades(assign.id, { readingStrategy: ONLY_NETWORK });
      // The site returns grades as text such as "55.00000", so they are parsed first. The message
      // names the step in case of a difference.
      expect(new Map(grades.map(({ userid, grade }) => [userid, parseFloat(grade)])), `step ${step}`).toEqual(last);
      expect(await isStored()).toBe(false);
    }
  });

  it('bring a member the comment that came after one for all had arrived', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const give = (id: number, isForAll: boolean, text: string): Promise<boolean> => {
      const comment = { assignfeedbackcomments_editor: { text, format: 1 } };
      // Gives a comment without points. The result is true when the site has confirmed it and
      // false when it waits on the device.
      return AddonModAssign.submitGradingForm(assign.id, id, PRACTICE, null, -1, false, '', isForAll, {}, comment);
    };
    demoSite.breaksAfter = 'mod_assign_submit_grading_form';
    // The comment for all has reached the site, but it still waits on the device because the
    // answer got lost.
    expect(await give(userId, true, 'Well built')).toBe(false);
    // the site has got it later than the teacher has sent it
    const db = CoreSites.getRequiredCurrentSite().getDb();
    await db.updateRecords(ADDON_MOD_ASSIGN_GRADES_TABLE, { timemodified: 100 });
    vi.setSystemTime(Date.now() + 5000);
    const other = demoSite.user('aino').id;
    // Still offline, so this comment for one member waits beside the older one for all. The sync
    // has to see that the older one has arrived. Sent again too late, it would cover "Well drawn".
    await give(other, false, 'Well drawn');
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    const { feedback } = await AddonModAssign.getSubmissionStatus(assign.id, { userId: other });
    expect(feedback?.plugins?.[0].editorfields?.[0].text).toBe('Well drawn');
  });

  it('for a group wait while a member is being graded, who keeps its comment', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const [own, other] = ['aino', 'bilal'].map((name) => demoSite.user(name).id);
    const comment = { assignfeedbackcomments_editor: { text: 'Well built', format: 1 } };
    await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 90, -1, false, '', true, {}, comment);
    const id = AddonModAssignSync.getGradeSyncId(assign.id, own);
    CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, id);
    // The grade is stored under one student, but it is meant for the whole group. One member who
    // is being graded is enough to hold it back, and the result names that member.
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: false, gradesBlocked: [own] });

    vi.setSystemTime(Date.now() + 5000);
    // The line works, yet the grade is only stored, as an older one for all is still waiting.
    expect(await AddonModAssign.submitGradingForm(assign.id, own, PRACTICE, 40, -1, false, '', false, {}, {})).toBe(
      false,
    );
    CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, id);
    await AddonModAssignSync.syncAssign(assign.id);
    const given = [own, other].map(async (user) => {
      const { feedback } = await AddonModAssign.getSubmissionStatus(assign.id, { userId: user });
      return [feedback?.gradefordisplay, feedback?.plugins?.[0].editorfields?.[0].text];
    });
    // The first member ends with the 40 given last. It came without a comment, so the one for all
    // stays with it. The other member gets points and comment of the grade for all.
    expect(await Promise.all(given)).toEqual([
      ['40.00 / 100.00', 'Well built'],
      ['90.00 / 100.00', 'Well built'],
    ]);
  });

  it('for one member of a group do not wait for another who is being graded', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    await store(70);
    // Somebody else of the group is open for grading. The waiting grade is for one member alone,
    // so it does not concern that person and goes out.
    const id = AddonModAssignSync.getGradeSyncId(assign.id, demoSite.user('aino').id);
    CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, id);
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, gradesBlocked: [] });
  });

  it('go to one member of the group alone, once the teacher has switched off that they are for all', async () => {
    // The same 70 is stored twice, first for all and then for one. As points, outcomes and
    // comments are equal, toGradeRows keeps nothing for the others under a negative id, and a
    // single row with applytoall 0 is left.
    for (const isForAll of [true, false])
      await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, 0, false, '', isForAll, {}, {});
    const waiting = await AddonModAssignOffline.getAssignSubmissionsGrade(assign.id);
    expect(waiting.map(({ applytoall }) => applytoall)).toEqual([0]);
  });

  it('do not wait for a student whose work the site no longer shows', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const [gone, other] = ['chiara', 'aino'].map((name) => demoSite.user(name).id);
    for (const id of [gone, other]) {
      await AddonModAssignOffline.submitGradingForm(assign.id, id, PRACTICE, 40, -1, false, '', true, {}, {});
      // Gives the two grades different times, so that it is clear which one came first.
      vi.setSystemTime(Date.now() + 5000);
    }
    // One status request is refused. The sync reports the failure in the end, but it must still
    // send the other grade, so only one row is left.
    demoSite.failNext('nopermission', { functionName: 'mod_assign_get_submission_status' });
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    const waiting = await AddonModAssignOffline.getAssignSubmissionsGrade(assign.id);
    expect(waiting).toHaveLength(1);
  });

  it('allow one more attempt, when the site has done so without an answer', async () => {
    assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.ATTEMPTS);
    await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, 0, true, '', false, {}, {});
    demoSite.breaksAfter = 'mod_assign_submit_grading_form';
    await expect(AddonModAssignSync.syncAssign(assign.id)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModAssignSync.syncAssign(assign.id)).toMatchObject({ updated: true, warnings: [] });
    const options = { userId, readingStrategy: ONLY_NETWORK };
    const { lastattempt, previousattempts } = await AddonModAssign.getSubmissionStatus(assign.id, options);
    // The site has opened the attempt with the number 1, with one before it. Sending the grade
    // again with the same wish could have opened yet another.
    expect([lastattempt?.submission?.attemptnumber, previousattempts?.length]).toEqual([1, 1]);
  });

  it('find their option on a scale', () => {
    // Taken off its object and called on its own, so it must not use this. Options count from 1:
    // "Good" is 2 and "Excellent" is 3, regardless of the spaces around them in the list. Labels
    // that are not on the scale give 0.
    const { getSelectedScaleId } = new AddonModAssignSyncProvider();
    expect(
      ['Good', 'Excellent', 'Fair', ''].map((label) => getSelectedScaleId('Poor, Good ,Excellent', label)),
    ).toEqual([2, 3, 0, 0]);
  });
});
