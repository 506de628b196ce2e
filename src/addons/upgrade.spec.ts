import { expect, test } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModDataOfflineDbSchema } from './mod/data/services/database';
import { ADDON_MOD_LESSON_SCHEMAS } from './mod/lesson/services/database';
import { ADDON_MOD_SURVEY_SCHEMA } from './mod/survey/services/database';

const ADDED = 'sentat';
const [, LESSON] = ADDON_MOD_LESSON_SCHEMAS;

/** The schema as it was, with the tables that have got a column since. */
const before = (schema: CoreSiteSchema, version: number, changed: string[]): CoreSiteSchema => ({
  ...schema,
  version,
  tables: schema.tables?.map((table) => (
    changed.includes(table.name) ? { ...table, columns: table.columns.filter(({ name }) => name !== ADDED) } : table
  )),
});

test.each([
  ['lessons, at first', LESSON, 1, LESSON.tables!.map(({ name }) => name)],
  ['lessons', LESSON, 2, [LESSON.tables![0].name]],
  ['databases', AddonModDataOfflineDbSchema, 1, [AddonModDataOfflineDbSchema.tables![0].name]],
  ['surveys', ADDON_MOD_SURVEY_SCHEMA, 1, [ADDON_MOD_SURVEY_SCHEMA.tables![0].name]],
])('an update keeps what waits of %s, also when the app was ended in the middle of one', async (_, schema, version, changed) => {
  const stored = before(schema, version, changed);
  const { site } = await useLoggedInSite('student', { schemas: [stored] });
  const db = site.getDb();
  const rows = stored.tables!.map(({ name, columns }) => ({
    name, row: Object.fromEntries(columns.filter((column) => column.name !== ADDED).map((column) => [column.name, column.type === 'TEXT' ? 'x' : 1])),
  }));
  for (const { name, row } of rows) await db.insertRecord(name, { ...row });
  await db.execute(`ALTER TABLE ${changed[0]} ADD COLUMN ${ADDED} INTEGER`); // as far as the update has come

  Object.assign(stored, schema);
  await CoreSites.migrateSiteSchemas(site);
  for (const { name, row } of rows) expect(await db.getRecords(name)).toEqual([{ ...row, [ADDED]: null }]);
});
