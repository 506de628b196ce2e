/*
 * Tests notes from the services up to the modal against a demo site whose connection can be cut,
 * broken after a call or answered by rubbish. Most tests write or delete without a line, bring the
 * line back, sync, and then compare three things: the notes listed, the requests that the site
 * received, and what still waits on the device. `addNote` and `deleteNote` give true when nothing
 * is left to tell the site, and false when the change waits. Refusals by the site are errors or
 * warnings instead, and what was refused does not wait.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { GREETING } from '../../../demo-site/text-filter';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import {
  type CoreEditorDraft,
  DRAFTS_TABLE_NAME,
  EDITOR_SITE_SCHEMA,
} from '@/core/features/editor/services/editor-offline-db';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { ModalController } from '@/core/ionic';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreEvents } from '@/core/singletons/events';
import { MAINTENANCE_CODE } from '@/protocol';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { AddonNotesAddComponent } from './components/add/add';
// brings the elements that the component's template uses
import './components/components.module';
import { ADDON_NOTES_AUTO_SYNCED } from './constants';
import { ADDON_NOTES_OFFLINE_SCHEMA } from './services/database';
import { AddonNotesCourseOptionHandler } from './services/handlers/course-option';
import { AddonNotesUserHandler } from './services/handlers/user';
import { AddonNotes } from './services/notes';
import { AddonNotesOffline } from './services/notes-offline';
import { AddonNotesSync } from './services/notes-sync';

const BRIDGES = 2;
const PRACTICE = 90;
const ADA = 3;
const TEACHER = 4;
const MEI = 5;
const AINO = 17;
/**
 * The site refuses notes about this id with "The user is not in this course."
 */
const NOBODY = 999;
const CREATE = 'core_notes_create_notes';
const DELETE = 'core_notes_delete_notes';

const useSite = (user = 'teacher') => useLoggedInSite(user, { schemas: [ADDON_NOTES_OFFLINE_SCHEMA] });
/**
 * Gives one number for each name, in the order asked: `count(demoSite, CREATE, DELETE)` is [0, 1]
 * after a single deletion.
 */
const count = ({ received }: DemoSite, ...names: string[]): number[] =>
  names.map((name) => received.filter((call) => call.name === name).length);
/**
 * The first number is of notes still to be sent, the second of deletions still to be told.
 */
const waiting = async (): Promise<number[]> => [
  (await AddonNotesOffline.getAllNotes()).length,
  (await AddonNotesOffline.getAllDeletedNotes()).length,
];

test('notes that were written without the site come first, the newest before all others', async () => {
  const { demoSite } = await useSite();
  const before = (await AddonNotes.getNotes(BRIDGES, ADA)).coursenotes!;
  playConnection('none');
  for (const text of ['B first', 'A second'])
    expect(await AddonNotes.addNote(ADA, BRIDGES, 'course', text)).toBe(false);
  await AddonNotes.addNote(ADA, BRIDGES, 'personal', 'Only for me');

  // Two calls at the same time must not both put the waiting notes into one shared list, which
  // would show them twice.
  const [{ coursenotes }, again] = await Promise.all([
    AddonNotes.getNotes(BRIDGES, ADA),
    AddonNotes.getNotes(BRIDGES, ADA),
  ]);
  expect(coursenotes!.map(({ content, offline }) => [content, offline])).toEqual([
    ['A second', true],
    ['B first', true],
    ...before.map(({ content }) => [content, undefined]),
  ]);
  expect(again.coursenotes).toEqual(coursenotes);
  // With the last argument the list has only what the site gave, without the notes that wait on
  // the device.
  expect((await AddonNotes.getNotes(BRIDGES, ADA, false, true)).coursenotes).toEqual(before);
  expect(count(demoSite, CREATE)).toEqual([0]);

  // the note was only on the device, so there is nothing to tell the site
  expect(await AddonNotes.deleteNote(coursenotes![0], BRIDGES)).toBe(true);
  // Three notes waited, two for the course and one personal. Deleting one leaves two, and no
  // deletion is recorded.
  expect(await waiting()).toEqual([2, 0]);
});

