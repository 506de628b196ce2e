/*
 * Tests the sync of workshops against a demo site that answers requests in memory. A test logs in
 * with `use`, stores work through `AddonModWorkshopOffline`, runs `sync` and then compares what
 * the site has with what still waits on the device. Lost connections, refusals and wrong answers
 * are played by changing the demo site, and older or newer work by mocking `Date.now`. The helpers
 * share `demoSite` and `workshop`, so `use` has to come first in each test. Many checks await
 * several calls within one array: these run from left to right, so a check after `sync()` sees its
 * result.
 */
import { describe, expect, it, vi } from 'vitest';
import { CoreSyncBlockedError } from '@/core/classes/errors/sync-blocked-error';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFile } from '@/core/services/file';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, playConnection } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { findAssessment, findSubmission } from '../../../../../demo-site/workshops/work';
import { changeWorkshop } from '../../../../../demo-site/workshops/workshops';
import {
  ADDON_MOD_WORKSHOP_AUTO_SYNCED,
  ADDON_MOD_WORKSHOP_COMPONENT,
  AddonModWorkshopAction as Action,
} from '../constants';
import { PRACTICE, useWorkshops, Workshops } from '../testing';
import type { AddonModWorkshopSubmission, AddonModWorkshopWorkshop } from '../types';
import { AddonModWorkshop } from './workshop';
import { AddonModWorkshopHelper } from './workshop-helper';
import { AddonModWorkshopOffline } from './workshop-offline';
import { AddonModWorkshopSync } from './workshop-sync';

const FRESH = { readingStrategy: 2 };
let demoSite: DemoSite, workshop: AddonModWorkshopWorkshop;

/**
 * Sets both shared variables; the helpers below read them only when called, so they work with the
 * site and workshop of the running test.
 */
const use = async (username: string, cmId: number): Promise<void> => {
  ({ demoSite } = await useWorkshops(username));
  workshop = await AddonModWorkshop.getWorkshop(PRACTICE, cmId);
};
const sync = () => AddonModWorkshopSync.syncWorkshop(workshop.id);
/**
 * By default this is a new submission, with the id 0. Every call has the same content and no
 * files, so tests tell versions apart by title.
 */
const store = (title: string, submissionId = 0, action = Action.ADD): Promise<void> =>
  AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, title, '<p>Text</p>', undefined, submissionId, action);
const isStored = (): Promise<boolean> => AddonModWorkshopOffline.hasWorkshopOfflineData(workshop.id);
const getOwn = (): Promise<AddonModWorkshopSubmission | undefined> =>
  AddonModWorkshopHelper.getUserSubmission(workshop.id, FRESH);
const callsOf = (name: string): unknown[] => demoSite.received.filter((call) => call.name === name);

it('sends what was handed in, with its files', async () => {
  await use('aino', Workshops.SUBMISSION);
  const files = await AddonModWorkshopHelper.storeSubmissionFiles(workshop.id, [
    await CoreFile.writeFile('tmp/arch.txt', 'An arch'),
  ]);
  await AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, 'Mine', '<p>Text</p>', files, 0, Action.ADD);
  // The stored files have to be gone as well as the row, or they would stay in the submission
  // folder that the next submission uses.
  expect([await sync(), await isStored(), await AddonModWorkshopHelper.getStoredSubmissionFiles(workshop.id)]).toEqual([
    { warnings: [], updated: true },
    false,
    [],
  ]);
  expect(await getOwn()).toMatchObject({ title: 'Mine', attachmentfiles: [{ filename: 'arch.txt' }] });
});

