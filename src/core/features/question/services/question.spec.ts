/*
 * Checks how answers, states and file folders of questions are kept on the device, against the
 * database of a logged-in test site. Answers are saved in several rounds, then read, compared and
 * removed through the service. The other tests run the schema's migration on a hand-made old
 * table, and build folder paths from awkward question numbers.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFile } from '@/core/services/file';
import { useLoggedInSite } from '@/testing/demo-site';
import type { CoreQuestionRecord } from '../types';
import { QUESTION_SCHEMA, QUESTION_TABLE } from './database';
import { CoreQuestion } from './question';

const COMPONENT = 'qzaModQuiz';
const QUIZ = 5;
const ATTEMPT = 9;
const USER = 3;

let site: CoreSite;
// Runs before each test, as the tests use the site's database or its id.
beforeEach(async () => {
  ({ site } = await useLoggedInSite('student', { schemas: [QUESTION_SCHEMA] }));
});

describe('answers on the device', () => {
  it('are found by their attempt, question and name, the last one of each', async () => {
    await CoreQuestion.saveAnswers(
      COMPONENT,
      QUIZ,
      ATTEMPT,
      USER,
      { 'q25:3_answer': 'old', 'q25:3_-certainty': '2' },
      100,
    );
    // Replaces only the row with the same name, so the certainty from the first round stays. The
    // name without prefix gets slot -1, and `true` is stored as text.
    await CoreQuestion.saveAnswers(
      COMPONENT,
      QUIZ,
      ATTEMPT,
      USER,
      { 'q25:3_answer': 'new', 'q25:4_choice0': true, answer: 'of none' },
      200,
    );
    // Has the same slot 3 in attempt 10, and so must not turn up in what is read for attempt 9.
    await CoreQuestion.saveAnswers(COMPONENT, QUIZ, 10, USER, { 'q26:3_answer': 'another attempt' });

    const ofQuestion = async (slot: number, basicOnly = false): Promise<object> =>
      CoreQuestion.convertAnswersArrayToObject(
        await CoreQuestion.getQuestionAnswers(COMPONENT, ATTEMPT, slot, basicOnly),
        true,
      );
    // In order: all fields of slot 3, the same without the certainty, slot 4, and the answers that
    // belong to no question.
    expect([await ofQuestion(3), await ofQuestion(3, true), await ofQuestion(4), await ofQuestion(-1)]).toEqual([
      { answer: 'new', '-certainty': '2' },
      { answer: 'new' },
      { choice0: 'true' },
      { answer: 'of none' },
    ]);
    expect(await CoreQuestion.getAnswer(COMPONENT, ATTEMPT, 'q25:3_answer')).toMatchObject({
      componentid: QUIZ,
      userid: USER,
      timemodified: 200,
    });

    await CoreQuestion.removeQuestionAnswers(COMPONENT, ATTEMPT, 3);
    // The certainty of slot 3 has gone with its answer. What remains is the choice of slot 4 and
    // the answer without a question.
    expect(await CoreQuestion.getAttemptAnswers(COMPONENT, ATTEMPT)).toHaveLength(2);
    await expect(CoreQuestion.getAnswer(COMPONENT, ATTEMPT, 'q25:3_answer')).rejects.toThrow('No records found');
  });

  it('count as the same when a missing one is empty, whatever goes with them', () => {
    const compare = (previous: Record<string, string>, current: Record<string, string>): boolean =>
      CoreQuestion.compareAllAnswers(previous, current);
    // Only `answer` counts here, empty on one side and missing on the other. Names that begin with
    // "-" or ":" are passed over, although the sequence checks differ.
    expect(compare({ answer: '', ':sequencecheck': '1' }, { '-certainty': '2', ':sequencecheck': '3' })).toBe(true);
    expect(compare({ sub0: '1' }, { sub0: '1', sub1: '2' })).toBe(false);
  });
});

it('states of questions move to their new table, once', async () => {
  const db = site.getDb();
  const row = { component: COMPONENT, componentid: QUIZ, attemptid: ATTEMPT, slot: 3, state: 'complete' };
  await db.execute(
    'CREATE TABLE questions (component TEXT, componentid INTEGER, attemptid INTEGER, slot INTEGER, state TEXT, userid INTEGER, number INTEGER)',
  );
  await db.insertRecord('questions', { ...row, userid: USER, number: 3 });
  // The second round finds the old table gone, and must neither fail nor add rows.
  for (let time = 0; time < 2; time++) await QUESTION_SCHEMA.migrate?.(db, 1, site.getId());

  // The user and the number are dropped on the way, as the new row holds only the five fields of
  // `row`.
  expect(await db.getAllRecords(QUESTION_TABLE)).toEqual([row]);
  await expect(db.tableExists('questions')).rejects.toThrow();
});

it('files of an answer stay in the folder of their question, whatever the site calls it', () => {
  const folder = (questionnumber: string): string => {
    const id = CoreQuestion.getQuestionComponentId(
      { slot: 1, type: 'essay', html: '', questionnumber } satisfies CoreQuestionRecord,
      12,
    );
    return CoreQuestion.getQuestionFolder('essay', COMPONENT, id).replace(CoreFile.getSiteFolder(site.getId()), '');
  };
  // Slashes of both kinds become underscores, so "/../../.." stays a single folder name,
  // `12__.._.._.._1`, and cannot climb out. The path is cut at "offline" to leave out the
  // separator after the site's folder.
  expect(['3', '/../../..', '1\\2'].map(folder).map((path) => path.slice(path.indexOf('offline')))).toEqual(
    ['3', '_.._.._..', '1_2'].map((number) => `offlinequestion/essay/${COMPONENT}/12_${number}_1`),
  );
});