test('keeps a note only when the site has not refused it', async () => {
  const { demoSite } = await useSite();
  const add = (userId: number) => AddonNotes.addNote(userId, BRIDGES, 'course', 'Has a plan');
  // A refusal has to reach the caller as an error. Were the note kept, each later sync would send
  // it again in vain.
  await expect(add(NOBODY)).rejects.toThrow('The user is not in this course.');
  expect([await add(ADA), await waiting()]).toEqual([true, [0, 0]]);
  expect((await AddonNotes.getNotes(BRIDGES)).coursenotes![0]).toMatchObject({ content: 'Has a plan', userid: ADA });
  demoSite.offline = true;
  expect([await add(MEI), await waiting()]).toEqual([false, [1, 0]]);
});

test('without a connection, the notes about somebody are found among those of the course', async () => {
  await useSite();
  const { coursenotes } = await AddonNotes.getNotes(BRIDGES);
  const ids = (notes = coursenotes) => notes!.map(({ id }) => id);
  playConnection('none');
  // The list about this user was never asked for while there was a line, so it can only be
  // filtered from the stored list of the whole course.
  expect(ids((await AddonNotes.getNotes(BRIDGES, MEI)).coursenotes)).toEqual(
    ids(coursenotes!.filter(({ userid }) => userid === MEI)),
  );
  // Nothing was stored for this course, so there is no list to filter and the call fails rather
  // than giving an empty one.
  await expect(AddonNotes.getNotes(PRACTICE, AINO)).rejects.toThrow();
});

test('a double tap adds one note', async () => {
  const { demoSite } = await useSite();
  const modal = TestBed.createComponent(AddonNotesAddComponent).componentInstance;
  // Escaping comes before line breaks are replaced: "<" becomes "&lt;", the "&" of "&amp;" becomes
  // "&amp;", and only then does the new line become "<br>". The other way round, the "<br>" itself
  // would be escaped.
  Object.assign(modal, { courseId: BRIDGES, userId: ADA, text: 'Once\n<upon &amp; a time' });
  // Both calls start before either has finished. The first sets `processing` before its first
  // `await`, so the second returns early.
  await Promise.all([1, 2].map(() => modal.addNote(new Event('submit'))));
  expect(count(demoSite, CREATE)).toEqual([1]);
  expect((await AddonNotes.getNotes(BRIDGES)).personalnotes![0].content).toBe('Once<br>&lt;upon &amp;amp; a time');
});

test('a note that somebody was writing when the app ended is there again, until it is sent or given up', async () => {
  const { site } = await useLoggedInSite('teacher', { schemas: [ADDON_NOTES_OFFLINE_SCHEMA, EDITOR_SITE_SCHEMA] });
  const drafts = async () =>
    (await site.getDb().getAllRecords<CoreEditorDraft>(DRAFTS_TABLE_NAME)).map(({ drafttext }) => drafttext);
  const open = async () => {
    const fixture = TestBed.createComponent(AddonNotesAddComponent);
    Object.assign(fixture.componentInstance, { courseId: BRIDGES, userId: ADA });
    fixture.autoDetectChanges();
    // A row for the draft must exist before the test types, as the following steps look at the
    // same table.
    await vi.waitUntil(async () => (await drafts()).length);
    return fixture;
  };
  vi.spyOn(TestBed.inject(ModalController), 'dismiss').mockResolvedValue(true);
  // Stands for the user agreeing to lose the text; without it `closeModal` would stop at the
  // question.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined as never);
  // A draft has two ways to end, by sending and by giving up, and both must remove it. Destroying
  // the component, as happens to `first`, must not.
  for (const end of ['addNote', 'closeModal'] as const) {
    const first = await open();
    const field = (first.nativeElement as HTMLElement).querySelector('ion-textarea')!;
    field.value = 'Listens,\nand asks';
    field.dispatchEvent(new CustomEvent('ionInput'));
    document.body.click();
    await vi.waitUntil(async () => (await drafts()).includes('Listens,\nand asks'));
    first.destroy();

    const again = await open();
    await expect.poll(() => again.componentInstance.text).toBe('Listens,\nand asks');
    await again.componentInstance[end](new Event('submit'));
    // The modal does not wait for the form events to be handled, so the draft may go a little
    // later than the call ends.
    await expect.poll(drafts).toEqual([]);
    again.destroy();
  }
});

