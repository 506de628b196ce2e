/*
 * Checks reading, storing, sending and grading of assignments against a demo site. Before each
 * test `useAssignments` fills the shared `demoSite` and `site` anew, in the second group for a
 * teacher. The tests then make calls fail or cut the connection, and look at what the services
 * answer, what waits on the device and which calls the site has received.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { playConnection } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { Assignments, PRACTICE, useAssignments } from '../testing';
import type { AddonModAssignAssign, AddonModAssignSubmissionStatus } from '../types';
import { AddonModAssign } from './assign';
import { AddonModAssignHelper } from './assign-helper';
import { AddonModAssignOffline } from './assign-offline';

let demoSite: DemoSite, site: CoreSite;
const useTeacher = async (): Promise<void> => {
  ({ demoSite, site } = await useAssignments('teacher'));
};
const getAssign = (cmId: number): Promise<AddonModAssignAssign> => AddonModAssign.getAssignment(PRACTICE, cmId);
/**
 * The demo site notes the parameters as they arrive, so numbers have become strings here.
 */
const callsOf = (name: string): Record<string, unknown>[] =>
  demoSite.received.filter((call) => call.name === name).map(({ params }) => params);
const text = (words: string): Record<string, unknown> => ({ onlinetext_editor: { text: words, format: 1, itemid: 0 } });

describe('assignments', () => {
  beforeEach(async () => {
    ({ demoSite, site } = await useAssignments());
  });

  it('are open between their dates, extensions included', () => {
    const now = CoreTimeUtils.timestamp();
    const isOpen = (assign: object, lastattempt: object = {}): boolean =>
      AddonModAssign.isSubmissionOpen(
        { allowsubmissionsfromdate: 0, cutoffdate: 0, ...assign } as AddonModAssignAssign,
        { lastattempt } as AddonModAssignSubmissionStatus,
      );
    // The extension runs for 50 more seconds, longer than the cut-off date five seconds ago in the
    // case that uses it.
    const extended = { extensionduedate: now + 50 };
    const submitted = { submission: { status: 'submitted' } };
    // The third case is open because its extension outlasts the cut-off date. An extension that
    // has ended closes nothing while there is no cut-off date, and submitted work stays open as
    // long as the assignment has no drafts.
    expect([
      isOpen({}),
      isOpen({ cutoffdate: now + 5 }),
      isOpen({ cutoffdate: now - 5 }, extended),
      isOpen({}, { extensionduedate: now - 50 }),
      isOpen({}, submitted),
    ]).toEqual([true, true, true, true, true]);
    // The last case differs from the last one above by `submissiondrafts` alone: with drafts,
    // submitting is final.
    expect([
      isOpen({ cutoffdate: now - 5 }),
      isOpen({ allowsubmissionsfromdate: now + 50 }),
      isOpen({}, { locked: true }),
      isOpen({ submissiondrafts: 1 }, submitted),
    ]).toEqual([false, false, false, false]);
  });

  it('store work that does not reach the site, and only that', async () => {
    const assign = await getAssign(Assignments.TEXT);
    const save = (allowOffline: boolean): Promise<boolean> =>
      AddonModAssign.saveSubmission(assign.id, PRACTICE, text('Stone'), allowOffline, 100, true);
    const stored = (): Promise<unknown> => AddonModAssignOffline.getSubmission(assign.id).catch(() => undefined);

    // This time the site can be reached but refuses the call. The error must reach the caller and
    // nothing may be stored, even though storing is allowed.
    demoSite.failNext('couldnotsave', { functionName: 'mod_assign_save_submission' });
    await expect(save(true)).rejects.toThrow();
    expect(await stored()).toBeUndefined();

    // Without a connection the outcome depends on `allowOffline`: false makes the call fail, true
    // stores the work.
    demoSite.offline = true;
    await expect(save(false)).rejects.toThrow();
    // The elements of an array are evaluated in order, so `stored()` looks after the saving has
    // ended. The answer false means that the work waits on the device; the 100 passed to `save` is
    // kept as the time of the version on the site.
    expect([await save(true), await stored()]).toEqual([
      false,
      expect.objectContaining({ plugindata: text('Stone'), submitted: 0, onlinetimemodified: 100 }),
    ]);

    demoSite.offline = false;
    // The answer true means that the site has the work, and the copy from the step before must be
    // gone by then.
    expect([await save(true), await stored()]).toEqual([true, undefined]);
  });

  it('keep what is stored until the site has the newer work', async () => {
    const assign = await getAssign(Assignments.TEXT);
    await AddonModAssignOffline.saveSubmission(assign.id, PRACTICE, text('Old'), 100, false);
    // If the stored work were deleted before the site had accepted the new one, this failure would
    // lose both versions.
    demoSite.failNext('couldnotsave', { functionName: 'mod_assign_save_submission' });
    await expect(AddonModAssign.saveSubmission(assign.id, PRACTICE, text('New'), false, 100)).rejects.toThrow();
    expect((await AddonModAssignOffline.getSubmission(assign.id)).plugindata).toEqual(text('Old'));
  });

  it('remember on the device what was submitted, beside the work', async () => {
    await AddonModAssignOffline.saveSubmission(5, 3, text('Stone'), 100, false);
    // Remembered to show below that marking the work as submitted leaves its time as it was.
    const { timemodified } = await AddonModAssignOffline.getSubmission(5);
    // The work of assignment 5 was stored with 100 as its time on the site. The 900 given here
    // must not replace it.
    await AddonModAssignOffline.markSubmitted(5, 3, true, true, 900);
    // Assignment 3 gets a mark without any stored work, and assignment 8 below just a grade. Both
    // must still be listed as having offline data, next to 5.
    await AddonModAssignOffline.markSubmitted(3, 3, true, false, 900);
    await AddonModAssignOffline.submitGradingForm(8, 7, 3, 50, 0, false, '', false, { 2: 5 }, {});
    expect(await AddonModAssignOffline.getSubmission(5)).toMatchObject({
      plugindata: text('Stone'),
      submitted: 1,
      submissionstatement: 1,
      onlinetimemodified: 100,
      timemodified,
    });
    expect([await AddonModAssignOffline.getAllAssigns(), await AddonModAssignOffline.hasAssignOfflineData(9)]).toEqual([
      expect.arrayContaining([5, 3, 8]),
      false,
    ]);
    // The user id 0 stands for the current user, whose id ends the path.
    expect(await AddonModAssignOffline.getSubmissionFolder(5, 0)).toMatch(
      new RegExp(`offlineassign/5/${site.getUserId()}$`),
    );
  });

  it('ask for the status of the user, with or without being told who that is', async () => {
    const { id } = await getAssign(Assignments.TEXT);
    const userId = site.getUserId();
    // Without a user id, the id of the current user is filled in and `isBlind` becomes false. Both
    // calls therefore end up with the same cache key, and the second is answered from what the
    // first has stored, so the site receives one call. They have to run one after the other for
    // that.
    await AddonModAssign.getSubmissionStatus(id, { isBlind: true });
    await AddonModAssign.getSubmissionStatus(id, { userId, groupId: 0 });
    expect(callsOf('mod_assign_get_submission_status')).toEqual([{ assignid: String(id), userid: String(userId) }]);
  });

  it('end a timed attempt at the deadline', () => {
    const end = (assign: object, submission?: object): number =>
      AddonModAssignHelper.calculateEndTime(assign as AddonModAssignAssign, submission as never);
    const started = { timestarted: 1000 };
    // A start at 1000 with a limit of 600 would end at 1600, but the due date 1300 and the cut-off
    // date 1500 come sooner. Before the start there is no moment to count from, so the answer is
    // the limit itself, 600.
    expect([
      end({ timelimit: 600, duedate: 1300 }, started),
      end({ timelimit: 600, cutoffdate: 1500 }, started),
      end({ timelimit: 600 }),
    ]).toEqual([1300, 1500, 600]);
  });
});

