/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import { expect, test, vi } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CORE_COMMENTS_DELETED_TABLE, CORE_COMMENTS_TABLE } from '@/core/features/comments/services/database';
import { CoreCourse } from '@/core/features/course/services/course';
import { MANUAL_COMPLETION_TABLE } from '@/core/features/course/services/database';
import { CORE_RATING_TABLE } from '@/core/features/rating/services/database';
import { CoreRating } from '@/core/features/rating/services/rating';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { CORE_XAPI_STATEMENTS_TABLE, CORE_XAPI_STATES_TABLE } from '@/core/features/xapi/services/database';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { newEventForm, toFormData } from './calendar/classes/event-form';
import { AddonCalendar } from './calendar/services/calendar';
import { ADDON_CALENDAR_DELETED_EVENTS_TABLE, ADDON_CALENDAR_OFFLINE_EVENTS_TABLE } from './calendar/services/database';
import { ADDON_MESSAGES_CONVERSATION_TABLE, ADDON_MESSAGES_USER_TABLE } from './messages/services/database';
import { AddonMessages } from './messages/services/messages';
import { AddonModAssign } from './mod/assign/services/assign';
import { ADDON_MOD_ASSIGN_GRADES_TABLE, ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE } from './mod/assign/services/database';
import { AddonModChoice } from './mod/choice/services/choice';
import { ADDON_MOD_CHOICE_RESPONSES_TABLE } from './mod/choice/services/database';
import { AddonModData } from './mod/data/services/data';
import { ADDON_MOD_DATA_ENTRIES_TABLE } from './mod/data/services/database';
import { ADDON_MOD_FEEDBACK_RESPONSES_TABLE } from './mod/feedback/services/database';
import { AddonModFeedback } from './mod/feedback/services/feedback';
import { ADDON_MOD_FORUM_DISCUSSIONS_TABLE, ADDON_MOD_FORUM_REPLIES_TABLE } from './mod/forum/services/database';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModForumHelper } from './mod/forum/services/forum-helper';
import { ADDON_MOD_GLOSSARY_OFFLINE_TABLE } from './mod/glossary/services/database';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE } from './mod/lesson/services/database';
import { ADDON_MOD_QUIZ_ATTEMPTS_TABLE } from './mod/quiz/services/database';
import { ADDON_MOD_SCORM_ATTEMPTS_TABLE } from './mod/scorm/services/database';
import { ADDON_MOD_SURVEY_ANSWERS_TABLE } from './mod/survey/services/database';
import { AddonModSurvey } from './mod/survey/services/survey';
import { ADDON_MOD_WIKI_NEW_PAGES_TABLE } from './mod/wiki/services/database';
import { AddonModWiki } from './mod/wiki/services/wiki';
import {
  ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
  ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
  ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
  ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
} from './mod/workshop/services/database';
import { AddonModWorkshop } from './mod/workshop/services/workshop';
import { AddonModWorkshopHelper } from './mod/workshop/services/workshop-helper';
import { ADDON_NOTES_DELETED_TABLE, ADDON_NOTES_OFFLINE_TABLE } from './notes/services/database';
import { AddonNotes } from './notes/services/notes';
import { ADDON_PRIVATEFILES_UPLOADS_TABLE } from './privatefiles/services/database';

const FILES = import.meta.glob<object>(['/src/**/services/**/{database,schema}.ts'], { eager: true });
const SCHEMAS = [...new Set(Object.values(FILES).flatMap((file) => Object.values(file).flat() as unknown[]))].filter(
  (value): value is CoreSiteSchema =>
    typeof value === 'object' && value !== null && 'version' in value && 'tables' in value,
);
const HANDLERS = Object.values(
  import.meta.glob<Record<string, CoreCronHandler>>('/src/**/services/handlers/sync-cron.ts', { eager: true }),
).map((module) => Object.entries(module).find(([key]) => key.endsWith('Handler'))![1]);
const COURSE = 90;
const ITEM = ['module', 9203, 'mod_data', 3, 'database_entry'] as const;

interface Change {
  user?: string;
  /** Where it waits when it has not arrived. */
  table: string;
  /** The function with which it is sent. */
  name: string;
  /** Whether it adds something, which must not be there twice. */
  adds?: boolean;
  make(site: CoreSite): Promise<unknown>;
}

