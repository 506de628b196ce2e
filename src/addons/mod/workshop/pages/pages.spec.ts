/*
 * Runs the workshop's pages and their helpers against a demo site whose connection can be cut,
 * also just after a given call. Each test first signs in a user and picks a workshop through one
 * shared function, which fills the variables that the other helpers read. The tests then save,
 * reopen or evaluate, and check three places: the form, the rows on the device and the calls that
 * the site has received. Much of it concerns lost answers, stored changes and texts that filters
 * alter.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { describe, expect, it, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { playConnection } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { findAssessment, findSubmission } from '../../../../../demo-site/workshops/work';
import { hasSameFiles } from '../classes/same-files';
import { AddonModWorkshopAssessmentStrategyComponent } from '../components/assessment-strategy/assessment-strategy';
import { AddonModWorkshopAction as Action } from '../constants';
import { AddonModWorkshop } from '../services/workshop';
import { AddonModWorkshopHelper } from '../services/workshop-helper';
import { AddonModWorkshopOffline } from '../services/workshop-offline';
import { AddonModWorkshopSync } from '../services/workshop-sync';
import { PRACTICE, useWorkshops, Workshops } from '../testing';
import type { AddonModWorkshopAssessment, AddonModWorkshopSubmissionData, AddonModWorkshopWorkshop } from '../types';
import { AddonModWorkshopAssessmentPage } from './assessment/assessment';
import { AssessmentEvaluation } from './assessment/evaluation';
import { AddonModWorkshopEditSubmissionPage } from './edit-submission/edit-submission';
import { saveSubmission } from './edit-submission/save';
import { SubmissionEvaluation } from './submission/evaluation';
import { findAssessmentToDo } from './submission/received-assessments';
import { AddonModWorkshopSubmissionPage } from './submission/submission';

/**
 * Filled by use, which a test has to await before it calls a helper that reads them.
 */
let demoSite: DemoSite, workshop: AddonModWorkshopWorkshop;
const use = async (username: string, cmId: number): Promise<void> => {
  ({ demoSite } = await useWorkshops(username));
  workshop = await AddonModWorkshop.getWorkshop(PRACTICE, cmId);
};
/**
 * Searches from the end, so a test that sends twice sees the later parameters. Undefined when
 * there was no such call.
 */
const lastCall = (name: string): unknown => demoSite.received.findLast((call) => call.name === name)?.params;

