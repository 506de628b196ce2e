import { beforeEach, describe, expect, it } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import type { DemoSite } from '../../../../../demo-site/site';
import {
  ADDON_MOD_LESSON_OTHER_ANSWERS,
  AddonModLessonJumps as Jumps,
  AddonModLessonPageSubtypes as Subtypes,
} from '../constants';
import { Lessons, lessonOnSite, PRACTICE, useLessons } from '../testing';
import type {
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonGetPageDataWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonPageWSData,
} from '../types';
import { ADDON_MOD_LESSON_PASSWORD_TABLE } from './database';
import { AddonModLesson } from './lesson';
import { AddonModLessonOffline } from './lesson-offline';
import { createPagesIndex } from './lesson/jumps';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLessons());
});

/** Pages with the ids 1 to 8; the cluster from 4 to 7 holds two questions. */
const pages = createPagesIndex(
  [20, 3, 3, Subtypes.CLUSTER, 3, 3, Subtypes.END_OF_CLUSTER, 8].map((qtype, index, all) => ({
    page: {
      id: index + 1,
      nextpageid: index + 2 > all.length ? 0 : index + 2,
      qtype,
      qoption: false,
      type: Number(qtype >= 20),
      title: '',
      contents: 'Why?',
    },
    jumps: [],
    filessizetotal: 0,
  })),
);
const lesson = {
  id: Lessons.POINTS + 1000,
  coursemodule: Lessons.POINTS,
  name: 'L',
  feedback: true,
  retake: true,
} as AddonModLessonLessonWSData;

it.each([
  [['other', 'passwordprotectedlesson'], false, false, 'passwordprotectedlesson'],
  [['other', 'passwordprotectedlesson'], true, false, 'other'],
  [['passwordprotectedlesson', 'lessonclosed'], true, false, 'lessonclosed'],
  [['noretake'], false, false, 'noretake'],
  [['noretake'], false, true, undefined],
])('of the reasons %s the user is told one', (reasons, isPasswordGiven, isReview, told) => {
  const info = {
    preventaccessreasons: reasons.map((reason) => ({ reason, message: '' })),
  } as AddonModLessonGetAccessInformationWSResponse;
  expect(AddonModLesson.getPreventAccessReason(info, isPasswordGiven, isReview)?.reason).toBe(told);
});

it('a password is stored encrypted, until the site refuses it', async () => {
  const { id } = await AddonModLesson.getLesson(PRACTICE, Lessons.PASSWORD);
  await AddonModLesson.storePassword(id, 'keystone');
  expect(JSON.stringify(await site.getDb().getAllRecords(ADDON_MOD_LESSON_PASSWORD_TABLE))).not.toContain('keystone');
  expect(
    await AddonModLesson.getLessonWithPassword(id, { password: await AddonModLesson.getStoredPassword(id) }),
  ).toMatchObject({ ongoing: false });

  lessonOnSite(demoSite, Lessons.PASSWORD).password = 'changed';
  await expect(AddonModLesson.getLessonWithPassword(id, { password: 'keystone', readingStrategy: 2 })).rejects.toThrow(
    'This password is not right',
  );
  await expect(AddonModLesson.getStoredPassword(id)).rejects.toThrow();
});

describe('jumps', () => {
  it.each([
    [0, false],
    [2, false],
    [1, false],
    [3, true],
    [Jumps.NEXT_PAGE, true],
    [Jumps.END_OF_LESSON, true],
    [Jumps.RANDOM_BRANCH, false],
  ])('to %i from page 2 follow a correct answer: %s', (jump, isCorrect) => {
    expect(AddonModLesson.jumptoIsCorrect(2, jump, pages)).toBe(isCorrect);
  });

  it('count a cluster once, in place of the pages in it', () => {
    const viewed = [5, 6, 9];
    const valid = {};
    expect(AddonModLesson.validPageAndView(pages, pages[4], valid, viewed)).toBe(5);
    expect([viewed, valid]).toEqual([[0, 0, 9, 4], { 4: 1 }]);
  });
});

