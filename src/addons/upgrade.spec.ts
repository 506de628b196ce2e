/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import { expect, test } from 'vitest';
import type {
  CoreSiteSchema,
  SQLiteDBColumnSchema as Column,
  SQLiteDBTableSchema,
} from '@/core/classes/database/schema';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';

/**
 * Loaded eagerly, because `test.each` needs the list while this file is being read. A schema is
 * found if its file is called `database.ts` or `schema.ts` and lies somewhere below a `services`
 * folder.
 */
const FILES = import.meta.glob<object>(['/src/**/services/**/{database,schema}.ts'], { eager: true });
/**
 * An export may be one schema or a list of them, hence `flat`. The set keeps a schema that is
 * exported twice from being tested twice, and the filter drops exports of other kinds.
 */
const SCHEMAS = [...new Set(Object.values(FILES).flatMap((file) => Object.values(file).flat() as unknown[]))].filter(
  (value): value is CoreSiteSchema =>
    typeof value === 'object' && value !== null && 'version' in value && 'tables' in value,
);

/** Whether a table must have had a column from the start: SQLite can't add it to a table that has rows. */
const isOriginal = ({ primaryKeys, columns: [first] }: SQLiteDBTableSchema, column: Column): boolean =>
  column === first ||
  !!column.primaryKey ||
  !!primaryKeys?.includes(column.name) ||
  (!!column.notNull && column.default === undefined);

// Each schema is cut down to its original columns, filled with a row, left half updated and then
// migrated to its full form.
test.each(SCHEMAS.map((schema) => [schema.name, schema] as const))(
  'an update keeps what waits, and adds columns: %s',
  async (_, schema) => {
    const { tables = [] } = schema;
    // Starts at version 1, so that the version 2 set below counts as newer, whatever number the
    // real schema has.
    const stored = {
      name: schema.name,
      version: 1,
      tables: tables.map((table) => ({
        ...table,
        columns: table.columns.filter((column) => isOriginal(table, column)),
      })),
    };
    const { site } = await useLoggedInSite('student', { schemas: [stored] });
    const db = site.getDb();
    // Gives no column null, so the row also satisfies those that are `notNull`.
    const valueOf = ({ type }: Column): string | number => (type === 'TEXT' ? 'x' : 1);
    const recordOf = (columns: Column[], value: (column: Column) => string | number | null) =>
      Object.fromEntries(columns.map((column) => [column.name, value(column)]));
    // The row is what the update must keep. It also matters for the columns: adding one to an
    // empty table would prove less.
    for (const { name, columns } of stored.tables) await db.insertRecord(name, recordOf(columns, valueOf));
    // Takes the second column, since the first counts as original. The schema needs a table with
    // two columns or more, or this throws.
    const [
      {
        name: first,
        columns: [, added],
      },
    ] = tables;
    // The stored version is still 1, so the migration runs in full and meets a column that is
    // there already.
    await db.addColumn(first, added.name, added.type ?? ''); // the app was ended in the middle of an update

    // Changes the object that the site was given, instead of making another. The last argument
    // wins: without `migrate`, the new columns can't come from the schema's own migration code.
    Object.assign(stored, schema, { version: 2, migrate: undefined });
    await CoreSites.migrateSiteSchemas(site);
    for (const table of tables) {
      const [row] = await db.getRecords(table.name);
      // Original columns keep what was inserted, such as 'x' for a text; an added one has its
      // default, or null without one.
      expect(row).toEqual(
        recordOf(table.columns, (column) => (isOriginal(table, column) ? valueOf(column) : (column.default ?? null))),
      );
    }
  },
);

/**
 * How many columns each version has. Who adds one raises the version, or no device gets it that has the tables already:
 * so a number must never change here without the version before it.
 */
const COLUMNS: Record<string, number> = {
  'AddonCalendarOfflineProvider 3': 26,
  'AddonCalendarProvider 6': 37,
  'AddonMessagesOfflineProvider 2': 14,
  'AddonModAssignOfflineProvider 2': 21,
  'AddonModBookProvider 1': 2,
  'AddonModChoiceOfflineProvider 1': 7,
  'AddonModDataOfflineProvider 3': 9,
  'AddonModFeedbackOfflineProvider 2': 7,
  'AddonModForumOfflineProvider 2': 21,
  'AddonModGlossaryOfflineProvider 2': 10,
  'AddonModGlossaryProvider 1': 3,
  'AddonModH5PActivityPlaybackProvider 1': 3,
  'AddonModLessonOfflineProvider 4': 21,
  'AddonModLessonProvider 1': 3,
  'AddonModLessonSyncProvider 1': 4,
  'AddonModQuizAccessPasswordHandler 1': 3,
  'AddonModQuizOfflineProvider 2': 10,
  'AddonModQuizSyncProvider 1': 2,
  'AddonModScormOfflineProvider 2': 23,
  'AddonModSurveyOfflineProvider 2': 7,
  'AddonModWikiOfflineProvider 2': 12,
  'AddonModWorkshopOfflineProvider 2': 28,
  'AddonNotesOfflineProvider 4': 12,
  'AddonPrivateFilesUploads 1': 3,
  'AddonPushNotificationsProvider 2': 8,
  'CoreCommentsOfflineProvider 3': 16,
  'CoreCourseLogHelperProvider 1': 5,
  'CoreCourseOfflineProvider 1': 5,
  'CoreCourseProvider 2': 10,
  'CoreCourseUpdatesChecksSiteSchema 1': 2,
  'CoreFilepoolProvider 1': 22,
  'CoreH5PProvider 1': 37,
  'CoreLocalNotificationsProvider 1': 6,
  'CorePackageResultsService 1': 4,
  'CorePushNotificationsProvider 1': 7,
  'CoreQuestionProvider 2': 13,
  'CoreRatingOfflineProvider 1': 11,
  'CoreRemindersService 1': 8,
  'CoreSitesProvider 1': 13,
  'CoreStorageService 1': 2,
  'CoreSyncProvider 3': 10,
  'CoreUserOfflineProvider 2': 4,
  'CoreUserProvider 1': 3,
  'CoreXAPIOfflineProvider 2': 17,
};

// A column added to version 3 of a schema changes the number under the same key, so the comparison
// fails. A new schema or version fails too, until it is listed.
test('new columns come with a new version', () => {
  // Sums the columns over the tables of a schema: two tables with 4 and 6 columns count as 10.
  const counts = SCHEMAS.map(({ name, version, tables = [] }) => [
    `${name} ${version}`,
    tables.flatMap(({ columns }) => columns).length,
  ]);
  expect(Object.fromEntries(counts), 'the list above has to say the same').toEqual(COLUMNS);
});