describe('handing in', () => {
  // Saves a new submission called "Mine" without files, unless the test overrides a field. The
  // workshop is read at the time of the call, so use must have run.
  const save = (more: object): Promise<number | false> =>
    saveSubmission({
      workshop,
      submissionId: 0,
      title: 'Mine',
      content: '',
      files: [],
      takesFiles: true,
      siteId: CoreSites.getCurrentSiteId(),
      ...more,
    });

  it('keeps the work with its files on the device, until a newer version is on the site', async () => {
    await use('aino', Workshops.SUBMISSION);
    const files = [await CoreFile.writeFile('tmp/arch.txt', 'An arch')];
    demoSite.offline = true;
    expect(await save({ files })).toBe(false);
    // The one file given is counted as offline, and none is on the site.
    expect(await AddonModWorkshopOffline.getSubmissionAction(workshop.id, Action.ADD)).toMatchObject({
      title: 'Mine',
      attachmentsid: { online: [], offline: 1 },
    });

    demoSite.offline = false;
    // The newer version has no files. Its arrival has to clear the older row together with the
    // stored copy of the file, so nothing may be left.
    const id = await save({ title: 'Newer' });
    expect([id, await AddonModWorkshopOffline.hasWorkshopOfflineData(workshop.id)]).toEqual([
      expect.any(Number),
      false,
    ]);
  });

  it('happens once when only the site’s answer got lost, and what is saved later covers everything older', async () => {
    await use('aino', Workshops.SUBMISSION);
    const files = [await CoreFile.writeFile('tmp/arch.txt', 'An arch')];
    // The site carries out the call, but its answer doesn't get back. To the app this looks like a
    // failed connection, hence the false below.
    demoSite.breaksAfter = 'mod_workshop_add_submission';
    expect(await save({ files })).toBe(false);
    demoSite.offline = false;
    // The site already has "Mine" and refuses a second submission. The row on the device lets the
    // code recognise the first one and change it, so an id comes back instead of an error.
    const submissionId = await save({ files, title: 'Changed' });
    expect(submissionId).toEqual(expect.any(Number));
    // The save before has removed the stored row, so nothing links "Another" to what is on the
    // site, and the refusal reaches the caller.
    await expect(save({ title: 'Another' })).rejects.toThrow('You have handed in already.');

    // Puts an old new submission on the device directly, without going through saveSubmission.
    await AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, 'Refused', '', undefined, 0, Action.ADD);
    playConnection('none');
    // With an id given, the stored new submission is out of date even though this change can't be
    // sent yet, so only "Newer" may remain.
    expect(await save({ submissionId, title: 'Newer' })).toBe(false);
    expect((await AddonModWorkshopOffline.getSubmissions(workshop.id)).map(({ title }) => title)).toEqual(['Newer']);
  });

  it('changes what has arrived without an answer when the user changes what waits', async () => {
    await use('aino', Workshops.SUBMISSION);
    const content = '<p>An arch</p>';
    demoSite.breaksAfter = 'mod_workshop_add_submission';
    expect(await save({ content })).toBe(false);
    demoSite.offline = false;
    // Both saves have the same content and differ only in the title, which is enough for an update
    // rather than just the id of what was found.
    const id = await save({ content, title: 'Newer' });
    expect([
      (await AddonModWorkshop.getSubmission(workshop.id, Number(id))).title,
      await AddonModWorkshopOffline.getSubmissions(workshop.id),
    ]).toEqual(['Newer', []]);
  });

  it('changes it, too, when the newer version has to wait', async () => {
    await use('aino', Workshops.SUBMISSION);
    const files = [await CoreFile.writeFile('tmp/arch.txt', 'An arch')];
    demoSite.breaksAfter = 'mod_workshop_add_submission';
    await save({ files });
    // The connection is still gone, so this version takes the place of the first in the queue,
    // although the first is on the site already.
    expect(await save({ files, title: 'Newer' })).toBe(false);
    demoSite.offline = false;
    // The sync has to notice that the first version arrived, and change it. Adding once more would
    // be refused and end up in the warnings.
    expect((await AddonModWorkshopSync.syncWorkshop(workshop.id)).warnings).toEqual([]);
    expect((await AddonModWorkshopHelper.getUserSubmission(workshop.id))?.title).toBe('Newer');
  });

  it('stores nothing that the site refuses', async () => {
    await use('aino', Workshops.CLOSED);
    // A refusal is thrown and not kept for later, in contrast to a lost connection.
    await expect(save({})).rejects.toThrow('Nobody can hand in now.');
    expect(await AddonModWorkshopOffline.hasWorkshopOfflineData(workshop.id)).toBe(false);
  });

  it('takes a corrected file of the same name for another one', () => {
    const before = [{ filename: 'essay.docx', fileurl: 'a' }];
    // The first list is a new array with the same entry and counts as unchanged. The second holds
    // a copy with equal name and address and still counts as different, so it is the identity of
    // the entries that matters.
    expect([
      hasSameFiles([...before], before),
      hasSameFiles([{ ...before[0] }], before),
      hasSameFiles([], before),
    ]).toEqual([true, false, false]);
  });
});

it('lets people go on with an assessment after a reload', async () => {
  await use('aino', Workshops.RUBRIC);
  const [{ id, submissionid }] = await AddonModWorkshop.getReviewerAssessments(workshop.id);
  const find = (assessingallowed: boolean) => findAssessmentToDo(workshop, submissionid, { assessingallowed });
  // The same assessment is found or not depending only on whether assessing is allowed.
  expect([(await find(true))?.id, await find(false)]).toEqual([id, undefined]);
});

