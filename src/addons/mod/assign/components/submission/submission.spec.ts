/*
 * Runs the badge and time texts of a submission on plain objects, and the grading form against a
 * demo site that takes grades and gives them back. The grading tests open a grade for a student,
 * change its form or the data on the site or device, send it, and then read again what has
 * arrived. Since the status may already have been read, they invalidate it or ask for the network
 * only before they compare. Others store a grade on the device first, to see how the form merges
 * it with what the site knows.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { GREETING } from '../../../../../../demo-site/text-filter';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { holdAnswers } from '@/testing/demo-site';
import { AddonModAssignFeedbackCommentsComponent } from '../../feedback/comments/comments';
import { AddonModAssignFeedbackCommentsHandler } from '../../feedback/comments/handler';
import { AddonModAssign } from '../../services/assign';
import { AddonModAssignOffline } from '../../services/assign-offline';
import { AddonModAssignSync } from '../../services/assign-sync';
import { AddonModAssignReads } from '../../services/assign/reads';
import { AddonModAssignFeedbackDelegate } from '../../services/feedback-delegate';
import { Assignments, PRACTICE, useAssignments } from '../../testing';
import type {
  AddonModAssignAssign,
  AddonModAssignLastAttempt,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
} from '../../types';
import { AddonModAssignGrade } from './grade';
import { getStatusBadge } from './status';
import { getTimeLeft } from './time-left';

/**
 * Counted in seconds, like the timestamps of assignments and submissions.
 */
const DAY = 86400;
/**
 * Taken once when the tests are loaded, so the clock that the code reads is already a little ahead
 * of it. Dates in the future therefore get 30 spare seconds: without them, two days would be told
 * as one day and some hours.
 */
const now = Math.floor(Date.now() / 1000);

// The badge gets its colours from `AddonModAssign`, so even these tests, which pass plain objects,
// need the services to be set up.
describe('the state of a submission', () => {
  beforeEach(async () => {
    await useAssignments();
  });

  // The columns are the title, the assignment, the last attempt, the status of the submission, and
  // the text and colour of the badge. In the last case the submission is `submitted`, but its user
  // has no group although the assignment demands one, so the badge shows `nosubmission` and
  // ignores that status.
  it.each<[string, object, object, string | undefined, string, string]>([
    ['not begun', {}, { submissionsenabled: true }, 'new', 'noattempt', 'danger'],
    [
      'not begun by the group',
      { teamsubmission: 1 },
      { submissionsenabled: true },
      undefined,
      'nosubmission',
      'danger',
    ],
    ['not asked for', {}, { submissionsenabled: false }, undefined, 'noonlinesubmissions', 'danger'],
    ['a draft', {}, {}, 'draft', 'submissionstatus_draft', 'info'],
    [
      'of somebody without a group',
      { teamsubmission: 1, preventsubmissionnotingroup: 1 },
      {},
      'submitted',
      'nosubmission',
      'danger',
    ],
  ])('%s', (_, assign, attempt, status, text, color) => {
    // No status means no submission at all, which has to lead to the same kind of badge as one
    // with the status `new`.
    const submission = status ? ({ status } as AddonModAssignSubmission) : undefined;
    const badge = getStatusBadge(
      assign as AddonModAssignAssign,
      attempt as AddonModAssignLastAttempt,
      submission,
      false,
    );
    expect(badge).toEqual({ text: `addon.mod_assign.${text}`, color });
  });

  // The columns are the title, the assignment, the submission, the last attempt and the expected
  // result. In the last case the due date is still a day away, so only the limit can make it late:
  // started 300 seconds ago with 60 allowed, the time was over 240 seconds ago, and the change 180
  // seconds ago came one minute after that.
  it.each<[string, object, object | undefined, object, object]>([
    ['without a date', {}, undefined, {}, { text: '', marker: '' }],
    ['once a limit was removed', {}, { timestarted: now - DAY, status: 'submitted' }, {}, { text: '', marker: '' }],
    ['before the date', { duedate: now + 2 * DAY + 30 }, undefined, {}, { text: '2 days', marker: 'timeremaining' }],
    [
      'after the date',
      { duedate: now - DAY },
      undefined,
      { submissionsenabled: true },
      { text: 'Overdue by 1 day', marker: 'overdue', isOver: true },
    ],
    [
      'with more time than others',
      { duedate: now - DAY },
      undefined,
      { extensionduedate: now + 3 * DAY + 30 },
      { text: '3 days', marker: 'timeremaining' },
    ],
    [
      'in time',
      { duedate: now },
      { timemodified: now - DAY, status: 'submitted' },
      {},
      { text: 'Submitted 1 day early', marker: 'earlysubmission' },
    ],
    [
      'too late',
      { duedate: now - DAY },
      { timemodified: now, status: 'submitted' },
      {},
      { text: 'Submitted 1 day late', marker: 'latesubmission' },
    ],
    [
      'while the clock runs',
      { duedate: now + DAY, timelimit: 600 },
      { timestarted: now, status: 'new' },
      {},
      { text: '', endTime: now + 600 },
    ],
    [
      'after more than the limit',
      { duedate: now + DAY, timelimit: 60 },
      { timestarted: now - 300, timecreated: now - 300, timemodified: now - 180, status: 'submitted' },
      {},
      { text: 'Submitted 1 minute after the time was over', marker: 'latesubmission' },
    ],
  ])('tells the time %s', (_, assign, submission, lastattempt, expected) => {
    // The text is taken out because it is compared without its trailing seconds: "2 days 29
    // seconds" becomes "2 days". The remaining fields are compared as they are, and those that a
    // case doesn't name may have any value.
    const { text: told, ...timeLeft } = getTimeLeft(
      { duedate: 0, cutoffdate: 0, ...assign } as AddonModAssignAssign,
      submission as AddonModAssignSubmission | undefined,
      { lastattempt } as AddonModAssignSubmissionStatus,
    );
    // the test itself takes a moment, so the seconds may differ
    expect({ ...timeLeft, text: told.replace(/ \d+ seconds?$/, '') }).toMatchObject(expected);
  });
});