test('the same words may be noted twice', async () => {
  await useSite();
  const note = () => AddonNotes.addNote(ADA, BRIDGES, 'course', 'Was late');
  await note();
  playConnection('none');
  // Only `Date` is faked, so that timers on which the code waits still run. The second note is
  // written one minute after the first and the third one minute after that, since `Date.now()`
  // below already gives the faked time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  await note();
  vi.setSystemTime(Date.now() + 60_000);
  await note();
  vi.useRealTimers();
  playConnection('wifi');
  await AddonNotesSync.syncNotes(BRIDGES);
  expect(
    (await AddonNotes.getNotes(BRIDGES)).coursenotes!.filter(({ content }) => content === 'Was late'),
  ).toHaveLength(3);
});

test('a note of which only the site knows that it has arrived is not sent again', async () => {
  const { demoSite } = await useSite();
  // The site carries out the call, but its answer is lost and the line is gone, so the app has to
  // keep the note as waiting.
  demoSite.breaksAfter = CREATE;
  expect(await AddonNotes.addNote(ADA, BRIDGES, 'course', GREETING)).toBe(false);
  demoSite.offline = false;
  // The same words about another user must still be sent: `findArrived` compares the user as well
  // as the text.
  await AddonNotesOffline.saveNote(MEI, BRIDGES, 'course', GREETING);
  await AddonNotesSync.syncNotes(BRIDGES);
  const { coursenotes } = await AddonNotes.getWrittenNotes(BRIDGES);
  expect(
    coursenotes!
      .filter(({ content }) => content === GREETING)
      .map(({ userid }) => userid)
      .sort(),
  ).toEqual([ADA, MEI]);
});

test('a note that got lost is not taken for one with the same words that the site has got just before', async () => {
  const { demoSite } = await useSite();
  const note = () => AddonNotes.addNote(ADA, BRIDGES, 'course', 'Was late');
  const count = async () =>
    (await AddonNotes.getNotes(BRIDGES, undefined, true, true)).coursenotes!.filter(
      ({ content }) => content === 'Was late',
    ).length;
  // The clock is not moved here, so both notes may bear the same time and `lastmodified` cannot
  // tell them apart. `findArrived` also asks `isOther` about the id, which keeps the first note
  // from standing for the second.
  await note();
  demoSite.offline = true;
  expect(await note()).toBe(false);
  demoSite.offline = false;
  await AddonNotesSync.syncNotes(BRIDGES);
  expect(await count()).toBe(2);
});

test('a note that has arrived without an answer is listed once, and deleted on the site, too', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = CREATE;
  await AddonNotes.addNote(ADA, BRIDGES, 'course', 'Once');
  demoSite.offline = false;
  const list = async () =>
    (await AddonNotes.getNotes(BRIDGES, undefined, true)).coursenotes!.filter(({ content }) => content === 'Once');
  const [note, ...others] = await list();
  // The device still held this note as waiting, yet removing it there is not enough, because the
  // site has it too. So the result is false and the deletion waits for the sync.
  expect([others, await AddonNotes.deleteNote(note, BRIDGES)]).toEqual([[], false]);
  await AddonNotesSync.syncNotes(BRIDGES);
  expect([await list(), await waiting()]).toEqual([[], [0, 0]]);
});