it('who has assessed something in several languages keeps them all, and who has not needn’t wait for them', async () => {
  await use('aino', Workshops.RUBRIC);
  const [{ id: assessmentId }] = await AddonModWorkshop.getReviewerAssessments(workshop.id);
  // Builds a new component each time, as if the user opened the form again, and answers the
  // feedback that it starts with.
  const open = async (): Promise<unknown> => {
    const form = TestBed.runInInjectionContext(() => new AddonModWorkshopAssessmentStrategyComponent());
    Object.assign(form, { workshop, access: {}, assessmentId, strategy: workshop.strategy, edit: true });
    await form.ngOnInit();
    form.ngOnDestroy();
    return form.feedbackControl.value;
  };
  const countReadings = (): number =>
    demoSite.received.filter(({ name }) => name === 'mod_workshop_get_assessment').length;
  // Without feedback there is no text that a filter could have changed, so a single reading is
  // enough.
  expect([await open(), countReadings()]).toEqual(['', 1]);
  findAssessment(demoSite, assessmentId).assessment.feedbackauthor = GREETING;
  // Without this, the answer stored by the first opening could hide the changed feedback.
  await AddonModWorkshop.invalidateAssessmentData(workshop.id, assessmentId);
  // The form has to hold the text as written, not what the filter makes of it, or saving would
  // lose the other languages.
  expect(await open()).toBe(GREETING);
});

describe('a change without a connection begins with the latest version', () => {
  // Opens a page without a router. The id is given under both names, so the same helper serves
  // submissions and assessments, and the injection context is needed because the pages call inject
  // while they are constructed.
  const open = async <T extends { ngOnInit(): Promise<void> }>(Page: new () => T, id: number): Promise<T> => {
    const params = { courseId: PRACTICE, cmId: workshop.coursemodule, submissionId: id, assessmentId: id };
    const route = { snapshot: { pathFromRoot: [{ params }], queryParams: {} } };
    const providers = [{ provide: ActivatedRoute, useValue: route }];
    const injector = Injector.create({ parent: TestBed.inject(Injector), providers });
    const page = runInInjectionContext(injector, () => new Page());
    await page.ngOnInit();
    return page;
  };
  // Replaces navigation and the loading dialog, which have no screen here. Saving awaits both of
  // them.
  const ignoreScreen = (): void => {
    vi.spyOn(TestBed.inject(CoreNavigatorService), 'backFrom').mockResolvedValue();
    const modal = { dismiss: () => Promise.resolve() } as never;
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showModalLoading').mockResolvedValue(modal);
  };

  it('of what the user has handed in', async () => {
    await use('aino', Workshops.SUBMISSION);
    ignoreScreen();
    const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, 'Mine', '<p>Text</p>', 1);
    const page = await open(AddonModWorkshopEditSubmissionPage, id);
    page.editForm.patchValue({ title: 'Newer' });
    await page.save();
    // Lifts the block on syncing before the page is opened a second time.
    page.ngOnDestroy();
    await AddonModWorkshop.getSubmissions(workshop.id); // the page before reads the list
    // From here on only stored data can answer, so finding "Newer" proves that the save reached
    // what the device keeps.
    demoSite.offline = true;
    expect((await open(AddonModWorkshopEditSubmissionPage, id)).editForm.value.title).toBe('Newer');
  });

  it.each([
    ['a submission', AddonModWorkshopSubmissionPage, 'submission'],
    ['an assessment', AddonModWorkshopAssessmentPage, 'assessment'],
  ] as const)('of the grade for %s', async (_, Page, kind) => {
    await use('teacher', Workshops.EVALUATION);
    ignoreScreen();
    const [submission] = await AddonModWorkshop.getSubmissions(workshop.id);
    const [assessment] = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submission.id);
    // The kind picks the id that fits the page: that of the submission or that of its assessment.
    const openEvaluation = () =>
      open<AddonModWorkshopSubmissionPage | AddonModWorkshopAssessmentPage>(Page, { submission, assessment }[kind].id);
    const page = await openEvaluation();
    page.evaluation!.form.patchValue({ grade: 5 });
    await page.saveEvaluation();
    page.ngOnDestroy();
    // Read while there is still a connection, so that the page opened next has this data on the
    // device.
    await AddonModWorkshop.getGradesReport(workshop.id);
    demoSite.offline = true;
    expect((await openEvaluation()).evaluation?.form.value.grade).toBe(5);
  });
});

