import { expect, test } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import { USER_OFFLINE_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_CALENDAR_OFFLINE_SCHEMA } from './calendar/services/database';
import { AddonModDataOfflineDbSchema } from './mod/data/services/database';
import { ADDON_MOD_FORUM_SCHEMA } from './mod/forum/services/database';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA } from './mod/glossary/services/database';
import { ADDON_MOD_LESSON_SCHEMAS } from './mod/lesson/services/database';
import { ADDON_MOD_SURVEY_SCHEMA } from './mod/survey/services/database';
import { ADDON_MOD_WIKI_SCHEMA } from './mod/wiki/services/database';
import { ADDON_MOD_WORKSHOP_SCHEMA } from './mod/workshop/services/database';
import { ADDON_NOTES_OFFLINE_SCHEMA } from './notes/services/database';

const [, LESSON] = ADDON_MOD_LESSON_SCHEMAS;

/** The schema as it was, with the tables that have got columns since. */
const before = (schema: CoreSiteSchema, version: number, changed: string[], added: string[]): CoreSiteSchema => ({
  ...schema,
  version,
  tables: schema.tables?.map((table) => (
    changed.includes(table.name) ? { ...table, columns: table.columns.filter(({ name }) => !added.includes(name)) } : table
  )),
});
const tablesOf = ({ tables }: CoreSiteSchema, count?: number): string[] => tables!.slice(0, count).map(({ name }) => name);

test.each([
  ['lessons, at first', LESSON, 1, tablesOf(LESSON), ['sentat']],
  ['lessons', LESSON, 2, tablesOf(LESSON, 1), ['sentat']],
  ['databases, at first', AddonModDataOfflineDbSchema, 1, tablesOf(AddonModDataOfflineDbSchema), ['sentat', 'sent']],
  ['databases', AddonModDataOfflineDbSchema, 2, tablesOf(AddonModDataOfflineDbSchema), ['sent']],
  ['surveys', ADDON_MOD_SURVEY_SCHEMA, 1, tablesOf(ADDON_MOD_SURVEY_SCHEMA, 1), ['sentat']],
  ['forums', ADDON_MOD_FORUM_SCHEMA, 1, tablesOf(ADDON_MOD_FORUM_SCHEMA), ['sent']],
  ['glossaries', ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, 1, tablesOf(ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA), ['sent']],
  ['wikis', ADDON_MOD_WIKI_SCHEMA, 1, tablesOf(ADDON_MOD_WIKI_SCHEMA), ['sent']],
  ['workshops', ADDON_MOD_WORKSHOP_SCHEMA, 1, tablesOf(ADDON_MOD_WORKSHOP_SCHEMA, 1), ['sent']],
  ['notes', ADDON_NOTES_OFFLINE_SCHEMA, 2, tablesOf(ADDON_NOTES_OFFLINE_SCHEMA, 1), ['sent']],
  ['preferences', USER_OFFLINE_SITE_SCHEMA, 1, tablesOf(USER_OFFLINE_SITE_SCHEMA), ['sent']],
  ['the calendar', ADDON_CALENDAR_OFFLINE_SCHEMA, 1, tablesOf(ADDON_CALENDAR_OFFLINE_SCHEMA, 1), ['sent']],
])('an update keeps what waits of %s, also when the app was ended in the middle of one', async (_, schema, version, changed, added) => {
  const stored = before(schema, version, changed, added);
  const { site } = await useLoggedInSite('student', { schemas: [stored] });
  const db = site.getDb();
  const rows = stored.tables!.map(({ name, columns }) => ({
    name, row: Object.fromEntries(columns.filter((column) => !added.includes(column.name)).map((column) => [column.name, column.type === 'TEXT' ? 'x' : 1])),
  }));
  for (const { name, row } of rows) await db.insertRecord(name, { ...row });
  await db.execute(`ALTER TABLE ${changed[0]} ADD COLUMN ${added[0]}`); // as far as the update has come

  Object.assign(stored, schema);
  await CoreSites.migrateSiteSchemas(site);
  for (const [index, { name, row }] of rows.entries()) {
    const isNew = schema.tables![index].columns.filter((column) => added.includes(column.name)).map((column) => [column.name, null]);
    expect(await db.getRecords(name)).toEqual([{ ...row, ...Object.fromEntries(isNew) as object }]);
  }
});