// The file is on the site already, so what is stored refers to the site's copy and the sync has to
// fetch it before it can send it again.
it('sends a file again as the site has it, and never what has answered in its place', async () => {
  await use('aino', Workshops.SUBMISSION);
  const draftId = await CoreFileUploader.uploadOrReuploadFiles([await CoreFile.writeFile('tmp/arch.txt', 'An arch')]);
  const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, 'Mine', '', draftId);
  const files = await AddonModWorkshopHelper.storeSubmissionFiles(workshop.id, (await getOwn())!.attachmentfiles!);
  // Puts the clock a minute ahead, so that the change is newer than the submission just made. The
  // mocked clock then stands still.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, 'Changed', '', files, id, Action.UPDATE);
  const answer = demoSite.fetch.bind(demoSite);
  // Plays a network with a login page: the request for the file succeeds with status 200, but the
  // body isn't the file. An error status alone would therefore not reveal it.
  demoSite.fetch = async (request) =>
    request.url.includes('arch.txt') ? new Response('Log in to this network') : answer(request);
  await expect(sync()).rejects.toThrow('could not be transferred');
  demoSite.fetch = answer;
  await sync();
  // 7 is the length of 'An arch'. The text of the login page has 22 characters, so the size shows
  // that it wasn't uploaded in place of the file.
  expect(await getOwn()).toMatchObject({ title: 'Changed', attachmentfiles: [{ filename: 'arch.txt', filesize: 7 }] });
});

it('keeps files for their author when the workshop takes none any more', async () => {
  await use('aino', Workshops.SUBMISSION);
  const file = await CoreFile.writeFile('tmp/arch.txt', 'An arch');
  const files = await AddonModWorkshopHelper.storeSubmissionFiles(workshop.id, [file]);
  await AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, 'Mine', '<p>Text</p>', files, 0, Action.ADD);
  changeWorkshop(demoSite, Workshops.SUBMISSION, { submissiontypefile: 0 });
  // Without this the sync could go by the cached workshop, in which files are still allowed.
  await AddonModWorkshop.invalidateWorkshopData(PRACTICE);
  // The site takes the submission and the connection breaks before the answer arrives. The first
  // sync can't know how it went, so it must not yet put the files aside or warn.
  demoSite.breaksAfter = 'mod_workshop_add_submission';
  await expect(sync()).rejects.toThrow();
  // everything still waits
  expect([await CoreRefusedWork.getAll(), await AddonModWorkshopSync.getSyncWarnings(workshop.id)]).toEqual([[], []]);
  demoSite.offline = false;
  const { warnings } = await sync();
  // The second sync finds the work on the site and finishes. The file that could not go along is
  // kept with the same warning that the user gets.
  expect(await CoreRefusedWork.getAll()).toMatchObject([{ warning: warnings[0], files: [{ name: 'arch.txt' }] }]);
  expect(await getOwn()).toMatchObject({ title: 'Mine', attachmentfiles: [] });
});

it('keeps everything when the site can’t be reached, and sends it once when only the answer got lost', async () => {
  await use('aino', Workshops.SUBMISSION);
  // Caches the list while it has no submission of the user. The read from the cache further down
  // can then succeed only if the sync has brought the list up to date.
  await getOwn();
  await store('Mine');
  demoSite.breaksAfter = 'mod_workshop_add_submission';
  await expect(sync()).rejects.toThrow();
  expect(await isStored()).toBe(true);
  demoSite.offline = false;
  // Sending the same work twice would fail, as the site refuses a second submission. An empty list
  // of warnings thus shows that the first one was recognised.
  expect([await sync(), await isStored()]).toEqual([{ warnings: [], updated: true }, false]);
  const known = await AddonModWorkshopHelper.getUserSubmission(workshop.id, {
    readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
  });
  expect([known?.title, (await getOwn())?.title]).toEqual(['Mine', 'Mine']);

  const { id } = (await getOwn())!;
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  await store('Changed', id, Action.UPDATE);
  // The connection breaks once the site's copy has been asked for, which comes before the update.
  // No update may have been sent by then, and the change must still wait.
  demoSite.breaksAfter = 'mod_workshop_get_submission';
  await expect(sync()).rejects.toThrow();
  expect([await isStored(), callsOf('mod_workshop_update_submission').length]).toEqual([true, 0]);
});

// In the second case the title stays the same and just the link in the content is gone, so a
// comparison of titles or of bare text would miss the change.
it.each([
  ['words', 'Mine, and better'],
  ['a link', 'Mine'],
])('changes what was handed in without an answer when the user has changed %s', async (_, title) => {
  await use('aino', Workshops.SUBMISSION);
  demoSite.breaksAfter = 'mod_workshop_add_submission';
  expect(
    await AddonModWorkshop.addSubmission(
      workshop.id,
      PRACTICE,
      'Mine',
      '<p><a href="a">Text</a></p>',
      undefined,
      undefined,
      true,
    ),
  ).toBe(false);
  // Replaces the row that waits, but `toSubmissionRow` carries over its `sent`. That is how the
  // sync can tell that the submission on the site is an earlier version of this one, and update it
  // rather than add another.
  await store(title);
  demoSite.offline = false;
  expect([await sync(), await isStored()]).toEqual([{ warnings: [], updated: true }, false]);
  expect(await getOwn()).toMatchObject({ title, content: '<p>Text</p>' });
});