describe('what teachers say', () => {
  // Gives just the fields that a test is about. The cast hides that the others are missing.
  const submission = (more: object): AddonModWorkshopSubmissionData =>
    ({ id: 1, ...more }) as AddonModWorkshopSubmissionData;

  it('of a submission can replace its grade, also by 0', async () => {
    await use('teacher', Workshops.EVALUATION);
    const [{ id }] = await AddonModWorkshop.getSubmissions(workshop.id);
    // The site holds the text as written, while load below is handed the filtered "Hello". The
    // form has to begin with the former.
    findSubmission(demoSite, id).submission.feedbackauthor = GREETING;
    const evaluation = new SubmissionEvaluation({ ...workshop, grade: 3 }, id);
    const { form } = evaluation;
    await evaluation.load(submission({ gradeover: 0, feedbackauthor: 'Hello' }));
    // A highest grade of 3 gives the choices 3 to 0 after -1, which stands for no override. The
    // given 0 must be taken as a grade and not as a missing one.
    expect([evaluation.grades.map(({ value }) => value), form.value, evaluation.hasChanged()]).toEqual([
      [-1, 3, 2, 1, 0],
      { grade: 0, text: GREETING, published: false },
      false,
    ]);
    // Without a grade the form goes back to -1. The form was untouched, so loading again may
    // replace its values.
    await evaluation.load(submission({ published: true }));
    expect([form.value.grade, form.value.published]).toEqual([-1, true]);

    form.patchValue({ text: 'Well' });
    expect([evaluation.hasChanged(), await evaluation.send(PRACTICE)]).toEqual([true, true]);
    // The choice -1 goes to the site as an empty string, and the plain text gets its paragraph.
    expect(lastCall('mod_workshop_evaluate_submission')).toMatchObject({
      gradeover: '',
      feedbacktext: '<p>Well</p>',
      published: 'true',
    });
    playConnection('none');
    form.patchValue({ grade: 2 });
    expect(await evaluation.send(PRACTICE)).toBe(false);
    // The site's grade of 1 must not displace the 2 that was chosen without a connection.
    await evaluation.load(submission({ gradeover: 1 }));
    expect(form.value.grade).toBe(2);
  });

  it('of an assessment leaves alone what they can’t change, or have not changed', async () => {
    await use('teacher', Workshops.EVALUATION);
    const [{ id: submissionId }] = await AddonModWorkshop.getSubmissions(workshop.id);
    const [{ id }] = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submissionId);
    findAssessment(demoSite, id).assessment.feedbackreviewer = GREETING;
    // 7.5 lies between two whole grades, so the form can only hold 7 for it.
    const assessment = {
      id,
      weight: 1,
      gradinggradeover: '7.5',
      feedbackreviewer: 'Hello',
    } as AddonModWorkshopAssessment;
    // This teacher may change the weight but not the grade, which is why the list of grades stays
    // empty.
    const evaluation = new AssessmentEvaluation(workshop, { canallocate: true });
    await evaluation.load(assessment);
    evaluation.form.patchValue({ weight: 2 });
    expect([evaluation.grades, evaluation.hasChanged(), await evaluation.send(id, PRACTICE)]).toEqual([[], true, true]);
    // Only the weight was changed. The form's grade is still the 7 it began with, so the original
    // 7.5 goes back instead of a rounded one, and the feedback returns as written rather than as
    // "Hello".
    expect(lastCall('mod_workshop_evaluate_assessment')).toMatchObject({
      weight: '2',
      gradinggradeover: '7.5',
      feedbacktext: GREETING,
    });
  });
});
