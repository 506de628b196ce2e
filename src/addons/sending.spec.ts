/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, type MockInstance, test, vi } from 'vitest';
import type { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreRating } from '@/core/features/rating/services/rating';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import { CoreSites } from '@/core/services/sites';
import { INVALID_RESPONSE_CODE } from '@/protocol';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { AddonCalendar } from './calendar/services/calendar';
import {
  ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
  ADDON_CALENDAR_OFFLINE_SCHEMA,
  ADDON_CALENDAR_SCHEMA,
} from './calendar/services/database';
import { AddonMessages } from './messages/services/messages';
import { AddonModAssign } from './mod/assign/services/assign';
import { ADDON_MOD_ASSIGN_SCHEMA, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from './mod/assign/services/database';
import { AddonModChoice } from './mod/choice/services/choice';
import { AddonModData } from './mod/data/services/data';
import { ADDON_MOD_DATA_ENTRIES_TABLE, AddonModDataOfflineDbSchema } from './mod/data/services/database';
import { AddonModFeedback } from './mod/feedback/services/feedback';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { AddonModLesson } from './mod/lesson/services/lesson';
import { AddonModQuiz } from './mod/quiz/services/quiz';
import { AddonModScorm } from './mod/scorm/services/scorm';
import { AddonModSurvey } from './mod/survey/services/survey';
import { AddonModWiki } from './mod/wiki/services/wiki';
import { ADDON_MOD_WORKSHOP_SCHEMA, ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE } from './mod/workshop/services/database';
import { AddonModWorkshop } from './mod/workshop/services/workshop';
import { AddonNotes } from './notes/services/notes';

/** What people do, sent to the site. */
const WRITES: (() => Promise<unknown>)[] = [
  () => AddonCalendar.submitEventOnline(0, {}),
  () => AddonCalendar.deleteEventOnline(1),
  () => AddonMessages.sendMessageToConversationOnline(1, 'Text'),
  () => AddonMessages.sendMessageOnline(2, 'Text'),
  () => AddonMessages.deleteMessageOnline(1),
  () => AddonMessages.deleteMessageForAllOnline(1),
  () => AddonModAssign.saveSubmissionOnline(1, {}),
  () => AddonModAssign.submitForGradingOnline(1, true),
  () => AddonModAssign.submitGradingFormOnline(1, 2, 50, -1, false, '', false, {}, {}),
  () => AddonModAssign.startSubmission(1),
  () => AddonModChoice.submitResponseOnline(1, [1]),
  () => AddonModChoice.deleteResponsesOnline(1, []),
  () => AddonModData.addEntryOnline(1, []),
  () => AddonModData.editEntryOnline(1, []),
  () => AddonModData.deleteEntryOnline(1),
  () => AddonModData.approveEntryOnline(1, true),
  () => AddonModFeedback.processPageOnline(1, 0, {}),
  () => AddonModForum.addNewDiscussionOnline(1, 'Subject', 'Message'),
  () => AddonModForum.replyPostOnline(1, 'Subject', 'Message'),
  () => AddonModGlossary.addEntryOnline(1, 'Concept', 'Definition'),
  () => AddonModLesson.processPageOnline(1, 1, {}),
  () => AddonModLesson.finishRetakeOnline(1),
  () => AddonModQuiz.processAttemptOnline(1, {}, {}, true),
  () => AddonModQuiz.saveAttemptOnline(1, {}, {}),
  () => AddonModScorm.saveTracksOnline(1, 1, 1, [{ element: 'x', value: '1' }]),
  () => AddonModSurvey.submitAnswersOnline(1, []),
  () => AddonModWiki.newPageOnline('Title', 'Content'),
  () => AddonModWorkshop.addSubmissionOnline(1, 'Title', 'Content'),
  () => AddonModWorkshop.updateSubmissionOnline(1, 'Title', 'Content'),
  () => AddonModWorkshop.deleteSubmissionOnline(1),
  () => AddonModWorkshop.updateAssessmentOnline(1, {}),
  () => AddonModWorkshop.evaluateSubmissionOnline(1),
  () => AddonModWorkshop.evaluateAssessmentOnline(1),
  () => AddonNotes.addNoteOnline(2, 1, 'course', 'Text'),
  () => AddonNotes.deleteNotesOnline([1], 1),
  () => CoreComments.addCommentOnline('Content', 'module', 1, 'mod_data', 1),
  () => CoreComments.deleteCommentsOnline([1], 'module', 1, 'mod_data', 1),
  () => CoreCourse.markCompletedManuallyOnline(1, true),
  () => CoreRating.addRatingOnline('mod_forum', 'post', 'module', 1, 1, 10, 5, 2, 1),
  () => CoreXAPI.postStatementsOnline('mod_h5pactivity', '[]'),
  () => CoreXAPI.postStateOnline('mod_h5pactivity', 'x', '{}', 'state', 'x'),
  () => CoreXAPI.deleteStateOnline('mod_h5pactivity', 'x', '{}', 'state'),
];

/** Watches what sends work that can wait: by its name, "…Online". */
function watchSenders(): { name: string; spy: MockInstance }[] {
  // Vite resolves this pattern, with the leading slash standing for the project root. Because of
  // eager, the loaded modules arrive here instead of functions that would load them. A feature
  // that lists its service classes in a services.ts is thus covered without being named in this
  // test.
  const features = import.meta.glob<Record<string, Type<object>[]>>('/src/**/services.ts', { eager: true });
  const services = Object.values(features)
    .flatMap((exported) => Object.values(exported))
    .flat()
    .filter((value) => typeof value === 'function');
  // Each service comes from the injector of the test, and its spies are set on that instance. They
  // still run the real methods, so watching changes nothing in what is sent.
  return services.flatMap((type) => {
    const service = TestBed.inject(type) as Record<string, () => unknown>;
    const names = new Set<string>();
    // Methods live on the prototypes, those of base classes included, and getOwnPropertyNames sees
    // one object at a time, so the loop climbs the chain up to Object.prototype. The set keeps an
    // overridden method from being watched twice.
    for (let owner: object = service; owner !== Object.prototype; owner = Object.getPrototypeOf(owner) as object) {
      Object.getOwnPropertyNames(owner).forEach((name) => names.add(name));
    }
    // A name like deleteNotesOnline passes. Names that begin with get, convert or log drop out,
    // and so do those that end in SyncOnline. The pattern compares letters, not words: a method
    // called loginOnline would drop out too, because of its first three letters.
    return [...names]
      .filter((name) => /^(?!get|convert|log).*(?<!Sync)Online$/.test(name))
      .map((name) => ({ name: `${type.name}.${name}`, spy: vi.spyOn(service, name) }));
  });
}

// Each write has to fail with INVALID_RESPONSE_CODE. One that resolves gives 'sent' instead, and
// one that fails for another reason gives its own code or message, so both mistakes can be told
// apart in the result.
test('what something between the app and the site answers is neither taken for sent nor for refused', async () => {
  const { demoSite } = await useLoggedInSite();
  // The spies have to be in place before the first write, as the last check relies on the calls
  // they have counted.
  const senders = watchSenders();
  // This is valid JSON, so parsing alone doesn't expose it; its content has to be recognised as no
  // answer to the call. It is set after the login, which it therefore doesn't disturb.
  demoSite.rubbish = '{"error":"blocked"}';
  for (const write of WRITES) {
    // one after the other, as calls of one moment share an answer
    const outcome = await write().then(
      () => 'sent',
      ({ errorcode, message }: CoreWSError) => errorcode ?? message,
    );
    // String(write) gives the source of the arrow function, so a failure shows which entry of
    // WRITES it belongs to.
    expect(outcome, String(write)).toBe(INVALID_RESPONSE_CODE);
  }
  // A spy without calls belongs to a method that no entry of WRITES reaches, neither directly nor
  // through another method. Whoever adds a sending method with such a name to a listed service has
  // to add a line to WRITES, or this fails with the names of class and method.
  expect(
    senders.filter(({ spy }) => !spy.mock.calls.length).map(({ name }) => name),
    'missing in the list above',
  ).toEqual([]);
});

// The student does four things, and the teacher is logged in before the request fails. Code that
// asked for the current site only when storing the work would put it into the teacher's account,
// so the account has to be settled when the action begins.
test('what does not arrive waits in the account in which it was done, though the user has gone to another one', async () => {
  const schemas = [
    ADDON_CALENDAR_SCHEMA,
    ADDON_CALENDAR_OFFLINE_SCHEMA,
    ADDON_MOD_ASSIGN_SCHEMA,
    AddonModDataOfflineDbSchema,
    ADDON_MOD_WORKSHOP_SCHEMA,
  ];
  const { demoSite, site } = await useLoggedInSite('student', { schemas });
  const answer = demoSite.fetch.bind(demoSite);
  // Works once. The original is put back first, because requests made by logIn would otherwise end
  // up here again. The login is awaited before the error is thrown, so the change of account is
  // complete when the services learn of the failure.
  demoSite.fetch = async () => {
    demoSite.fetch = answer;
    await logIn(demoSite, 'teacher');
    // The platform's fetch rejects with a TypeError when the network fails, so this looks like a
    // lost connection.
    throw new TypeError('The line is gone');
  };
  const event = {
    name: 'Picnic',
    timestart: 1,
    eventtype: 'user',
    description: { text: '', format: 1, itemid: 0 },
    location: '',
    duration: 0,
    repeat: false,
  } as const;
  // All four start together, as calls of one moment share an answer and the replaced fetch fails
  // only once. One after the other, the later ones would meet a working connection and leave
  // nothing behind to count.
  await Promise.all([
    AddonCalendar.submitEvent(undefined, event),
    AddonModAssign.saveSubmission(1, 2, {}, true, 0),
    AddonModData.deleteEntry(1, 5, 2),
    AddonModWorkshop.addSubmission(1, 2, 'Title', 'Content', undefined, undefined, true),
  ]);

  // One table for each action above and in the same order, so the position of a wrong number tells
  // which action went astray.
  const tables = [
    ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
    ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
    ADDON_MOD_DATA_ENTRIES_TABLE,
    ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
  ];
  // Takes the id of the account, as the student's database has to be read while the teacher is the
  // current user.
  const count = (id: string) =>
    Promise.all(tables.map(async (table) => (await CoreSites.getSiteDb(id)).countRecords(table)));
  // Makes sure that the switch took place; otherwise both counts below would come from the same
  // account.
  expect(CoreSites.getCurrentSiteId()).not.toBe(site.getId());
  // The first row is the student's, the second the teacher's. A 1 in the second row would mean
  // that work of the student was filed under the teacher.
  expect([await count(site.getId()), await count(CoreSites.getCurrentSiteId())]).toEqual([
    [1, 1, 1, 1],
    [0, 0, 0, 0],
  ]);
});