describe('the form for a grade', () => {
  let demoSite: DemoSite;
  beforeEach(async () => {
    // Signs in as a teacher, and prepares the site again before each test, so that grades given in
    // one don't show up in the next.
    ({ demoSite } = await useAssignments('teacher'));
  });

  // Loads the grade as a grader, which is what makes `load` create a form; the tests rely on that
  // when they write `form!`. The status is read with the default strategy, so a test that has read
  // it before and then changed it on the site must invalidate it first.
  async function open(cmId: number, username: string): Promise<AddonModAssignGrade> {
    const assign = await AddonModAssign.getAssignment(PRACTICE, cmId);
    const userId = demoSite.user(username).id;
    return AddonModAssignGrade.load(
      assign,
      userId,
      await AddonModAssign.getSubmissionStatus(assign.id, { userId }),
      true,
    );
  }

  it('takes numbers only', async () => {
    const { form } = await open(Assignments.ESSAY, 'bilal');
    // A single comma followed by one digit is read as a decimal sign, so "72,5" gives 72.5.
    // "1,000" could mean one or one thousand, and is refused rather than guessed.
    const values = ['85.5', '0', '-1', 'abc', '', '72,5', '1,000'].map((grade) => {
      form!.grade = grade;
      // `getValue` throws for text that is no number. The message takes the place of the value, so
      // that one list can hold both outcomes in the order of the inputs.
      try {
        return form!.getValue();
      } catch (error) {
        return (error as Error).message;
      }
    });
    // without points, only the comment is sent
    expect(values).toEqual([85.5, 0, -1, 'This is no valid grade.', -1, 72.5, 'This is no valid grade.']);
  });

  // An untouched form must not write its old state over a newer grade, while a field that the
  // teacher has emptied must really remove the points.
  it('leaves the grade to another teacher who has graded since, but for one that is changed here', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
    const userId = demoSite.user('chiara').id;
    // Sends what the form holds and answers the grade as the site displays it afterwards. Without
    // invalidating, the status read when the form was opened could be returned instead.
    const send = async (grade: AddonModAssignGrade): Promise<string | undefined> => {
      await grade.send(grade.form!, grade.form!.getValue(), {});
      await AddonModAssign.invalidateContent(Assignments.ESSAY, PRACTICE);
      return (await AddonModAssign.getSubmissionStatus(id, { userId })).feedback?.gradefordisplay;
    };
    // Opened before the other teacher gives 55, so this form knows nothing of that grade. Sending
    // it unchanged has to leave 55 in place.
    const before = await open(Assignments.ESSAY, 'chiara');
    await AddonModAssign.submitGradingFormOnline(id, userId, 55, -1, false, '', false, {}, {});
    expect(await send(before)).toBe('55.00 / 100.00');

    // This form was opened with the 55 in it, so emptying the field is a change by the teacher,
    // and the site shows "-" afterwards.
    const after = await open(Assignments.ESSAY, 'chiara');
    after.form!.grade = '';
    expect(await send(after)).toBe('-');
  });

  it('leaves a grade and its state to another teacher who has graded or released it since', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.WORKFLOW);
    const userId = demoSite.user('chiara').id;
    const options = { userId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const read = (): Promise<AddonModAssignSubmissionStatus> => AddonModAssign.getSubmissionStatus(id, options);
    // A grade of `null` means that the teacher has not changed the points, unlike -1, which
    // removes them.
    const submit = (grade: number | null, state: string): Promise<void> =>
      AddonModAssign.submitGradingFormOnline(id, userId, grade, -1, false, state, false, {}, {});
    await submit(60, 'released');
    const { feedback } = await read();
    // Sends a state without points, as a form would that was opened before the release. The grade
    // has to stay released.
    await submit(null, 'inmarking');
    expect((await read()).lastattempt?.gradingstatus).toBe('released');

    await submit(70, 'inmarking');
    const { lastattempt } = await read();
    // the feedback has the released grade until there is a new one
    const status = vi.spyOn(TestBed.inject(AddonModAssignReads), 'getSubmissionStatus');
    // Only the next read gets this mixture: the old feedback with 60 points beside the state that
    // came with the 70. If the points to keep were taken from the feedback, the site would end up
    // with 60 again.
    status.mockResolvedValueOnce({ feedback, lastattempt });
    await submit(null, 'inmarking');
    // Read from the list of grades, because the feedback may still contain the released grade and
    // would not show whether the 70 has survived.
    const grades = await AddonModAssign.getAssignmentGrades(id, options);
    expect(grades.find(({ userid }) => userid === userId)?.grade).toBe('70.00000');
  });

  // The first attempt gets 55 points and a new attempt is opened along with it. Sending the empty
  // form then creates a grade of -1 for the new attempt, which means no points, and the 55 stays
  // with the first.
  it('leaves a new attempt without the grade of the one before, when it only gets a comment', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.ATTEMPTS);
    const userId = demoSite.user('chiara').id;
    await AddonModAssign.submitGradingFormOnline(id, userId, 55, 0, true, '', false, {}, {});
    const grade = await open(Assignments.ATTEMPTS, 'chiara');
    expect(grade.form!.grade).toBe('');
    await grade.send(grade.form!, grade.form!.getValue(), {});
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const grades = await AddonModAssign.getAssignmentGrades(id, options);
    expect(grades.filter(({ userid }) => userid === userId).map((one) => parseFloat(one.grade))).toEqual([55, -1]);
  });

  // The grade for the group gives 90 to both members, and the one sent meanwhile gives 40 to one
  // of them. The 40 only lasts if it reaches the site second; in the other order both members
  // would end with 90.
  it('brings a grade after the one for the whole group that is just being sent', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const [userId, other] = ['aino', 'bilal'].map((name) => demoSite.user(name).id);
    const grade = await open(Assignments.TEAM, 'aino');
    grade.form!.applyToAll = false;
    await AddonModAssignOffline.submitGradingForm(id, other, PRACTICE, 90, -1, false, '', true, {}, {});
    const { asked, release } = holdAnswers(demoSite);
    // Not awaited, since the sync can't finish before `release` is called. Waiting for `asked`
    // makes sure that it is under way before the second grade is sent.
    void AddonModAssignSync.syncAssign(id);
    await asked;
    // `send` waits for the running sync, so awaiting it here, before the answers are released,
    // would block the test for good.
    const sending = grade.send(grade.form!, 40, {});
    // the app may end before its turn has come
    const db = CoreSites.getRequiredCurrentSite().getDb();
    // While it waits for its turn, the grade must already be in the outbox, or it would be lost
    // with the app. Writing it takes a moment, hence the repeated check.
    await vi.waitFor(async () => expect(await db.countRecords(OUTBOX_TABLE_NAME)).toBe(1));
    release();
    await sending;
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const grades = await AddonModAssign.getAssignmentGrades(id, options);
    const given = [userId, other].map((user) => grades.find(({ userid }) => userid === user)?.grade);
    expect(given).toEqual(['40.00000', '90.00000']);
  });

  // The form still shows 60 when the grade has become 90 on the site. Sending it unchanged for the
  // whole group must give the other member 90, not the outdated 60.
  it('brings the grade of one member to the whole group as it is by now, and not as the form shows it', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const [userId, other] = ['aino', 'bilal'].map((name) => demoSite.user(name).id);
    const give = (points: number): Promise<void> =>
      AddonModAssign.submitGradingFormOnline(id, userId, points, -1, false, '', false, {}, {});
    await give(60);
    const grade = await open(Assignments.TEAM, 'aino');
    await give(90);
    await grade.send(grade.form!, grade.form!.getValue(), {});
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const grades = await AddonModAssign.getAssignmentGrades(id, options);
    expect(grades.find(({ userid }) => userid === other)?.grade).toBe('90.00000');
  });

  // The outcome and the comment are sent for one member with `applyToAll`, and are then looked for
  // at the other. The points are `null`, so the 70 that this member already has must survive.
  it('brings a comment and an outcome to a whole group, whose members keep their grades', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    const [graded, other] = ['aino', 'bilal'].map((name) => demoSite.user(name).id);
    const comment = { assignfeedbackcomments_editor: { text: 'Well built', format: 1 } };
    await AddonModAssign.submitGradingFormOnline(id, graded, 70, -1, false, '', false, {}, {});
    await AddonModAssign.submitGradingFormOnline(id, other, null, -1, false, '', true, { 1000: 2 }, comment);
    // The request has to name the other member in the key of the outcome. The brackets are encoded
    // in what is sent, so the key is encoded before it is searched for.
    expect(JSON.stringify(demoSite.received)).toContain(encodeURIComponent(`outcome_1000[${graded}]`));
    await AddonModAssign.invalidateContent(Assignments.TEAM, PRACTICE);
    const { feedback } = await AddonModAssign.getSubmissionStatus(id, { userId: graded });
    expect([feedback?.gradefordisplay, feedback?.plugins?.[0].editorfields?.[0].text]).toEqual([
      '70.00 / 100.00',
      'Well built',
    ]);
  });

  // A grade on a scale is the position of its label, with "No grade" at 0. So 3 is shown as "Good"
  // and 4 as "Excellent". An untouched form gives `null`, not 0.
  it('offers a scale and outcomes, and brings them back', async () => {
    const grade = await open(Assignments.SCALE, 'chiara');
    const form = grade.form!;
    const [outcome] = form.outcomes;
    expect([form.scale?.map(({ label }) => label), form.getValue(), outcome.selectedId, form.hasChanged]).toEqual([
      ['No grade', 'Poor', 'Fair', 'Good', 'Excellent'],
      null,
      0,
      false,
    ]);
    Object.assign(form, { grade: 3 });
    outcome.selectedId = 2;
    expect(await grade.hasDataToSave()).toBe(true);
    await grade.send(form, form.getValue(), await grade.getPluginData());

    await AddonModAssign.invalidateContent(Assignments.SCALE, PRACTICE);
    const saved = (await open(Assignments.SCALE, 'chiara')).form!;
    expect([saved.grade, saved.gradebookGrade, saved.hasChanged]).toEqual([3, 'Good', false]);
    expect(saved.outcomes[0]).toMatchObject({ name: 'Explains & argues', selected: 'Now & then', selectedId: 2 });

    saved.outcomes[0].selectedId = 0;
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.SCALE);
    const taken = [
      id,
      demoSite.user('chiara').id,
      PRACTICE,
      null,
      0,
      false,
      '',
      false,
      saved.getOutcomes(),
      {},
    ] as const;
    // The next reading of the clock is an hour ahead, so the outcome stored on the device counts
    // as later than the one the site saved a moment ago. Both would otherwise carry nearly the
    // same time.
    vi.spyOn(CoreSiteClock, 'timestamp').mockReturnValueOnce(now + 3600);
    await AddonModAssignOffline.submitGradingForm(...taken);
    // The site still has 2 for this outcome, but the 0 waiting on the device is newer and has to
    // be shown.
    expect((await open(Assignments.SCALE, 'chiara')).form!.outcomes[0].selectedId).toBe(0);

    await grade.send(saved, 4, {});
    await AddonModAssign.invalidateContent(Assignments.SCALE, PRACTICE);
    const { gradebookGrade, outcomes } = (await open(Assignments.SCALE, 'chiara')).form!;
    expect([gradebookGrade, outcomes[0].selected]).toEqual(['Excellent', '-']);
  });

  // The waiting grade belongs to another member but applies to the group, so it appears here too.
  // `applyToAll` is off nevertheless, so that saving this student's form doesn't change the others
  // without being asked to.
  it('shows what waits for the whole group of a student', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.TEAM);
    await AddonModAssign.listParticipants(id);
    const other = demoSite.user('bilal').id;
    await AddonModAssignOffline.submitGradingForm(id, other, PRACTICE, 90, -1, false, '', true, {}, {});
    expect((await open(Assignments.TEAM, 'aino')).form).toMatchObject({ grade: '90', applyToAll: false });
  });

  // The site has no outcome for this student, so 0 equals what it knows. It must still be part of
  // the result, because the 2 on the device would otherwise remain the last word.
  it('takes back an outcome that still waits on the device', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.SCALE);
    const itemNumber = (await open(Assignments.SCALE, 'chiara')).form!.outcomes[0].itemNumber!;
    const userId = demoSite.user('chiara').id;
    const given = { [itemNumber]: 2 };
    await AddonModAssignOffline.submitGradingForm(id, userId, PRACTICE, null, 0, false, '', false, given, {});
    const form = (await open(Assignments.SCALE, 'chiara')).form!;
    form.outcomes[0].selectedId = 0;
    expect(form.getOutcomes()).toEqual({ [itemNumber]: 0 });
  });

  it('shows an outcome that may have arrived, also when the gradebook was not read since', async () => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.SCALE);
    const grade = await open(Assignments.SCALE, 'chiara');
    grade.form!.outcomes[0].selectedId = 2;
    // The connection breaks once the site has received the grade, so the app can't tell whether it
    // has arrived and keeps it on the device.
    demoSite.breaksAfter = 'mod_assign_submit_grading_form';
    await grade.send(grade.form!, 3, {});
    demoSite.offline = false;
    // Invalidates the status only. The gradebook stays as it was read before sending, without the
    // outcome, so the 2 must come from what is kept on the device.
    await AddonModAssign.invalidateSubmissionStatusData(id, demoSite.user('chiara').id);
    const { form } = await open(Assignments.SCALE, 'chiara');
    expect([form!.grade, form!.outcomes[0].selectedId]).toEqual([3, 2]);
  });

  // Runs once with points and once with a comment alone, where the `null` must come back as `null`
  // and not turn into a removal of the grade.
  it.each([
    [70, '70'],
    [null, ''],
  ])('shows what waits on the device, and sends it again: %s', async (points, shown) => {
    const { id } = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
    const comment = { assignfeedbackcomments_editor: { text: 'Fine', format: 1 } };
    await AddonModAssignOffline.submitGradingForm(
      id,
      demoSite.user('chiara').id,
      PRACTICE,
      points,
      0,
      false,
      '',
      false,
      {},
      comment,
    );
    const grade = await open(Assignments.ESSAY, 'chiara');
    // With `isSaving` set, the waiting grade alone counts as data to save, so that pressing save
    // sends it again although nothing was edited.
    expect([
      grade.form?.grade,
      grade.form?.getValue(),
      grade.badge?.text,
      await grade.hasDataToSave(true),
      await grade.getPluginData(),
    ]).toEqual([shown, points, 'addon.mod_assign.gradenotsynced', true, comment]);

    // it is only lost once it has changed
    expect(await grade.hasDataToSave()).toBe(false);
    const [plugin] = grade.feedback!.plugins!;
    // The draft "Better" differs from the stored "Fine", so leaving the page would now lose
    // something.
    await AddonModAssignFeedbackDelegate.saveFeedbackDraft(id, demoSite.user('chiara').id, plugin, {
      text: 'Better',
      format: 1,
    });
    expect(await grade.hasDataToSave()).toBe(true);

    // points that are taken back may have arrived
    grade.form!.grade = '';
    // With 70 waiting this expects -1, which removes points that the site may already have. With
    // `null` the expression stays `null`, as there were none to take back.
    expect(grade.form!.getValue()).toBe(points && -1);
  });

  // The comment is displayed with the text filters of the site applied, but the editor must get
  // the source. Saving the filtered "Hello" would replace what the teacher wrote.
  it('lets teachers change a comment as it was written', async () => {
    const assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
    const userId = demoSite.user('chiara').id;
    const written = { assignfeedbackcomments_editor: { text: GREETING, format: 1 } };
    await AddonModAssign.submitGradingFormOnline(assign.id, userId, 70, 0, false, '', false, {}, written);
    const [plugin] = (await open(Assignments.ESSAY, 'chiara')).feedback!.plugins!;
    const comment = Object.assign(new AddonModAssignFeedbackCommentsComponent(), { assign, userId, plugin });
    await comment.ngOnInit();
    expect(comment.text).toBe('Hello');
    // Rejecting ends the edit before anything is stored, while the spy still records the plugin
    // that was handed to the editor.
    const editFeedback = vi.spyOn(comment, 'editFeedback').mockRejectedValue(new Error('Nothing was changed'));
    await comment.editComment(new Event('click'));
    expect(editFeedback.mock.lastCall?.[0]?.editorfields?.[0].text).toBe(GREETING);
  });

  it('finds the comment again when the app has ended before the grade was saved', async () => {
    const assign = await AddonModAssign.getAssignment(PRACTICE, Assignments.ESSAY);
    const userId = demoSite.user('chiara').id;
    const grade = await open(Assignments.ESSAY, 'chiara');
    const [plugin] = grade.feedback!.plugins!;
    // Creates a new component each time, as opening the page would, so the text can't come from
    // the fields of an earlier one. Outside a template nothing calls `ngOnInit`, so it is called
    // here.
    const show = async (): Promise<AddonModAssignFeedbackCommentsComponent> => {
      const comment = Object.assign(new AddonModAssignFeedbackCommentsComponent(), { assign, userId, plugin });
      await comment.ngOnInit();
      return comment;
    };
    const comment = await show();
    vi.spyOn(comment, 'editFeedback').mockResolvedValue({ assignfeedbackcomments_editor: '<p>Well drawn</p>' });
    await comment.editComment(new Event('click'));
    // Drops the draft that the handler holds, but not the copy kept on the device, which is what
    // remains after a restart.
    const endApp = (): void => AddonModAssignFeedbackCommentsHandler.discardDraft(assign.id, userId);
    endApp();
    expect(await show()).toMatchObject({ text: '<p>Well drawn</p>', isSent: false });

    // Unlike `endApp`, this also deletes the kept copy, so afterwards there is nothing left to
    // find.
    await grade.discardDrafts();
    expect(await show()).toMatchObject({ text: '', isSent: true });

    // an earlier comment waits, and is sent at the next start
    for (const earlier of ['', '<p>Well done</p>']) {
      const waiting = { assignfeedbackcomments_editor: { text: earlier, format: 1 } };
      await AddonModAssignOffline.submitGradingForm(assign.id, userId, PRACTICE, 70, 0, false, '', false, {}, waiting);
      await comment.editComment(new Event('click'));
      endApp();
      await AddonModAssignSync.syncAssign(assign.id);
      // The plugin was read before the sync, so it is given the text that the site has by now.
      plugin.editorfields = [{ name: 'comments', description: '', text: earlier, format: 1 }];
      expect(await show()).toMatchObject({ text: '<p>Well drawn</p>', isSent: false });
      // Clears the kept comment, so that the next round can't pass with the text left over from
      // this one.
      await grade.discardDrafts();
    }
  });
});