it('gives way to newer work, but never drops a submission that the site refuses', async () => {
  await use('aino', Workshops.SUBMISSION);
  const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, 'On the site', '', 1);
  // The change is stored as a minute older than the site's version, which the test hasn't read
  // before. The real clock is back before the sync runs.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 60_000);
  await store('Older', id, Action.UPDATE);
  clock.mockRestore();
  expect([await sync(), await isStored()]).toEqual([
    { warnings: [expect.stringContaining('changed on the site')], updated: true },
    false,
  ]);
  // This is stored as a new submission although the site has one. Other than an outdated change,
  // it isn't dropped: the sync rejects and the text stays on the device.
  await store('Another one');
  await expect(sync()).rejects.toThrow('You have handed in already.');
  expect([await isStored(), (await getOwn())?.title]).toEqual([true, 'On the site']);
});

it('sends what was changed after the device’s clock had been set back', async () => {
  await use('aino', Workshops.SUBMISSION);
  const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, 'On the site', '', 1);
  // Puts the site's version into the cache, where `findSeenSubmission` finds it. Its time tells
  // that the change came after it, whatever the device's clock says.
  await getOwn();
  // 7,200,000 ms are two hours. By the clock alone the change would be older than the site's
  // version and give way to it, as in the test before.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 7_200_000);
  await store('Changed', id, Action.UPDATE);
  clock.mockRestore();
  expect([await sync(), (await getOwn())?.title]).toEqual([{ warnings: [], updated: true }, 'Changed']);

  // the next change without a connection begins with this version
  const readingStrategy = CoreSitesReadingStrategy.ONLY_CACHE;
  // Asks repeatedly, because the cache may be filled only after `sync()` has resolved.
  await vi.waitFor(async () =>
    expect((await AddonModWorkshopHelper.getSubmissionById(workshop.id, id, { readingStrategy })).title).toBe(
      'Changed',
    ),
  );
});

it('sends an assessment that the site only lists', async () => {
  await use('aino', Workshops.COMMENTS);
  const [{ id, form }] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id);
  const data = await AddonModWorkshopHelper.prepareAssessmentData(
    workshop,
    form!.fields.map(() => ({ peercomment: 'Good' })),
    '<p>Fine</p>',
    form!,
    1,
  );
  await AddonModWorkshopOffline.saveAssessment(workshop.id, id, PRACTICE, data);
  expect([await sync(), await isStored()]).toEqual([{ warnings: [], updated: true }, false]);
  const assessments = await AddonModWorkshop.getReviewerAssessments(workshop.id, FRESH);
  // The empty text belongs to the second assessment, which nobody has filled in and the sync must
  // leave alone.
  expect(assessments.map(({ feedbackauthor }) => feedbackauthor)).toEqual(['<p>Fine</p>', '']);
});