test('a note that has arrived without an answer, and that the site does not delete, holds up no other', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = CREATE;
  await AddonNotes.addNote(ADA, BRIDGES, 'course', 'Once');
  demoSite.offline = false;
  await AddonNotes.deleteNote((await AddonNotes.getNotes(BRIDGES)).coursenotes![0], BRIDGES);
  await AddonNotesOffline.saveNote(MEI, BRIDGES, 'course', 'Twice');
  // The refused deletion gives one warning and is dropped, while the note about the other user is
  // still sent. Two creations in all means that the first note was not sent again.
  demoSite.failNext('nopermissions', { functionName: DELETE });
  expect((await AddonNotesSync.syncNotes(BRIDGES)).warnings).toHaveLength(1);
  expect([count(demoSite, CREATE), await waiting()]).toEqual([[2], [0, 0]]);
});

test('a deletion that somebody else than the site has answered still waits', async () => {
  const { demoSite } = await useSite();
  const [note] = (await AddonNotes.getNotes(BRIDGES)).coursenotes!;
  // Such an answer comes from a network that wants a login. It is valid JSON but says nothing
  // about the note, so it must count neither as success nor as refusal.
  demoSite.rubbish = '{"error":"Log in to this network"}';
  expect([await AddonNotes.deleteNote(note, BRIDGES), await waiting()]).toEqual([false, [0, 1]]);
});

test('a deletion waits for the site, and can be taken back', async () => {
  const { demoSite } = await useSite();
  const { coursenotes } = await AddonNotes.getNotes(BRIDGES);
  const [first, second] = coursenotes!;
  playConnection('none');
  expect([await AddonNotes.deleteNote(first, BRIDGES), await AddonNotes.deleteNote(second, BRIDGES)]).toEqual([
    false,
    false,
  ]);
  await AddonNotesOffline.undoDeleteNote(second.id!);
  // Marks the notes in the given array itself, which is why `first` can be compared with its own
  // marked object below.
  await AddonNotes.setOfflineDeletedNotes(coursenotes!, BRIDGES);
  expect(coursenotes!.filter(({ deleted }) => deleted)).toEqual([first]);

  // A sync without a line must fail and leave the deletion in place, so that the next one can
  // still send it.
  await expect(AddonNotesSync.syncNotes(BRIDGES)).rejects.toThrow();
  playConnection('wifi');
  expect(await AddonNotesSync.syncNotes(BRIDGES)).toEqual({ warnings: [] });
  expect([
    (await AddonNotes.getNotes(BRIDGES)).coursenotes!.map(({ id }) => id),
    count(demoSite, CREATE, DELETE),
    await waiting(),
  ]).toEqual([coursenotes!.slice(1).map(({ id }) => id), [0, 1], [0, 0]]);
});

test('sends what waits in one go, and says once what was refused', async () => {
  const { demoSite } = await useSite();
  const [note] = (await AddonNotes.getNotes(BRIDGES)).coursenotes!;
  // The one request is that of `getNotes`: a sync with nothing to send does not bother the site.
  expect([await AddonNotesSync.syncNotes(BRIDGES), demoSite.received.length]).toEqual([{ warnings: [] }, 1]);
  playConnection('none');
  for (const text of ['One', 'Two']) await AddonNotes.addNote(NOBODY, BRIDGES, 'course', text);
  await AddonNotes.deleteNote(note, BRIDGES);
  playConnection('wifi');

  // Two syncs of one course at the same time must not send twice. Both refused notes travel in one
  // request and share one warning, which only one of the callers gets.
  const results = await Promise.all([AddonNotesSync.syncNotes(BRIDGES), AddonNotesSync.syncNotes(BRIDGES)]);
  expect(results.flatMap(({ warnings }) => warnings)).toEqual([
    expect.stringMatching(/“Bridges and how they stand”.*The user is not in this course\./),
  ]);
  expect([count(demoSite, CREATE, DELETE), await waiting()]).toEqual([
    [1, 1],
    [0, 0],
  ]);
  // Refused notes no longer wait, but their words are kept here so that the user does not lose
  // them.
  expect((await CoreRefusedWork.getAll()).map(({ text }) => text).sort()).toEqual(['One', 'Two']);
});

