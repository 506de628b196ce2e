/*
 * Tests of the workshop services against a demo site, with the device's storage and connection
 * under control. The first group goes through AddonModWorkshop, from form names to reading and
 * handing in, and checks what ends up on the device when the site refuses or can't be reached. The
 * second works on the offline store directly and on how waiting actions are laid over a
 * submission. The last checks pure rules of the helper with tables of cases, without a site.
 */
import { describe, expect, it, vi } from 'vitest';
import { CoreUtils } from '@/core/services/utils';
import { playConnection } from '@/testing/demo-site';
import { changeWorkshop } from '../../../../../demo-site/workshops/workshops';
import { AddonModWorkshopAction as Action, AddonModWorkshopPhase as Phase } from '../constants';
import { PRACTICE, useWorkshops, Workshops } from '../testing';
import type { AddonModWorkshopAccess, AddonModWorkshopSubmissionData, AddonModWorkshopWorkshop } from '../types';
import { AddonModWorkshop } from './workshop';
import { AddonModWorkshopHelper as Helper } from './workshop-helper';
import { AddonModWorkshopOffline as Offline } from './workshop-offline';
import { parseFields } from './workshop/form-fields';

/**
 * Turns a rejection into a value, so that a test can look at the error and then go on to check
 * what was stored. A promise that resolves gives undefined, which then fails the checks for an
 * error.
 */
const fail = (promise: Promise<unknown>): Promise<unknown> =>
  promise.then(
    () => undefined,
    (error: unknown) => error,
  );

describe('workshops', () => {
  // Splitting "levelid__idx_2__idy_3" at each underscore puts the property at place 0, the
  // criterion at 3 and the level at 6. Numbers in the result count from 1, so index 2 becomes
  // number 3 and level 3 becomes number 4.
  it('sort the fields of a form by the criteria that they belong to', () => {
    const fields = Object.entries({
      gradeid__idx_0: '5',
      peercomment__idx_0: 'ok',
      nodims: '3',
      levelid__idx_2__idy_3: '41',
    });
    // No field names index 1, so the list has a hole there, and "nodims" has no index at all and
    // is dropped.
    const [first, missing, third, ...others] = parseFields(fields.map(([name, value]) => ({ name, value })));
    expect([first, missing, third.number, third.fields?.[3], others]).toEqual([
      { number: 1, gradeid: '5', peercomment: 'ok' },
      undefined,
      3,
      { number: 4, levelid: '41' },
      [],
    ]);
  });

  // The columns are the number of files, then the expected types for text and file: no files gives
  // 2 and 0, three files give 1 and 1.
  it.each([
    [0, 2, 0],
    [3, 1, 1],
  ])(
    'are found in their course, also on sites that only tell for how many files there is room: %i',
    async (nattachments, text, file) => {
      const { demoSite } = await useWorkshops();
      // The types have to be missing from the answer, because getWorkshop returns a record that
      // has submissiontypetext as it is.
      changeWorkshop(demoSite, Workshops.SUBMISSION, {
        nattachments,
        submissiontypetext: undefined,
        submissiontypefile: undefined,
      });
      expect(await AddonModWorkshop.getWorkshop(PRACTICE, Workshops.SUBMISSION)).toMatchObject({
        submissiontypetext: text,
        submissiontypefile: file,
      });
      await expect(AddonModWorkshop.getWorkshop(PRACTICE, 9000)).rejects.toThrow('not found');
    },
  );

  it('tell teachers page by page what everybody has done', async () => {
    const { demoSite } = await useWorkshops('teacher');
    const { id } = await AddonModWorkshop.getWorkshop(PRACTICE, Workshops.EVALUATION);
    // With 30 rows and 12 on a page, the requests start at rows 0, 12 and 24. A fourth would start
    // at 36, past the total, so it must not be sent.
    const rows = await AddonModWorkshop.fetchAllGradeReports(id, { perPage: 12 });
    const pages = demoSite.received
      .filter(({ name }) => name === 'mod_workshop_get_grades_report')
      .map(({ params }) => params['page']);
    expect([rows.length, pages]).toEqual([30, ['0', '1', '2']]);
  });

  it('keep refused work off the device, and what never arrived on it', async () => {
    const { demoSite } = await useWorkshops();
    const { id } = await AddonModWorkshop.getWorkshop(PRACTICE, Workshops.SUBMISSION);
    // Work that already waits shows whether a later attempt leaves the store alone, replaces its
    // content or empties it.
    await Offline.saveSubmission(id, PRACTICE, 'Earlier', '<p>One</p>', undefined, 0, Action.ADD);
    const add = (title: string, allowOffline = true): Promise<number | false> =>
      AddonModWorkshop.addSubmission(id, PRACTICE, title, '<p>Two</p>', 1, undefined, allowOffline);
    const titles = async (): Promise<string[]> => (await Offline.getSubmissions(id)).map(({ title }) => title);

    // A blank title is refused by the site itself. Sending it again later would not help, so the
    // earlier work must stay as it was.
    const refusal = await fail(add(' '));
    expect([CoreUtils.isWebServiceError(refusal), await titles()]).toEqual([true, ['Earlier']]);
    // Replaces just the next answer: the call succeeds, but its status is false. That has to count
    // as a refusal too, not as a lost connection.
    vi.spyOn(demoSite, 'run').mockReturnValueOnce({ status: false, warnings: [] });
    const denial = await fail(add('Denied'));
    expect([CoreUtils.isWebServiceError(denial), (denial as Error).message, await titles()]).toEqual([
      true,
      'Add submission failed',
      ['Earlier'],
    ]);

    playConnection('none');
    // The items are awaited from left to right, so the titles are read after both attempts.
    // Without leave to store, the first one fails; the second answers false and takes the place of
    // "Earlier".
    expect([(await fail(add('Lost', false))) instanceof Error, await add('Later'), await titles()]).toEqual([
      true,
      false,
      ['Later'],
    ]);
    playConnection('wifi');
    // Once the site has accepted the work and given a number, nothing may be left waiting, or it
    // would be sent twice.
    expect([await add('Now'), await titles()]).toEqual([expect.any(Number), []]);
  });
});