describe('sends what nobody has touched as it was written, and not as the device has it', () => {
  // The site's text filter shows `GREETING` as 'Hello'. The device knows the shown text, so
  // sending it back unchanged would overwrite what the author really wrote.
  const [written, shown] = [`<p>${GREETING}</p>`, '<p>Hello</p>'];
  const later = () => vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);

  it('of a submission', async () => {
    await use('aino', Workshops.SUBMISSION);
    const id = await AddonModWorkshop.addSubmissionOnline(workshop.id, GREETING, written, 1);
    // Each round leaves one field as shown and changes the other: first the content is new and the
    // title untouched, then the other way round.
    for (const [title, content] of [
      ['Hello', '<p>New</p>'],
      ['New', shown],
    ]) {
      later();
      // The first round has replaced the content, so the raw text is put back for the second one.
      findSubmission(demoSite, id).submission.content = written;
      await AddonModWorkshopOffline.saveSubmission(workshop.id, PRACTICE, title, content, undefined, id, Action.UPDATE);
      expect((await sync()).warnings).toEqual([]);
      // The untouched field is expected in its raw form and the changed one as it was typed. The
      // title tells which round it is.
      const expected = title === 'New' ? { title, content: written } : { title: GREETING, content };
      expect(findSubmission(demoSite, id).submission).toMatchObject(expected);
    }
  });

  it('of an assessment', async () => {
    await use('aino', Workshops.COMMENTS);
    const [{ id, form }] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id);
    const prepare = (comments: string[], feedback: string) =>
      AddonModWorkshopHelper.prepareAssessmentData(
        workshop,
        form!.fields.map((_, index) => ({ peercomment: comments[index] ?? comments[0] })),
        feedback,
        form!,
        1,
      );
    await AddonModWorkshop.updateAssessmentOnline(id, await prepare([written, 'Good for a'], written));
    later();
    // The first comment is untouched and the second has changed. Removing tags from 'Good for a<b
    // only' could take '<b only' for one and leave 'Good for a', the old comment, so such a
    // comparison would miss the change.
    const changed = await prepare([shown, 'Good for a<b only'], shown);
    await AddonModWorkshopOffline.saveAssessment(workshop.id, id, PRACTICE, changed);
    expect((await sync()).warnings).toEqual([]);
    const { answers, feedbackauthor } = findAssessment(demoSite, id).assessment;
    expect(answers).toMatchObject([{ peercomment: written }, { peercomment: 'Good for a<b only' }]);
    expect(feedbackauthor).toBe(written);
  });

  it('of what a teacher says', async () => {
    await use('teacher', Workshops.EVALUATION);
    const [submission] = await AddonModWorkshop.getSubmissions(workshop.id);
    const [assessment] = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submission.id);
    await AddonModWorkshop.evaluateSubmissionOnline(submission.id, written);
    await AddonModWorkshop.evaluateAssessmentOnline(assessment.id, written, 1);
    later();
    await AddonModWorkshopOffline.saveEvaluateSubmission(workshop.id, submission.id, PRACTICE, shown, true);
    await AddonModWorkshopOffline.saveEvaluateAssessment(workshop.id, assessment.id, PRACTICE, shown, 2);
    expect((await sync()).warnings).toEqual([]);
    // Besides the untouched feedback, the values that did change must arrive: published becomes
    // true, and the weight goes from 1 to 2.
    expect([
      findSubmission(demoSite, submission.id).submission,
      findAssessment(demoSite, assessment.id).assessment,
    ]).toMatchObject([
      { feedbackauthor: written, published: true },
      { feedbackreviewer: written, weight: 2 },
    ]);
  });
});

it('keeps what a teacher says while the site fails to tell what it has', async () => {
  await use('teacher', Workshops.EVALUATION);
  const [submission] = await AddonModWorkshop.getSubmissions(workshop.id);
  const [{ id }] = await AddonModWorkshop.getSubmissionAssessments(workshop.id, submission.id);
  await AddonModWorkshopOffline.saveEvaluateAssessment(workshop.id, id, PRACTICE, '<p>Fair</p>', 1, '');
  // Only the next call of this function fails. The first sync therefore keeps the row, and the
  // second one, with nothing else changed, sends it.
  demoSite.failNext('generalexceptionmessage', { functionName: 'mod_workshop_get_assessment' });
  await expect(sync()).rejects.toThrow();
  expect([await isStored(), await sync(), await isStored()]).toEqual([true, { warnings: [], updated: true }, false]);
});

it('keeps an assessment while the site fails to tell whether its newer one is the same', async () => {
  await use('aino', Workshops.COMMENTS);
  const [{ id, form }] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id);
  const answers = form!.fields.map(() => ({ peercomment: 'Good' }));
  const data = await AddonModWorkshopHelper.prepareAssessmentData(workshop, answers, '<p>Fine</p>', form!, 1);
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - 60_000);
  await AddonModWorkshopOffline.saveAssessment(workshop.id, id, PRACTICE, data);
  clock.mockRestore();
  // The site gets the same data later than the device stored it, so its version is newer but
  // equal. Telling that needs the form, and reading the form fails once.
  await AddonModWorkshop.updateAssessmentOnline(id, data);
  demoSite.failNext('generalexceptionmessage', { functionName: 'mod_workshop_get_assessment_form_definition' });
  await expect(sync()).rejects.toThrow();
  // Equal work is dropped without a warning, while an older change that differs gets one, as with
  // submissions above.
  expect([await isStored(), await sync(), await isStored()]).toEqual([true, { warnings: [], updated: true }, false]);
});