test('what was sent is seen although the rest got lost', async () => {
  const { demoSite, site } = await useSite();
  const [note] = (await AddonNotes.getNotes(BRIDGES)).coursenotes!;
  playConnection('none');
  await AddonNotes.addNote(ADA, BRIDGES, 'course', 'Sent');
  await AddonNotes.deleteNote(note, BRIDGES);
  playConnection('wifi');
  // each change is a request of its own once the site has refused several calls at once
  demoSite.missingFunctions.add('tool_mobile_call_external_functions');
  await Promise.all([AddonNotes.getNotes(BRIDGES, undefined, true), AddonNotes.getNotes(PRACTICE, undefined, true)]);
  // The creation succeeds and only the deletion fails, so the sync ends with an error halfway. The
  // sent note must leave the queue at once, and the stored list must be renewed despite the error,
  // or "Sent" would be in neither.
  demoSite.failNext(MAINTENANCE_CODE, { functionName: DELETE });
  await expect(AddonNotesSync.syncNotes(BRIDGES, site.getId())).rejects.toThrow();
  expect([await waiting(), (await AddonNotes.getNotes(BRIDGES)).coursenotes!.map(({ content }) => content)]).toEqual([
    [0, 1],
    expect.arrayContaining(['Sent']),
  ]);
});

test('tells open pages of each course whose notes were sent', async () => {
  const { demoSite, site } = await useSite();
  const synced: number[] = [];
  CoreEvents.on(ADDON_NOTES_AUTO_SYNCED, ({ courseId }) => synced.push(courseId), site.getId());
  playConnection('none');
  await AddonNotes.addNote(ADA, BRIDGES, 'site', 'One');
  await AddonNotes.addNote(AINO, PRACTICE, 'course', 'Two');
  playConnection('wifi');
  // Each course is sent by a request of its own and has its own event, hence two creations.
  // Sorting compares ids as text, which suits 2 and 90.
  await AddonNotesSync.syncAllNotes();
  expect([synced.sort(), count(demoSite, CREATE), await waiting()]).toEqual([[BRIDGES, PRACTICE], [2], [0, 0]]);
});

test('notes are for teachers, about others, in a course', async () => {
  const { ACCESS_DEFAULT, ACCESS_GUEST } = CoreCourseAccessDataType;
  const { COURSE, SITE } = CoreUserHandlerContext;
  const { demoSite } = await useSite();
  const hasTab = AddonNotesCourseOptionHandler.isEnabledForCourse.bind(AddonNotesCourseOptionHandler);
  // Guests and courses whose options rule out notes are turned down without a request, as the
  // empty list of received calls shows.
  expect([
    await hasTab(BRIDGES, { type: ACCESS_GUEST }, { notes: true }),
    await hasTab(BRIDGES, { type: ACCESS_DEFAULT }, { notes: false }),
    demoSite.received,
  ]).toEqual([false, false, []]);
  const isShown = (id: number, context = COURSE) =>
    AddonNotesUserHandler.isEnabledForUser({ id, fullname: '' }, context, BRIDGES);
  // The teacher's own profile has no notes entry, nor has any profile opened outside a course.
  expect([
    await isShown(ADA),
    await isShown(TEACHER),
    await isShown(ADA, SITE),
    await AddonNotes.isPluginAddNoteEnabledForCourse(BRIDGES),
  ]).toEqual([true, false, false, true]);
});

test('students have none of it', async () => {
  await useSite('student');
  // No options are passed here, so the handler cannot take its answer from them as in the test
  // before.
  expect([
    await AddonNotesCourseOptionHandler.isEnabledForCourse(BRIDGES, { type: CoreCourseAccessDataType.ACCESS_DEFAULT }),
    await AddonNotes.isPluginAddNoteEnabledForCourse(BRIDGES),
  ]).toEqual([false, false]);
});
