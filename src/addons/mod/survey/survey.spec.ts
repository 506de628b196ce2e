/*
 * Checks how answers travel from the device to the site: kept while there is no connection, sent
 * by a sync, and then dropped, reported or kept, depending on what the site lets the app know.
 * These tests log in through `useSite`, change the connection, submit and sync, and then look at
 * the offline store, the refused work or the requests received. The last tests need no site and
 * check how raw questions become numbered fields of the form.
 */
import { expect, test, vi } from 'vitest';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_SURVEY_AUTO_SYNCED } from './constants';
import { ADDON_MOD_SURVEY_SCHEMA } from './services/database';
import { AddonModSurvey } from './services/survey';
import { AddonModSurveyHelper } from './services/survey-helper';
import { AddonModSurveyOffline } from './services/survey-offline';
import { AddonModSurveySync } from './services/survey-sync';
import type { AddonModSurveyQuestion } from './types';

const COURSE = 90;
/**
 * The survey goes by two ids: this one finds it in the course, while `SURVEY` is the one under
 * which answers are sent and stored.
 */
const CM = 9250;
const SURVEY = 10250;
const NAME = 'How this course is going';

const useSite = () => useLoggedInSite('aino', { schemas: [ADDON_MOD_SURVEY_SCHEMA] });
/**
 * Resolves to false when the device keeps the answers for later, which can also happen when the
 * site has them but its reply was lost.
 */
const submit = (value: string) => AddonModSurvey.submitAnswers(SURVEY, NAME, COURSE, [{ key: 'q11', value }]);
const isDone = async () => (await AddonModSurvey.getSurvey(COURSE, CM)).surveydone;

test('answers given offline arrive once, and the survey is done', async () => {
  const { demoSite, site } = await useSite();
  const events: unknown[] = [];
  CoreEvents.on(ADDON_MOD_SURVEY_AUTO_SYNCED, (data) => events.push(data), site.getId());
  expect(await isDone()).toBe(false);
  playConnection('none');
  // The second submission replaces the first in the store, so only the value '4' is sent below.
  expect([await submit('1'), await submit('4')]).toEqual([false, false]);

  playConnection('wifi');
  await AddonModSurveySync.syncAllSurveys();
  // Nothing is left for a second run, so there is still one event and one request.
  await AddonModSurveySync.syncAllSurveys(undefined, true);
  expect([await isDone(), await AddonModSurveyOffline.hasAnswers(SURVEY), events.length]).toEqual([true, false, 1]);
  const sent = demoSite.received.filter(({ name }) => name === 'mod_survey_submit_answers');
  expect(sent.map(({ params }) => params['answers'])).toEqual([[{ key: 'q11', value: '4' }]]);
});

test('a refusal is the end of it, with or without a reason', async () => {
  await useSite();
  // A refusal by the site must reject and leave nothing in the store, or a later sync would send
  // the same answers again.
  await expect(AddonModSurvey.submitAnswers(SURVEY, NAME, COURSE, [])).rejects.toThrow('Error submitting answers.');
  expect(await AddonModSurveyOffline.getAllData()).toEqual([]);

  playConnection('none');
  await submit('1');
  playConnection('wifi');
  // This goes past the store straight to the site, so the stored '1' meets a survey that is
  // already answered with '2'.
  await AddonModSurvey.submitAnswersOnline(SURVEY, [{ key: 'q11', value: '2' }]);
  expect(await AddonModSurveySync.syncSurvey(SURVEY)).toEqual({
    updated: true,
    warnings: [expect.stringMatching(/How this course.*already submitted/)],
  });
  // Refused work is kept as text that people can read: the question, and the label of the option
  // instead of the value '1'.
  expect((await CoreRefusedWork.getAll())[0].text).toBe('my learning focuses on issues that interest me: Almost never');
  expect(await AddonModSurveyOffline.getAllData()).toEqual([]);
});