it('sends the rest when the site never answers for one of them', async () => {
  await use('teacher', Workshops.EVALUATION);
  const [first, second] = await AddonModWorkshop.getSubmissions(workshop.id);
  for (const { id } of [first, second])
    await AddonModWorkshopOffline.saveEvaluateSubmission(workshop.id, id, PRACTICE, '<p>Good</p>', true, '');
  const fetch = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    // The id may be in the address or in the body, possibly encoded. The body is read from a
    // clone, since it can be read only once and the real `fetch` still needs it.
    const text = decodeURIComponent(request.url + (await request.clone().text()));
    // The `\b` keeps an id such as 1 from also matching 12, which would cut off the second
    // submission too.
    if (RegExp(`submissionid\\W+${first.id}\\b`).test(text)) throw new TypeError('Failed to fetch');
    return fetch(request);
  };
  // Each sync rejects because of the first submission, yet the second one must have got through by
  // the end.
  for (let syncs = 0; syncs < 2; syncs++) await expect(sync()).rejects.toThrow();
  expect(await AddonModWorkshopOffline.getEvaluateSubmissions(workshop.id)).toMatchObject([{ submissionid: first.id }]);
});

it('drops a grade that the site refuses, and says why', async () => {
  await use('teacher', Workshops.EVALUATION);
  const [{ id }, second] = await AddonModWorkshop.getSubmissions(workshop.id);
  await AddonModWorkshopOffline.saveEvaluateSubmission(workshop.id, id, PRACTICE, '<p>Well</p>', true, '75');
  await AddonModWorkshopOffline.saveEvaluateSubmission(workshop.id, second.id, PRACTICE, '', false, '81');
  // One refused grade gives one warning and doesn't hold up the other. Its row is deleted too, as
  // sending it again would be refused again.
  expect([await sync(), await isStored()]).toEqual([
    { warnings: [expect.stringContaining('81 is not possible')], updated: true },
    false,
  ]);
  expect(await AddonModWorkshop.getSubmission(workshop.id, id, FRESH)).toMatchObject({
    gradeover: 75,
    published: true,
    feedbackauthor: '<p>Well</p>',
  });
});

it('waits while somebody works on it, and without offline data needs no connection', async () => {
  await use('aino', Workshops.FILES);
  playConnection('none');
  // Nothing waits, so the sync resolves without a connection and reports that it has updated
  // nothing.
  expect([await sync(), await AddonModWorkshopSync.isSyncNeeded(workshop.id)]).toEqual([
    { warnings: [], updated: false },
    false,
  ]);
  // A blocked workshop makes the sync reject even though there is nothing to send.
  CoreSync.blockOperation(ADDON_MOD_WORKSHOP_COMPONENT, workshop.id);
  await expect(sync()).rejects.toBeInstanceOf(CoreSyncBlockedError);
});

it('tells the account whose work was sent in the background', async () => {
  await use('aino', Workshops.SUBMISSION);
  // Has to be read before the second login, which makes another site the current one.
  const ainosSite = CoreSites.getCurrentSiteId();
  const synced = vi.fn();
  await store('Mine');
  await logIn(demoSite, 'teacher');
  CoreEvents.on(ADDON_MOD_WORKSHOP_AUTO_SYNCED, synced);
  await AddonModWorkshopSync.syncAllWorkshops(undefined, true);
  // The event must name the site of the account that stored the work, not that of the teacher who
  // is logged in while the sync runs.
  expect(synced.mock.calls).toEqual([[{ workshopId: workshop.id, warnings: [], siteId: ainosSite }]]);
  // Gathers the users of all workshop calls that the demo site has received. A single call with
  // the teacher's login would add a second name to the set.
  expect(
    new Set(demoSite.received.filter(({ name }) => name.startsWith('mod_workshop')).map(({ user }) => user)),
  ).toEqual(new Set(['aino']));
});
