import { expect, test } from 'vitest';
import type { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CoreRating } from '@/core/features/rating/services/rating';
import { CoreSites } from '@/core/services/sites';
import { INVALID_RESPONSE_CODE } from '@/protocol';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { AddonCalendar } from './calendar/services/calendar';
import { ADDON_CALENDAR_OFFLINE_EVENTS_TABLE, ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from './calendar/services/database';
import { AddonMessages } from './messages/services/messages';
import { AddonModAssign } from './mod/assign/services/assign';
import { ADDON_MOD_ASSIGN_SCHEMA, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from './mod/assign/services/database';
import { AddonModChoice } from './mod/choice/services/choice';
import { AddonModData } from './mod/data/services/data';
import { ADDON_MOD_DATA_ENTRIES_TABLE, AddonModDataOfflineDbSchema } from './mod/data/services/database';
import { AddonModFeedback } from './mod/feedback/services/feedback';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { AddonModQuiz } from './mod/quiz/services/quiz';
import { AddonModSurvey } from './mod/survey/services/survey';
import { AddonModWiki } from './mod/wiki/services/wiki';
import { ADDON_MOD_WORKSHOP_SCHEMA, ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE } from './mod/workshop/services/database';
import { AddonModWorkshop } from './mod/workshop/services/workshop';
import { AddonNotes } from './notes/services/notes';

/** What people do, sent to the site. */
const WRITES: Record<string, () => Promise<unknown>> = {
  'a submission': () => AddonModAssign.saveSubmissionOnline(1, {}),
  'a request for a grade': () => AddonModAssign.submitForGradingOnline(1, true),
  'a grade': () => AddonModAssign.submitGradingFormOnline(1, 2, 50, -1, false, '', false, {}, {}),
  'the start of a timed submission': () => AddonModAssign.startSubmission(1),
  'the vote': () => AddonModChoice.submitResponseOnline(1, [1]),
  'a vote taken back': () => AddonModChoice.deleteResponsesOnline(1, []),
  'a survey': () => AddonModSurvey.submitAnswersOnline(1, []),
  'a page of a feedback': () => AddonModFeedback.processPageOnline(1, 0, {}),
  'an attempt': () => AddonModQuiz.processAttemptOnline(1, {}, {}, true),
  'answers of an attempt': () => AddonModQuiz.saveAttemptOnline(1, {}, {}),
  'a discussion': () => AddonModForum.addNewDiscussionOnline(1, 'Subject', 'Message'),
  'a reply': () => AddonModForum.replyPostOnline(1, 'Subject', 'Message'),
  'an entry of a glossary': () => AddonModGlossary.addEntryOnline(1, 'Concept', 'Definition'),
  'an entry of a database': () => AddonModData.addEntryOnline(1, []),
  'a deleted entry': () => AddonModData.deleteEntryOnline(1),
  'a page of a wiki': () => AddonModWiki.newPageOnline('Title', 'Content'),
  'work for a workshop': () => AddonModWorkshop.addSubmissionOnline(1, 'Title', 'Content'),
  'a comment': () => CoreComments.addCommentOnline('Content', 'module', 1, 'mod_data', 1),
  'a deleted comment': () => CoreComments.deleteCommentsOnline([1], 'module', 1, 'mod_data', 1),
  'a rating': () => CoreRating.addRatingOnline('mod_forum', 'post', 'module', 1, 1, 10, 5, 2, 1),
  'a note': () => AddonNotes.addNoteOnline(2, 1, 'course', 'Text'),
  'a deleted note': () => AddonNotes.deleteNotesOnline([1], 1),
  'an event': () => AddonCalendar.submitEventOnline(0, {}),
  'a message': () => AddonMessages.sendMessageToConversationOnline(1, 'Text'),
  'a deleted message': () => AddonMessages.deleteMessageOnline(1),
};

test('what something between the app and the site answers is neither taken for sent nor for refused', async () => {
  const { demoSite } = await useLoggedInSite();
  demoSite.rubbish = '{"blocked":true}';
  const outcomes = await Promise.all(Object.entries(WRITES).map(async ([name, write]) => (
    [name, await write().then(() => 'sent', ({ errorcode, message }: CoreWSError) => errorcode ?? message)]
  )));
  expect(outcomes.filter(([, outcome]) => outcome !== INVALID_RESPONSE_CODE)).toEqual([]);
});

test('what does not arrive waits in the account in which it was done, though the user has gone to another one', async () => {
  const schemas = [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_MOD_ASSIGN_SCHEMA, AddonModDataOfflineDbSchema, ADDON_MOD_WORKSHOP_SCHEMA];
  const { demoSite, site } = await useLoggedInSite('student', { schemas });
  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async () => {
    demoSite.fetch = answer;
    await logIn(demoSite, 'teacher');
    throw new TypeError('The line is gone');
  };
  const event = { name: 'Picnic', timestart: 1, eventtype: 'user', description: { text: '', format: 1, itemid: 0 }, location: '', duration: 0, repeat: false } as const;
  await Promise.all([
    AddonCalendar.submitEvent(undefined, event), AddonModAssign.saveSubmission(1, 2, {}, true, 0), AddonModData.deleteEntry(1, 5, 2),
    AddonModWorkshop.addSubmission(1, 2, 'Title', 'Content', undefined, undefined, true),
  ]);

  const tables = [
    ADDON_CALENDAR_OFFLINE_EVENTS_TABLE, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, ADDON_MOD_DATA_ENTRIES_TABLE, ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
  ];
  const count = (id: string) => Promise.all(tables.map(async (table) => (await CoreSites.getSiteDb(id)).countRecords(table)));
  expect(CoreSites.getCurrentSiteId()).not.toBe(site.getId());
  expect([await count(site.getId()), await count(CoreSites.getCurrentSiteId())]).toEqual([[1, 1, 1, 1], [0, 0, 0, 0]]);
});