describe('what waits on the device', () => {
  it('is kept for each submission, and read back as it was', async () => {
    await useWorkshops('teacher');
    // The time is 600 milliseconds past a full second, which shows below that the stored seconds
    // are rounded to 1,700,000,001 and not cut off.
    vi.spyOn(Date, 'now').mockReturnValue(1_700_000_000_600);
    const remove = (submissionId: number): Promise<void> =>
      Offline.saveSubmission(5, PRACTICE, '', '', undefined, submissionId, Action.DELETE);
    // All four are saved at the same time, so none of them may overwrite another, not even the two
    // deletions in the same workshop.
    await Promise.all([
      remove(1),
      remove(2),
      Offline.saveAssessment(12, 8, PRACTICE, { nodims: 3 }),
      Offline.saveEvaluateSubmission(5, 1, PRACTICE, 'Text', true, '7'),
    ]);
    // Workshop 5 has three entries and is still listed once, next to 12, which only has an
    // assessment.
    expect([
      (await Offline.getSubmissions(5)).map(({ submissionid }) => submissionid),
      await Offline.getAllWorkshops(),
    ]).toEqual([
      [1, 2],
      [5, 12],
    ]);
    expect(await Offline.getEvaluateSubmission(5, 1)).toMatchObject({
      published: true,
      gradeover: '7',
      timemodified: 1_700_000_001,
    });
    // Saving again replaces the entry. An empty grade must come back as an empty string, neither
    // dropped nor left at the earlier '7'.
    await Offline.saveEvaluateSubmission(5, 1, PRACTICE, 'Text', true, '');
    expect((await Offline.getEvaluateSubmission(5, 1)).gradeover).toBe('');
    // Takes away the deletion of submission 2 alone, so that of submission 1 is the one that
    // remains.
    await Offline.deleteSubmissionAction(5, Action.DELETE, undefined, 2);
    expect([
      (await Offline.getSubmissions(5)).length,
      (await Offline.getAssessmentFolder(3, 8)).endsWith('/offlineworkshop/3/assessment/8'),
    ]).toEqual([1, true]);
  });

  it('covers the submission that it is about', async () => {
    await useWorkshops();
    await Offline.saveSubmission(5, PRACTICE, 'New', '<img src="@@AREAFILES@@/a.png">', undefined, 0, Action.ADD);
    await Offline.saveSubmission(5, PRACTICE, '', '', undefined, 9, Action.DELETE);
    const actions = await Offline.getSubmissions(5);
    const peer = { id: 7, title: 'Theirs' } as AddonModWorkshopSubmissionData;
    // Neither the new work, stored under 0, nor the deletion of 9 is about submission 7, so it
    // comes back unchanged.
    expect(await Helper.applyOfflineData(peer, Helper.getActionsOn(7, actions))).toEqual({ id: 7, title: 'Theirs' });
    expect(await Helper.applyOfflineData({ ...peer, id: 9 }, Helper.getActionsOn(9, actions))).toMatchObject({
      title: 'Theirs',
      deleted: true,
    });
    // There is no submission on the site yet, so the new work makes one up, with id 0 and marked
    // as offline.
    expect(await Helper.applyOfflineData(undefined, Helper.getActionsOn(0, actions, true))).toMatchObject({
      id: 0,
      title: 'New',
      offline: true,
      attachmentfiles: [],
    });
    const own = {
      ...peer,
      contentfiles: [{ fileurl: 'https://demo.example/pluginfile.php/1/a.png', filename: 'a.png' }],
    };
    // With true as the third argument, the new work under 0 also covers submission 7. Its
    // placeholder for the file folder becomes the address taken from the content files.
    expect((await Helper.applyOfflineData(own, Helper.getActionsOn(7, actions, true))).content).toBe(
      '<img src="https://demo.example/pluginfile.php/1/a.png">',
    );
  });
});