describe('answers that are judged on the device', () => {
  const answers = [
    { id: 1, answer: 'Mt. Blanc', jumpto: -1 },
    { id: 2, answer: '3.5', jumpto: -1, response: 'So it is' },
    { id: 3, answer: ADDON_MOD_LESSON_OTHER_ANSWERS, jumpto: 0 },
  ];
  const record = (page: Partial<AddonModLessonPageWSData>, data: object, access: object = {}, rules: object = {}) =>
    AddonModLesson.recordAttempt(
      { ...lesson, ...rules },
      PRACTICE,
      { page: { ...pages[8], ...page }, answers } as AddonModLessonGetPageDataWSResponse,
      data as Record<string, unknown>,
      false,
      { attemptscount: 0, canmanage: false, ...access } as AddonModLessonGetAccessInformationWSResponse,
      {},
      pages,
    );
  const stored = () => AddonModLessonOffline.getLessonAttempts(lesson.id);

  it.each([
    [Subtypes.SHORT_ANSWER, ' mt. blanc', true, 'mt. blanc'],
    [Subtypes.NUMERICAL, '3.50', true, '3.5'],
    [Subtypes.NUMERICAL, 'many', false, 'many'],
    [Subtypes.SHORT_ANSWER, 'a<b onclick="x">', false, 'a&lt;b onclick=&quot;x&quot;&gt;'],
  ])('are shown as they were typed (type %i: %s)', async (qtype, answer, correctanswer, shown) => {
    const result = await record({ qtype }, { answer });
    expect(result).toMatchObject({ correctanswer, maxattemptsreached: false });
    expect(result.feedback).toContain(`<td class="cell">${shown}</td>`);
  });

  it.each([
    ['a wrong answer', {}, {}, { newpageid: 0, attemptsremaining: 0 }, 1],
    ['a wrong answer with one more try', { maxattempts: 2 }, {}, { attemptsremaining: 1 }, 1],
    ['the only try', { maxattempts: 1 }, {}, { newpageid: -1, maxattemptsreached: false }, 1],
    ["a teacher's answer", {}, { canmanage: true }, {}, 0],
    ['a second retake of a lesson that has one', { retake: false }, { attemptscount: 1 }, {}, 0],
  ])('%s', async (_name, rules, access, result, count) => {
    expect(await record({ qtype: Subtypes.SHORT_ANSWER }, { answer: 'x' }, access, rules)).toMatchObject(result);
    expect(await stored()).toHaveLength(count);
  });

  it('no answer, and one too many, are not stored', async () => {
    expect(await record({ qtype: Subtypes.SHORT_ANSWER }, { answer: ' ' })).toMatchObject({
      noanswer: true,
      newpageid: 8,
    });
    await record({ qtype: Subtypes.SHORT_ANSWER }, { answer: 'x' }, {}, { maxattempts: 1 });
    expect(await record({ qtype: Subtypes.SHORT_ANSWER }, { answer: 'x' }, {}, { maxattempts: 1 })).toMatchObject({
      maxattemptsreached: true,
    });
    expect(await stored()).toHaveLength(1);
  });

  it('several answers have their responses beside them, and a second try can be offered', async () => {
    const result = await AddonModLesson.recordAttempt(
      { ...lesson, review: true, feedback: false },
      PRACTICE,
      {
        page: { ...pages[2], qoption: true },
        answers: [
          { id: 1, answer: 'A', jumpto: -1, response: 'one' },
          { id: 2, answer: 'B', jumpto: 0, response: 'two' },
        ],
      } as AddonModLessonGetPageDataWSResponse,
      { 'answer[1]': true, 'answer[2]': true },
      false,
      { attemptscount: 0 } as AddonModLessonGetAccessInformationWSResponse,
      {},
      pages,
    );
    expect(result.feedback).toBe(
      '<div class="box feedback">That’s not quite right. Would you like to try again? If not, your answer counts as wrong.</div>' +
        '<div class="box generalbox boxaligncenter p-y-1">Why?</div><div class="correctanswer generalbox"><em>Your answer</em> : ' +
        '<div class="studentanswer m-t-2 m-b-2"><table class="generaltable"><tbody>' +
        '<tr><td class="cell">A</td></tr><tr><td class="cell"><div class="response incorrect">one</div></td></tr>' +
        '<tr><td class="cell">B</td></tr><tr><td class="cell"><div class="response incorrect">two</div></td></tr></tbody></table></div></div>',
    );
  });

  it('lead on to a page, also when the site has not said where', async () => {
    await record({ ...pages[1] }, { jumpto: '-1' });
    expect(await stored()).toMatchObject([{ pageid: 1, newpageid: 2, type: 1 }]);
    expect(await AddonModLessonOffline.getLastQuestionPageAttempt(lesson.id, 0)).toBeUndefined();
  });
});