describe('for teachers, assignments', () => {
  beforeEach(useTeacher);

  it('list everybody with their work, by name or by number', async () => {
    const [essay, blind] = await Promise.all([getAssign(Assignments.ESSAY), getAssign(Assignments.BLIND)]);
    const list = async (assign: AddonModAssignAssign) =>
      AddonModAssignHelper.getSubmissionsUserData(assign, (await AddonModAssign.getSubmissions(assign.id)).submissions);
    // Aino has handed in nothing and gets an empty submission with the id 0, so that she is not
    // missing from the list.
    const [first, second, ...others] = await list(essay);
    expect([first, second]).toMatchObject([
      { id: 0, status: 'new', userfullname: 'Aino Virtanen' },
      { status: 'submitted', userfullname: 'Bilal Aziz' },
    ]);
    // With the two above, the 28 others make 30 participants. Bilal's work is submitted but has
    // its grade already, so it needs none.
    expect([others.length, await AddonModAssign.needsSubmissionToBeGraded(second, essay.id)]).toEqual([28, false]);

    const [, hidden] = await list(blind);
    // With hidden names, the number of the participant is the only thing that tells whose work it
    // is. Neither the user id nor the name may get through.
    expect(hidden).toMatchObject({ status: 'submitted', blindid: hidden.submitid });
    expect([hidden.userid, hidden.userfullname]).toEqual([undefined, undefined]);
  });

  it('send a grade with its comment, or store it', async () => {
    const { id } = await getAssign(Assignments.ESSAY);
    const user = demoSite.user('chiara').id;
    // The ampersand shows whether the text gets to the site and back without being escaped once
    // too often.
    const comment = { assignfeedbackcomments_editor: { text: 'Fine & good', format: 1 } };
    const grade = (value: number): Promise<boolean> =>
      AddonModAssign.submitGradingForm(id, user, PRACTICE, value, -1, false, '', false, {}, comment);
    // The grade 70 is stored on the device first, so that the next step can show that sending 80
    // also removes what was waiting.
    playConnection('none');
    expect(await grade(70)).toBe(false);
    playConnection('wifi');
    expect(await grade(80)).toBe(true);
    await expect(AddonModAssignOffline.getSubmissionGrade(id, user)).rejects.toThrow('No records found.');
    // Read again from the status, to prove that the site holds the grade and the comment.
    const { feedback } = await AddonModAssign.getSubmissionStatus(id, { userId: user });
    expect([feedback?.gradefordisplay, feedback?.plugins?.[0].editorfields?.[0].text]).toEqual([
      '80.00 / 100.00',
      'Fine & good',
    ]);
    // The highest grade is 100, so the site refuses 900, and its message must reach the caller.
    await expect(grade(900)).rejects.toThrow('not possible');
  });
});
