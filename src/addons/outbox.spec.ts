/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import { expect, test } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreRating } from '@/core/features/rating/services/rating';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreUtils } from '@/core/services/utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { AddonCalendar } from './calendar/services/calendar';
import { AddonModAssign } from './mod/assign/services/assign';
import { AddonModChoice } from './mod/choice/services/choice';
import { AddonModData } from './mod/data/services/data';
import { AddonModFeedback } from './mod/feedback/services/feedback';
import { AddonModForum } from './mod/forum/services/forum';
import { AddonModGlossary } from './mod/glossary/services/glossary';
import { AddonModSurvey } from './mod/survey/services/survey';
import { AddonModWiki } from './mod/wiki/services/wiki';
import { AddonModWorkshop } from './mod/workshop/services/workshop';
import { AddonNotes } from './notes/services/notes';

const FILES = import.meta.glob<object>(['/src/**/services/**/{database,schema}.ts'], { eager: true });
const SCHEMAS = [...new Set(Object.values(FILES).flatMap((file) => Object.values(file).flat() as unknown[]))].filter(
  (value): value is CoreSiteSchema =>
    typeof value === 'object' && value !== null && 'version' in value && 'tables' in value,
);
const HANDLERS = import.meta.glob<Record<string, CoreCronHandler>>('/src/**/services/handlers/sync-cron.ts', {
  eager: true,
});
const COURSE = 90;

interface Change {
  user?: string;
  /** The function with which it is sent. */
  name: string;
  /** The feature that sends what waits. */
  feature: string;
  make(): Promise<unknown>;
}

const CHANGES: Change[] = [
  {
    name: 'mod_forum_add_discussion_post',
    feature: 'forum',
    make: () => AddonModForum.replyPost(81, 38, 10046, 'Forum', COURSE, 'Re', '<p>Mine</p>', {}, undefined, true),
  },
  {
    name: 'mod_glossary_add_entry',
    feature: 'glossary',
    make: () =>
      AddonModGlossary.addEntry(10323, 'Mine', '<p>Text</p>', COURSE, {}, undefined, {
        allowOffline: true,
        cmId: 9323,
      }),
  },
  {
    name: 'mod_wiki_new_page',
    feature: 'wiki',
    make: () => AddonModWiki.newPage('Mine', '<p>Text</p>', { subwikiId: 21, wikiId: 10335 }),
  },
  {
    name: 'mod_choice_submit_choice_response',
    feature: 'choice',
    make: () => AddonModChoice.submitResponse(10240, 'Choice', COURSE, [102400]),
  },
  {
    name: 'mod_survey_submit_answers',
    feature: 'survey',
    make: () => AddonModSurvey.submitAnswers(10250, 'Survey', COURSE, [{ key: 'q11', value: '1' }]),
  },
  {
    name: 'core_calendar_submit_create_update_form',
    feature: 'calendar',
    make: () =>
      AddonCalendar.submitEvent(undefined, {
        name: 'Mine',
        eventtype: 'user',
        timestart: Math.floor(Date.now() / 1000) + 3600,
        description: { text: '', format: 1, itemid: 0 },
        location: '',
        duration: 0,
        repeat: false,
      } as never),
  },
  {
    user: 'teacher',
    name: 'core_notes_create_notes',
    feature: 'notes',
    make: () => AddonNotes.addNote(17, COURSE, 'personal', 'Mine'),
  },
  {
    user: 'teacher',
    name: 'core_rating_add_rating',
    feature: 'forum',
    make: () => CoreRating.addRating('mod_forum', 'post', 'module', 212, 7, 3, 2, 5, 3, 3, 1),
  },
  {
    name: 'mod_data_add_entry',
    feature: 'data',
    make: async () => {
      const fields = await AddonModData.getFields(10203);
      const items = [{ fieldid: fields[0].id, subfield: '', value: '"Mine"' }];
      return AddonModData.addEntry(10203, -42, COURSE, items, 0, fields);
    },
  },
  {
    name: 'mod_assign_save_submission',
    feature: 'assign',
    make: async () => {
      const { lastattempt } = await AddonModAssign.getSubmissionStatus(10000);
      const text = { onlinetext_editor: { text: '<p>Mine</p>', format: 1, itemid: 0 } };
      return AddonModAssign.saveSubmission(10000, COURSE, text, true, lastattempt?.submission?.timemodified ?? 0);
    },
  },
  {
    name: 'mod_workshop_add_submission',
    feature: 'workshop',
    make: () => AddonModWorkshop.addSubmission(10161, COURSE, 'Mine', '<p>Text</p>', 1, undefined, true),
  },
  {
    user: 'teacher',
    name: 'mod_assign_submit_grading_form',
    feature: 'assign',
    make: () => AddonModAssign.submitGradingForm(10000, 17, COURSE, 70, -1, false, '', false, {}, {}),
  },
  {
    user: 'teacher',
    name: 'mod_data_approve_entry',
    feature: 'data',
    make: async () => {
      const [{ id }] = await AddonModData.fetchAllEntries(10201);
      return AddonModData.approveEntry(10201, id, true, COURSE);
    },
  },
  {
    name: 'core_completion_update_activity_completion_status_manually',
    feature: 'course',
    make: () => CoreCourse.markCompletedManually(9371, true, COURSE),
  },
  {
    name: 'mod_feedback_process_page',
    feature: 'feedback',
    make: () => AddonModFeedback.processPage(10247, 0, { textarea_1024700: 'Mine' }, { courseId: COURSE }),
  },
];

test.each(CHANGES.flatMap((change) => [true, false].map((hasArrived) => ({ ...change, hasArrived }))))(
  'nothing is lost or refused when the app ends while it sends: $name, has arrived: $hasArrived',
  async ({ user = 'aino', name, feature, make, hasArrived }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const db = site.getDb();
    const countWaiting = async () => {
      const tables = SCHEMAS.flatMap(({ unsent = [] }) => unsent);
      const counts = await Promise.all(tables.map(async (table) => [table, await db.countRecords(table)] as const));
      return Object.fromEntries(counts.filter(([, count]) => count > 0));
    };
    const startAgain = endWhileSending(site);
    if (!hasArrived) demoSite.failNext('nope', { functionName: name });
    await CoreUtils.ignoreErrors(make());
    // no page shows it meanwhile, and no sync sends it
    expect(await countWaiting()).toEqual({ [OUTBOX_TABLE_NAME]: 1 });

    await startAgain();
    const waiting = await countWaiting();
    expect([Object.values(waiting), waiting[OUTBOX_TABLE_NAME]]).toEqual([[1], undefined]);

    const [, module] = Object.entries(HANDLERS).find(([path]) => path.includes(`/${feature}/`))!;
    await Object.entries(module)
      .find(([key]) => key.endsWith('Handler'))![1]
      .execute(site.getId(), true);
    expect([await countWaiting(), await CoreRefusedWork.getAll()]).toEqual([{}, []]);
    const { length } = demoSite.received.filter((call) => call.name === name);
    expect(length).toBeGreaterThan(hasArrived ? 0 : 1);
  },
);
