/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { storeRows } from '@/core/classes/waiting-row';
import { CoreComments } from '@/core/features/comments/services/comments';
import { CORE_COMMENTS_DELETED_TABLE, CORE_COMMENTS_TABLE } from '@/core/features/comments/services/database';
import { CoreCourse } from '@/core/features/course/services/course';
import { MANUAL_COMPLETION_TABLE } from '@/core/features/course/services/database';
import { CORE_RATING_TABLE } from '@/core/features/rating/services/database';
import { CoreRating } from '@/core/features/rating/services/rating';
import { CoreXAPIAgent } from '@/core/features/xapi/classes/agent';
import { CoreXAPIIRI } from '@/core/features/xapi/classes/iri';
import { CORE_XAPI_STATEMENTS_TABLE } from '@/core/features/xapi/services/database';
import { CoreXAPI } from '@/core/features/xapi/services/xapi';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { forumsOf } from '../../demo-site/forums/discussions';
import { findLesson } from '../../demo-site/lessons/lessons';
import { findQuiz } from '../../demo-site/quizzes/quizzes';
import type { DemoSite } from '../../demo-site/site';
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
import { AddonModLesson } from './mod/lesson/services/lesson';
import { AddonModLessonOffline } from './mod/lesson/services/lesson-offline';
import type { AddonModLessonPageWSData } from './mod/lesson/types';
import { ADDON_MOD_QUIZ_ATTEMPTS_TABLE } from './mod/quiz/services/database';
import { AddonModQuiz } from './mod/quiz/services/quiz';
import { AddonModQuizOffline } from './mod/quiz/services/quiz-offline';
import { ADDON_MOD_SCORM_ATTEMPTS_TABLE } from './mod/scorm/services/database';
import { AddonModScorm } from './mod/scorm/services/scorm';
import { AddonModScormOffline } from './mod/scorm/services/scorm-offline';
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
import { getUploadFolder } from './privatefiles/services/uploads';

/**
 * Vite replaces this call when it builds, so the pattern has to be a literal. Being eager, it
 * gives the loaded modules rather than functions that load them, and `SCHEMAS` can be computed at
 * once. There, `flat` opens exported lists of schemas, the `Set` drops a schema that is exported
 * both alone and in a list, and the filter leaves out other exports, such as table names.
 */
const FILES = import.meta.glob<object>(['/src/**/services/**/{database,schema}.ts'], { eager: true });
/** The tables of all features. */
export const SCHEMAS = [
  ...new Set(Object.values(FILES).flatMap((file) => Object.values(file).flat() as unknown[])),
].filter(
  (value): value is CoreSiteSchema =>
    typeof value === 'object' && value !== null && 'version' in value && 'tables' in value,
);
/** They send what waits. */
export const HANDLERS = Object.values(
  import.meta.glob<Record<string, CoreCronHandler>>('/src/**/services/handlers/sync-cron.ts', { eager: true }),
).map((module) => Object.entries(module).find(([key]) => key.endsWith('Handler'))![1]);
/**
 * The course that is handed to the services wherever a change below needs one.
 */
const COURSE = 90;
/**
 * Context level, instance, component, item and area, in the order in which the comment services
 * take them. `as const` makes it a tuple, so it can be spread into their arguments.
 */
const ITEM = ['module', 9203, 'mod_data', 3, 'database_entry'] as const;

/** Something that people do, and that waits on the device when it has not arrived. */
export interface Change {
  /**
   * The account that makes the change: the teacher for notes, ratings, grades, approvals and
   * workshop evaluations.
   */
  user?: string;
  /** Where it waits when it has not arrived. */
  table: string;
  /** The function with which it is sent. */
  name: string;
  /** Whether it adds something, which must not be there twice. */
  adds?: boolean;
  /** The activity in which it is done. */
  cmId?: number;
  /**
   * What people read when the site refuses it, in small letters; their own words by default. Empty if they only see it,
   * as what they have deleted is there again.
   */
  kept?: string;
  /**
   * Makes the change in the current site, so the user has to be logged in. `words` are put where
   * people would write something themselves; entries that have no place for them set `kept`
   * instead. `demoSite` gives direct access to the data of the site, for entries that need to look
   * up or alter it first.
   */
  make(words: string, demoSite: DemoSite): Promise<unknown>;
}