test('answers of which only the site knows that they have arrived are no refused ones', async () => {
  const { demoSite } = await useSite();
  // The site takes in the answers, but the line breaks before its reply, so the device still holds
  // them as unsent.
  demoSite.breaksAfter = 'mod_survey_submit_answers';
  expect(await submit('1')).toBe(false);
  demoSite.offline = false;
  // The site already has these very answers, so the sync counts them as delivered and warns of
  // nothing.
  expect(await AddonModSurveySync.syncSurvey(SURVEY)).toEqual({ updated: true, warnings: [] });
});

test('answers that had arrived wait on when the line breaks before the site can say so', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = 'mod_survey_submit_answers';
  await submit('1');
  demoSite.offline = false;
  // The break has to be set again for the second sending. This time the app cannot learn whose
  // answers the site has, so it may neither drop them nor call them refused.
  demoSite.breaksAfter = 'mod_survey_submit_answers';
  await expect(AddonModSurveySync.syncSurvey(SURVEY)).rejects.toThrow();
  expect([await CoreRefusedWork.getAll(), await AddonModSurveyOffline.hasAnswers(SURVEY)]).toEqual([[], true]);
});

test('the device knows what is being sent, in case the app is closed before the site has replied', async () => {
  const { site } = await useSite();
  playConnection('none');
  await submit('1');
  playConnection('wifi');
  // Bound before the spy takes the place of `write`, so the mock can pass the call on without
  // calling itself.
  const send = site.write.bind(site);
  let rows: unknown;
  vi.spyOn(site, 'write').mockImplementationOnce(async (...call) => {
    // The store is read just before the request leaves, since the rows may be gone once the sync
    // has ended.
    rows = await AddonModSurveyOffline.getAllData();
    return send(...call);
  });
  await AddonModSurveySync.syncSurvey(SURVEY);
  expect(rows).toEqual([expect.objectContaining({ sentat: expect.any(Number) as number })]);
});

// Each case lists name and number of every formatted entry, the heading first with neither. Type 3
// asks each question twice, so question 11 becomes qP11 with number 1 and q11 with number 2, and
// question 13, which has no heading, comes out as number 5.
test.each([
  [
    1,
    [
      [undefined, undefined],
      ['q11', 1],
      ['q12', 2],
      ['q13', 3],
    ],
  ],
  [
    2,
    [
      [undefined, undefined],
      ['qP11', 1],
      ['qP12', 2],
      ['q13', 3],
    ],
  ],
  [
    3,
    [
      [undefined, undefined],
      ['qP11', 1],
      ['q11', 2],
      ['qP12', 3],
      ['q12', 4],
      ['q13', 5],
    ],
  ],
])('a heading of type %i asks its questions', (type, expected) => {
  const question = (id: number, more: Partial<AddonModSurveyQuestion> = {}) => ({
    id,
    text: 'T',
    intro: '',
    type: 1,
    options: 'a, b',
    multi: '',
    parent: 10,
    ...more,
  });
  const formatted = AddonModSurveyHelper.formatQuestions([
    question(10, { type, multi: '11,12', parent: 0 }),
    question(11),
    question(12),
    question(13, { parent: 0 }),
  ]);
  expect(formatted.map(({ name, num }) => [name, num])).toEqual(expected);
  // Only the question below a heading is marked as required here. Options are split at the comma
  // and not trimmed, so 'a, b' gives ' b' with its space.
  expect([formatted[1].required, formatted.at(-1)!.required, formatted[1].optionsArray]).toEqual([
    true,
    undefined,
    ['a', ' b'],
  ]);
});

test('a question needs no lists', () => {
  // `multi` and `options` are left out on purpose of the type: both must come out as empty arrays.
  const question = { id: 11, text: 'T', intro: '', type: 0, parent: 0 } as AddonModSurveyQuestion;
  expect(AddonModSurveyHelper.formatQuestions([question])).toMatchObject([
    { name: 'q11', num: 1, multiArray: [], optionsArray: [] },
  ]);
});