it('a retake goes on where something was done last, here or on the site', async () => {
  const {
    id,
    pages: [first, question],
  } = lessonOnSite(demoSite, Lessons.EVERY_TYPE);
  const seen = Math.floor(Date.now() / 1000);
  await AddonModLesson.launchRetake(id);
  const lastPage = (): Promise<number | undefined> => AddonModLesson.getLastPageSeen(id, 0, { readingStrategy: 2 });
  await AddonModLesson.processPageOnline(id, first.id, { jumpto: '-1' });
  expect(await lastPage()).toBe(first.id);

  // the device learns the site's time from the next answer
  demoSite.clockAhead = 60_000;
  await AddonModLesson.getAccessInformation(id, { readingStrategy: 2 });
  await AddonModLessonOffline.processPage(id, PRACTICE, 0, { ...pages[2], id: question.id }, {}, 30);
  const [{ timemodified }] = await AddonModLessonOffline.getLessonAttempts(id);
  expect([timemodified >= seen, await lastPage()]).toEqual([true, 30]);
});

describe('the end of a lesson on the device', () => {
  const end = async (info: object, rules: object = {}, grade?: object, outOfTime = false): Promise<string[]> => {
    const [{ id, coursemodule }, accessInfo] = await Promise.all([
      AddonModLesson.getLesson(PRACTICE, Lessons.POINTS),
      AddonModLesson.getAccessInformation(lessonOnSite(demoSite, Lessons.POINTS).id),
    ]);
    const { data, messages } = await AddonModLesson.processEolPage(
      { ...lesson, grade: 100, ...rules, id, coursemodule },
      PRACTICE,
      { accessInfo: { ...accessInfo, ...info }, outOfTime },
      grade as never,
    );
    return [...Object.keys(data), ...messages.map(({ message }) => message)];
  };

  it.each([
    [
      'a teacher',
      { canmanage: true },
      { modattempts: true },
      { attempts: 0 },
      false,
      ['displayofgrade', 'modattemptsnoteacher', 'gradelesson'],
    ],
    [
      'who has answered too little',
      {},
      { custom: true, minquestions: 4 },
      { nquestions: 2, attempts: 2 },
      false,
      ['Questions answered: 2 (you should answer at least 4)'],
    ],
    ['who has only read', {}, {}, undefined, false, ['progresscompleted', 'welldone', 'gradelesson']],
    ['who had time left', {}, { timelimit: 9 }, undefined, false, ['progresscompleted', 'gradelesson']],
    [
      'who was too slow',
      {},
      { timelimit: 9 },
      undefined,
      true,
      ['progresscompleted', 'eolstudentoutoftimenoanswers', 'gradelesson'],
    ],
  ])('tells %s', async (_who, info, rules, grade, outOfTime, told) => {
    expect(await end(info, rules, grade, outOfTime)).toEqual(['offline', 'gradeinfo', ...told]);
  });
});