/**
 * Schemas that declare no `unsent` tables add nothing.
 */
export const WAITING_TABLES = SCHEMAS.flatMap(({ unsent = [] }) => unsent);

/**
 * Each entry goes through the service that a page would use, and names the table and the function
 * that belong to it. A table can occur twice with different functions, as for adding and approving
 * database entries, so the table alone does not identify a change. Where an entry passes the id of
 * the activity's instance as a literal, it is `cmId` plus 1000: wiki 10335 belongs to 9335. Both
 * have to be changed together.
 */
export const CHANGES: Change[] = [
  {
    table: ADDON_MOD_FORUM_REPLIES_TABLE,
    name: 'mod_forum_add_discussion_post',
    adds: true,
    cmId: 9046,
    make: (words) => AddonModForum.replyPost(81, 38, 10046, 'Forum', COURSE, 'Re', words, {}, undefined, true),
  },
  {
    table: ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
    name: 'mod_forum_add_discussion',
    adds: true,
    cmId: 9046,
    make: (words) => AddonModForumHelper.addNewDiscussion(10046, 'Forum', COURSE, words, '<p>Text</p>'),
  },
  {
    table: ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
    name: 'mod_glossary_add_entry',
    adds: true,
    cmId: 9323,
    // Waiting on the device is asked for with `allowOffline`. The options also carry `cmId`, as
    // the first argument is the id of the glossary itself.
    make: (words) =>
      AddonModGlossary.addEntry(10323, words, '<p>Text</p>', COURSE, {}, undefined, {
        allowOffline: true,
        cmId: 9323,
      }),
  },
  {
    table: ADDON_MOD_WIKI_NEW_PAGES_TABLE,
    name: 'mod_wiki_new_page',
    adds: true,
    cmId: 9335,
    // The title is fixed and the words are the content, so they are looked for in the text of the
    // page.
    make: (words) => AddonModWiki.newPage('Mine', `<p>${words}</p>`, { subwikiId: 21, wikiId: 10335 }),
  },
  {
    table: ADDON_MOD_CHOICE_RESPONSES_TABLE,
    name: 'mod_choice_submit_choice_response',
    cmId: 9240,
    kept: 'choice “',
    // A choice has options and no text, so the words are not used. `kept` ends with the opening
    // quotation mark, as a name follows it.
    make: () => AddonModChoice.submitResponse(10240, 'Choice', COURSE, [102400]),
  },
  {
    table: ADDON_MOD_SURVEY_ANSWERS_TABLE,
    name: 'mod_survey_submit_answers',
    cmId: 9250,
    // Two answers under different keys, of which just the second can hold the words.
    make: (words) =>
      AddonModSurvey.submitAnswers(10250, 'Survey', COURSE, [
        { key: 'q11', value: '1' },
        { key: 'q0', value: words },
      ]),
  },
  {
    table: ADDON_CALENDAR_OFFLINE_EVENTS_TABLE,
    name: 'core_calendar_submit_create_update_form',
    // No id is passed, as the event is new. The form starts from the defaults, and only the name
    // and the type are replaced.
    make: (words) =>
      AddonCalendar.submitEvent(undefined, toFormData({ ...newEventForm(), name: words, eventtype: 'user' })),
  },
  {
    table: ADDON_CALENDAR_DELETED_EVENTS_TABLE,
    name: 'core_calendar_delete_calendar_events',
    kept: '',
    // There must be an event on the site before it can be deleted. It is therefore created with
    // the online method, which returns its id, and only the deletion is the change that can wait.
    // For the creation the site has to be reachable.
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
    make: (words) => AddonNotes.addNote(17, COURSE, 'personal', words),
  },
  {
    user: 'teacher',
    table: ADDON_NOTES_DELETED_TABLE,
    name: 'core_notes_delete_notes',
    kept: '',
    // As with the event above, the note is first put on the site, and only its deletion can wait.
    // Adding it online gives no note to work with here, so the notes are fetched and the first
    // personal one is deleted. The `!` relies on the note that was just added.
    make: async () => {
      await AddonNotes.addNoteOnline(17, COURSE, 'personal', 'Mine');
      const { personalnotes } = await AddonNotes.getNotes(COURSE, undefined, true, true);
      await AddonNotes.deleteNote(personalnotes![0], COURSE);
    },
  },
  {
    table: ADDON_MESSAGES_CONVERSATION_TABLE,
    name: 'core_message_send_messages_to_conversation',
    adds: true,
    user: 'student',
    make: (words) => AddonMessages.sendMessageToConversation({ id: 3 }, words),
  },
  {
    table: ADDON_MESSAGES_USER_TABLE,
    name: 'core_message_send_instant_messages',
    adds: true,
    make: (words) => AddonMessages.sendMessage(18, words),
  },
  {
    table: CORE_COMMENTS_TABLE,
    name: 'core_comment_add_comments',
    adds: true,
    cmId: 9203,
    // The words come first, then the five parts of `ITEM` in their order.
    make: (words) => CoreComments.addComment(words, ...ITEM),
  },
  {
    table: CORE_COMMENTS_DELETED_TABLE,
    name: 'core_comment_delete_comments',
    cmId: 9203,
    kept: '',
    // The deletion needs the comment as the site returned it, together with the place it belongs
    // to. The tuple is therefore taken apart and its parts are added by name.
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
    cmId: 9045,
    kept: 'ratings',
    // Takes a post that is really in the demo site: one in the first discussion of forum 10045
    // that user 3 has not written. Both `!` rely on the demo site having such a discussion and
    // post. A rating has no text, so the words are not used.
    make: async (_words, demoSite) => {
      const { posts, discussions } = forumsOf(demoSite);
      const discussion = discussions.find(({ forum }) => forum === 10045)!;
      const { id, userid } = posts.find((one) => one.discussion === discussion.id && one.userid !== 3)!;
      await CoreRating.addRating('mod_forum', 'post', 'module', 9045, id, discussion.id, COURSE, 5, 3, userid, 1);
    },
  },
  {
    table: ADDON_MOD_DATA_ENTRIES_TABLE,
    name: 'mod_data_add_entry',
    adds: true,
    cmId: 9203,
    // An entry consists of values for fields, so the fields are fetched first to learn the id of
    // the first one. Values are passed as JSON: the word Hi becomes "Hi" with its quotation marks.
    make: async (words) => {
      const fields = await AddonModData.getFields(10203);
      const items = [{ fieldid: fields[0].id, subfield: '', value: JSON.stringify(words) }];
      return AddonModData.addEntry(10203, -42, COURSE, items, 0, fields);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_DATA_ENTRIES_TABLE,
    name: 'mod_data_approve_entry',
    cmId: 9201,
    kept: 'database “',
    // Approves the first entry that the site returns, so database 10201 must have at least one.
    // Nothing is written here, so the message names the database instead.
    make: async () => {
      const [{ id }] = await AddonModData.fetchAllEntries(10201);
      return AddonModData.approveEntry(10201, id, true, COURSE);
    },
  },
  {
    table: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
    name: 'mod_assign_save_submission',
    cmId: 9000,
    // The status is read first, because saving also takes the time at which the submission was
    // last changed. It is 0 if there is no attempt or submission yet.
    make: async (words) => {
      const { lastattempt } = await AddonModAssign.getSubmissionStatus(10000);
      const text = { onlinetext_editor: { text: `<p>${words}</p>`, format: 1, itemid: 0 } };
      return AddonModAssign.saveSubmission(10000, COURSE, text, true, lastattempt?.submission?.timemodified ?? 0);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_ASSIGN_GRADES_TABLE,
    name: 'mod_assign_submit_grading_form',
    cmId: 9000,
    // The words are the feedback comment, under the name that its editor has in the form. The
    // grade is the same for any words.
    make: (words) => {
      const comment = { assignfeedbackcomments_editor: { text: words, format: 1 } };
      return AddonModAssign.submitGradingForm(10000, 17, COURSE, 70, -1, false, '', false, {}, comment);
    },
  },
  {
    table: ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
    name: 'mod_workshop_add_submission',
    adds: true,
    cmId: 9161,
    make: (words) => AddonModWorkshop.addSubmission(10161, COURSE, words, '<p>Text</p>', 1, undefined, true),
  },
  {
    table: ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
    name: 'mod_workshop_update_assessment',
    cmId: 9163,
    // An assessment can only be filled in with its form, so the first one of this reviewer is
    // fetched along with it. `said` has one comment for each field: a form with three fields gets
    // three times "Good". The words go into the separate text that `prepareAssessmentData` takes
    // after them.
    make: async (words) => {
      const workshop = await AddonModWorkshop.getWorkshop(COURSE, 9163);
      const [{ id, form }] = await AddonModWorkshopHelper.getReviewerAssessments(workshop.id);
      const said = form!.fields.map(() => ({ peercomment: 'Good' }));
      const data = await AddonModWorkshopHelper.prepareAssessmentData(workshop, said, `<p>${words}</p>`, form!, 1);
      await AddonModWorkshop.updateAssessment(workshop.id, id, COURSE, data, undefined, true);
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
    name: 'mod_workshop_evaluate_submission',
    cmId: 9166,
    // The service wants the id of the workshop, which is looked up from the course and `cmId`. The
    // first submission is evaluated, so there must be one.
    make: async (words) => {
      const { id } = await AddonModWorkshop.getWorkshop(COURSE, 9166);
      const [submission] = await AddonModWorkshop.getSubmissions(id);
      await AddonModWorkshop.evaluateSubmission(id, submission.id, COURSE, words, true, '75');
    },
  },
  {
    user: 'teacher',
    table: ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
    name: 'mod_workshop_evaluate_assessment',
    cmId: 9166,
    // Goes one step further than the entry above: from the workshop to its first submission, and
    // from there to that submission's first assessment. Both must exist.
    make: async (words) => {
      const { id } = await AddonModWorkshop.getWorkshop(COURSE, 9166);
      const [submission] = await AddonModWorkshop.getSubmissions(id);
      const [assessment] = await AddonModWorkshop.getSubmissionAssessments(id, submission.id);
      await AddonModWorkshop.evaluateAssessment(id, assessment.id, COURSE, words, 1, '15');
    },
  },
  {
    table: MANUAL_COMPLETION_TABLE,
    name: 'core_completion_update_activity_completion_status_manually',
    cmId: 9371,
    kept: 'what you marked offline',
    // Marking takes no text, so `kept` holds a phrase from the message itself.
    make: () => CoreCourse.markCompletedManually(9371, true, COURSE),
  },
  {
    table: ADDON_MOD_FEEDBACK_RESPONSES_TABLE,
    name: 'mod_feedback_process_page',
    cmId: 9247,
    // The words are the value of the only field that is sent, so its key has to fit a question of
    // this feedback.
    make: (words) => AddonModFeedback.processPage(10247, 0, { textarea_1024700: words }, { courseId: COURSE }),
  },
  {
    table: CORE_XAPI_STATEMENTS_TABLE,
    name: 'core_xapi_statement_post',
    adds: true,
    cmId: 9400,
    kept: '3 out of 3',
    // Builds a statement as an H5P activity would send it: who, about which activity, with which
    // result. The actor comes from the current site, so the login must come first. The score of 3
    // with a maximum of 3 is what people read as "3 out of 3". The list is passed as a JSON
    // string.
    make: async () => {
      const iri = await CoreXAPIIRI.generate(9400, 'activity');
      const actor = CoreXAPIAgent.createFromSite(CoreSites.getRequiredCurrentSite()).getData();
      const result = { score: { raw: 3, max: 3 }, completion: true };
      const statements = JSON.stringify([{ actor, object: { id: iri }, result }]);
      await CoreXAPI.postStatements(9400, 'mod_h5pactivity', statements, { courseId: COURSE });
    },
  },
];

/** The same for what players and dialogs keep by themselves. */
export const PLAYED_CHANGES: Change[] = [
  {
    table: ADDON_PRIVATEFILES_UPLOADS_TABLE,
    name: 'core_user_add_user_private_files',
    // An upload is a file and a row that belong together: the folder is derived from 5, which is
    // also `begun` in the row, and the file name is the same in both. Change them only together.
    // The file is written first, so the row does not point to nothing. The words become a file
    // name and must be valid as one.
    make: async (words) => {
      const site = CoreSites.getRequiredCurrentSite();
      await CoreFile.writeFile(`${getUploadFolder(5, site.getId())}/${words}.txt`, 'Mine');
      // `since` is in whole seconds, while `Date.now()` counts milliseconds: 5999 becomes 5.
      const upload = { begun: 5, name: `${words}.txt`, since: Math.floor(Date.now() / 1000) };
      await site.getDb().insertRecord(ADDON_PRIVATEFILES_UPLOADS_TABLE, upload);
    },
  },
  {
    table: ADDON_MOD_QUIZ_ATTEMPTS_TABLE,
    name: 'mod_quiz_process_attempt',
    cmId: 9083,
    make: async (words, demoSite) => {
      // Gives the quiz a single page with these two questions. This has to happen before the
      // attempt is started from it.
      findQuiz(demoSite, ({ id }) => id === 9083).pages = [['report', 'beam']];
      const quiz = await AddonModQuiz.getQuiz(COURSE, 9083);
      // Starting needs the site, while the answers are afterwards written straight to the device
      // with `storeRows`.
      const attempt = await AddonModQuiz.startAttempt(quiz.id, { confirmdatasaved: '1' });
      const answers = Object.entries({ answer: `<p>${words}</p>`, answerformat: '1', ':sequencecheck': '1' });
      // Adds the prefix that fields have in an attempt, here for slot 1: with the unique id 7,
      // `answer` becomes `q7:1_answer` and `:sequencecheck` becomes `q7:1_:sequencecheck`.
      const named = Object.fromEntries(answers.map(([field, value]) => [`q${attempt.uniqueid}:1_${field}`, value]));
      await storeRows(await AddonModQuizOffline.toRows(quiz, attempt, named, true, CoreSites.getCurrentSiteId()));
    },
  },
  {
    table: ADDON_MOD_LESSON_PAGE_ATTEMPTS_TABLE,
    name: 'mod_lesson_process_page',
    cmId: 9120,
    // The retake is launched first, then the answer is stored for it by the offline service,
    // without trying to send it. The essay page is found by its title, so renaming it in the demo
    // site breaks this entry.
    make: async (words, demoSite) => {
      const lesson = findLesson(demoSite, ({ id }) => id === 9120);
      await AddonModLesson.launchRetake(lesson.id);
      const essay = lesson.pages.find(({ title }) => title === 'In your own words')!;
      // Only these three properties are filled in; the cast hides that the rest of the type is
      // absent.
      const page = { id: essay.id, type: 0, qtype: 10 } as AddonModLessonPageWSData;
      const answer = { 'answer[text]': words, 'answer[format]': 1 };
      await AddonModLessonOffline.processPage(lesson.id, COURSE, 0, page, answer, lesson.pages[0].id);
    },
  },
  {
    table: ADDON_MOD_SCORM_ATTEMPTS_TABLE,
    name: 'mod_scorm_insert_scorm_tracks',
    cmId: 9280,
    kept: 'scorm package “',
    // The attempt is created before its tracks are saved, and both calls name attempt 1, as the
    // tracks belong to it. The first SCO with a `launch` value is used, since one without it has
    // nothing to open. The words are stored as the learner's comment, but the message names the
    // package, so `kept` is set.
    make: async (words, demoSite) => {
      const scorm = await AddonModScorm.getScorm(COURSE, 9280, {
        moduleUrl: `${demoSite.url}/mod/scorm/view.php?id=9280`,
      });
      const sco = (await AddonModScorm.getScos(scorm.id)).find(({ launch }) => launch)!;
      await AddonModScormOffline.createNewAttempt(scorm, 1, {});
      await AddonModScormOffline.saveTracks(scorm, sco.id, 1, [{ element: 'cmi.comments', value: words }], {});
    },
  },
];