describe('rules of workshops', () => {
  // In the fifth column, undefined means that the plan has no task for examples, which doesn't
  // hold anybody back, while null is a task that is not done yet, which does.
  it.each<[string, Partial<AddonModWorkshopWorkshop>, AddonModWorkshopAccess, string | null | undefined, boolean]>([
    ['before the first phase', { phase: Phase.PHASE_SETUP }, { cansubmit: true }, undefined, false],
    ['without the right', {}, {}, undefined, false],
    ['with examples to do', { useexamples: true, examplesmode: 1 }, { cansubmit: true }, null, false],
    ['with examples done', { useexamples: true, examplesmode: 1 }, { cansubmit: true }, '1', true],
    [
      'for those who make the examples',
      { useexamples: true, examplesmode: 1 },
      { cansubmit: true, canmanageexamples: true },
      null,
      true,
    ],
    ['without such a task', { useexamples: true, examplesmode: 1 }, { cansubmit: true }, undefined, true],
  ])('allow to hand in: %s', (_, rules, access, completed, expected) => {
    const tasks = completed === undefined ? [] : [{ code: 'examples', title: '', completed }];
    expect(
      Helper.canSubmit({ phase: Phase.PHASE_SUBMISSION, ...rules } as AddonModWorkshopWorkshop, access, tasks),
    ).toBe(expected);
  });

  // A number is a per cent: 75 of 80 points gives '60', and 33.333 of 10 gives '3.33' with two
  // decimals. A string counts as converted already and is passed on, so a second call does no
  // harm.
  it('make points of per cents, once', () => {
    expect(
      [[75, 80, 0], [33.333, 10, 2], [50, 0], ['60', 80], [null]].map((params) =>
        Helper.realGradeValueHelper(...(params as [number])),
      ),
    ).toEqual(['60', '3.33', '0', '60', undefined]);
  });
});