const CHANGES: Change[] = [
  {
    table: ADDON_MOD_FORUM_REPLIES_TABLE,
    name: 'mod_forum_add_discussion_post',
    adds: true,
    make: () => AddonModForum.replyPost(81, 38, 10046, 'Forum', COURSE, 'Re', '<p>Mine</p>', {}, undefined, true),
  },
  {
    table: ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
    name: 'mod_forum_add_discussion',
    adds: true,
    make: () => AddonModForumHelper.addNewDiscussion(10046, 'Forum', COURSE, 'Mine', '<p>Text</p>'),
  },
  {
    table: ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
    name: 'mod_glossary_add_entry',
    adds: true,
    make: () =>
      AddonModGlossary.addEntry(10323, 'Mine', '<p>Text</p>', COURSE, {}, undefined, {
        allowOffline: true,
        cmId: 9323,
      }),
  },
  {
    table: ADDON_MOD_WIKI_NEW_PAGES_TABLE,
    name: 'mod_wiki_new_page',
    adds: true,
    make: () => AddonModWiki.newPage('Mine', '<p>Text</p>', { subwikiId: 21, wikiId: 10335 }),
  },
  {
    table: ADDON_MOD_CHOICE_RESPONSES_TABLE,
    name: 'mod_choice_submit_choice_response',
    make: () => AddonModChoice.submitResponse(10240, 'Choice', COURSE, [102400]),
  },
  {
    table: ADDON_MOD_SURVEY_ANSWERS_TABLE,
    name: 'mod_survey_submit_answers',
    make: () => AddonModSurvey.submitAnswers(10250, 'Survey', COURSE, [{ key: 'q11', value: '1' }]),
  },
  {
    table: ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
    name: 'core_calendar_submit_create_update_form',
    make: () =>
      AddonCalendar.submitEvent(undefined, toFormData({ ...newEventForm(), name: 'Mine', eventtype: 'user' })),
  },
  {
    table: ADDON_CALENDAR_DELETED_EVENTS_TABLE,
    name: 'core_calendar_delete_calendar_events',
    make: async () => {
      const form = toFormData({ ...newEventForm(), name: 'Mine', eventtype: 'user' });
      const { id } = await AddonCalendar.submitEventOnline(0, form);
      await AddonCalendar.deleteEvent(id, 'Mine');
    },
  },
  {
    user: 'teacher',
    table: ADDON_NOTES_OFFLINE_TABLE,
    name: 'core_notes_create_notes',
    adds: true,
    make: () => AddonNotes.addNote(17, COURSE, 'personal', 'Mine'),
  },
  {
    user: 'teacher',
    table: ADDON_NOTES_DELETED_TABLE,
    name: 'core_notes_delete_notes',
    make: async () => {
      await AddonNotes.addNoteOnline(17, COURSE, 'personal', 'Mine');
      const { personalnotes } = await AddonNotes.getNotes(COURSE);
      await AddonNotes.deleteNote(personalnotes![0], COURSE);
    },
  },
  {
    table: ADDON_MESSAGES_CONVERSATION_TABLE,
    name: 'core_message_send_messages_to_conversation',
    adds: true,
    user: 'student',
    make: () => AddonMessages.sendMessageToConversation({ id: 3 }, 'Mine'),
  },
  {
    table: ADDON_MESSAGES_USER_TABLE,
    name: 'core_message_send_instant_messages',
    adds: true,
    make: () => AddonMessages.sendMessage(18, 'Mine'),
  },
  {
    table: CORE_COMMENTS_TABLE,
    name: 'core_comment_add_comments',
    adds: true,
    make: () => CoreComments.addComment('Mine', ...ITEM),
  },
  {
    table: CORE_COMMENTS_DELETED_TABLE,
    name: 'core_comment_delete_comments',
    make: async () => {
      const [contextlevel, instanceid, component, itemid, area] = ITEM;
      const comment = await CoreComments.addCommentOnline('Mine', ...ITEM);
      await CoreComments.deleteComment({ ...comment, contextlevel, instanceid, component, itemid, area });
    },
  },
  {
    user: 'teacher',
    table: CORE_RATING_TABLE,
    name: 'core_rating_add_rating',
    make: () => CoreRating.addRating('mod_forum', 'post', 'module', 212, 7, 3, 2, 5, 3, 3, 1),
  },
  {
    table: ADDON_MOD_DATA_ENTRIES_TABLE,
    name: 'mod_data_add_entry',
    adds: true,
    make: async () => {
      const fields = await AddonModData.getFields(10203);
      const items = [{ fieldid: fields[0].id, subfield: '', value: '"Mine"' }];
      return AddonModData.addEntry(10203, -42, COURSE, items, 0, fields);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_DATA_ENTRIES_TABLE,
    name: 'mod_data_approve_entry',
    make: async () => {
      const [{ id }] = await AddonModData.fetchAllEntries(10201);
      return AddonModData.approveEntry(10201, id, true, COURSE);
    },
  },
  {
    table: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
    name: 'mod_assign_save_submission',
    make: async () => {
      const { lastattempt } = await AddonModAssign.getSubmissionStatus(10000);
      const text = { onlinetext_editor: { text: '<p>Mine</p>', format: 1, itemid: 0 } };
      return AddonModAssign.saveSubmission(10000, COURSE, text, true, lastattempt?.submission?.timemodified ?? 0);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_ASSIGN_GRADES_TABLE,
    name: 'mod_assign_submit_grading_form',
    make: () => AddonModAssign.submitGradingForm(10000, 17, COURSE, 70, -1, false, '', false, {}, {}),
  },
  {
    table: ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
    name: 'mod_workshop_add_submission',
    adds: true,
    make: () => AddonModWorkshop.addSubmission(10161, COURSE, 'Mine', '<p>Text</p>', 1, undefined, true),
  },
  {
    table: ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
    name: 'mod_workshop_update_assessment',
    make: async () => {
      const workshop = await AddonModWorkshop.getWorkshop(COURSE, 9163);
      const [{ id, form }] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id);
      const said = form!.fields.map(() => ({ peercomment: 'Good' }));
      const data = await AddonModWorkshopHelper.prepareAssessmentData(workshop, said, '<p>Mine</p>', form!, 1);
      await AddonModWorkshop.updateAssessment(workshop.id, id, COURSE, data, undefined, true);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
    name: 'mod_workshop_evaluate_submission',
    make: async () => {
      const { id } = await AddonModWorkshop.getWorkshop(COURSE, 9166);
      const [submission] = await AddonModWorkshop.getSubmissions(id);
      await AddonModWorkshop.evaluateSubmission(id, submission.id, COURSE, '<p>Well</p>', true, '75');
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
    name: 'mod_workshop_evaluate_assessment',
    make: async () => {
      const { id } = await AddonModWorkshop.getWorkshop(COURSE, 9166);
      const [submission] = await AddonModWorkshop.getSubmissions(id);
      const [assessment] = await AddonModWorkshop.getSubmissionAssessments(id, submission.id);
      await AddonModWorkshop.evaluateAssessment(id, assessment.id, COURSE, '<p>Well</p>', 1, '15');
    },
  },
  {
    table: MANUAL_COMPLETION_TABLE,
    name: 'core_completion_update_activity_completion_status_manually',
    make: () => CoreCourse.markCompletedManually(9371, true, COURSE),
  },
  {
    table: ADDON_MOD_FEEDBACK_RESPONSES_TABLE,
    name: 'mod_feedback_process_page',
    make: () => AddonModFeedback.processPage(10247, 0, { textarea_1024700: 'Mine' }, { courseId: COURSE }),
  },
  {
    table: CORE_XAPI_STATEMENTS_TABLE,
    name: 'core_xapi_statement_post',
    adds: true,
    make: async (site) => {
      const iri = await CoreXAPIIRI.generate(9400, 'activity');
      const actor = CoreXAPIAgent.createFromSite(site).getData();
      const result = { score: { raw: 3, max: 3 }, completion: true };
      const statements = JSON.stringify([{ actor, object: { id: iri }, result }]);
      await CoreXAPI.postStatements(9400, 'mod_h5pactivity', statements, { courseId: COURSE });
    },
  },
];

/** Their players and dialogs see to it, and have tests of their own. */
const PLAYED = [
  ADDON_PRIVATEFILES_UPLOADS_TABLE,
  ADDON_MOD_QUIZ_ATTEMPTS_TABLE,
  ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
  ADDON_MOD_SCORM_ATTEMPTS_TABLE,
  CORE_XAPI_STATES_TABLE,
];
/** What is being sent lies there from the start, and is marked. */
const MARKED = [
  ADDON_MESSAGES_CONVERSATION_TABLE,
  ADDON_MESSAGES_USER_TABLE,
  CORE_COMMENTS_TABLE,
  CORE_XAPI_STATEMENTS_TABLE,
];
const WAITING_TABLES = SCHEMAS.flatMap(({ unsent = [] }) => unsent);

test('every table in which work waits has an example in the list above', () => {
  const known = [OUTBOX_TABLE_NAME, ...PLAYED, ...CHANGES.map(({ table }) => table)];
  expect(WAITING_TABLES.filter((table) => !known.includes(table))).toEqual([]);
});

test.each(CHANGES.flatMap((change) => [true, false].map((hasArrived) => ({ ...change, hasArrived }))))(
  'nothing is lost, refused or there twice when the app ends while it sends: $name, has arrived: $hasArrived',
  async ({ user = 'aino', table, name, adds = false, make, hasArrived }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const run = vi.spyOn(demoSite, 'run');
    const countWaiting = async () => {
      const counts = await Promise.all(
        WAITING_TABLES.map(async (each) => [each, await site.getDb().countRecords(each)] as const),
      );
      return Object.fromEntries(counts.filter(([, count]) => count > 0));
    };
    const { left, startAgain } = await endWhileSending({ demoSite, site }, { name, hasArrived }, () => make(site));
    // no page shows it meanwhile, and no sync sends it
    expect(left.filter((each) => WAITING_TABLES.includes(each))).toEqual([
      MARKED.includes(table) ? table : OUTBOX_TABLE_NAME,
    ]);

    await startAgain();
    expect(await countWaiting()).toEqual({ [table]: 1 });

    await Promise.all(HANDLERS.map((handler) => handler.execute(site.getId(), true)));
    expect([await countWaiting(), await CoreRefusedWork.getAll()]).toEqual([{}, []]);
    const { length } = run.mock.results.filter(
      ({ type }, index) => run.mock.calls[index][0] === name && type === 'return',
    );
    if (adds) expect(length).toBe(1);
    else expect(length).toBeGreaterThan(0);
  },
);

test.each(CHANGES)(
  'the regular sync sends what waits in the name of who has done it, while somebody else uses the device: $name',
  async ({ user = 'aino', table, name, make }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const countWaiting = () => site.getDb().countRecords(table);
    const answer = demoSite.fetch.bind(demoSite);
    demoSite.fetch = async (request) => {
      if (`${request.url} ${await request.clone().text()}`.includes(name)) throw new TypeError('The line is gone');
      return answer(request);
    };
    await make(site);
    demoSite.fetch = answer;
    await logIn(demoSite, 'mei');
    expect(await countWaiting()).toBe(1);

    await Promise.all(HANDLERS.map((handler) => handler.execute()));
    const senders = demoSite.received.filter((call) => call.name === name).map((call) => call.user);
    expect([await countWaiting(), senders]).toEqual([0, [user]]);
  },
);

test.each(CHANGES)('what the site has is not told as failed when the device gets full: $name', async (change) => {
  const { user = 'aino', name, make } = change;
  const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
  const db = site.getDb();
  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    const isTold = `${request.url} ${await request.clone().text()}`.includes(name);
    const response = await answer(request);
    if (isTold) {
      const execute = db.execute.bind(db);
      const full = (): Promise<never> => Promise.reject(new CoreError('The device is full'));
      vi.spyOn(db, 'executeBatch').mockImplementation(full);
      vi.spyOn(db, 'execute').mockImplementation((sql, params) =>
        /^\s*SELECT/.test(sql) ? execute(sql, params) : full(),
      );
    }
    return response;
  };
  await make(site);
  expect(demoSite.received.filter((call) => call.name === name)).toHaveLength(1);
});
