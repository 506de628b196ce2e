/// <reference types="vite/types/importMeta.d.ts" />
// declares the function that finds files
import { beforeEach, describe, expect, it } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreCourseSync } from '@/core/features/course/services/course-sync';
import { QUESTION_SCHEMA } from '@/core/features/question/services/database';
import { CORE_RATING_SCHEMA } from '@/core/features/rating/services/database';
import type { CoreCourseModulePrefetchHandler } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CORE_XAPI_SCHEMA } from '@/core/features/xapi/services/database';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { type CoreSyncRecord, SYNC_TABLE_NAME } from '@/core/services/sync/schema';
import { useLoggedInSite } from '@/testing/demo-site';
import type { DemoSite } from '../../../demo-site/site';

const COURSE = 90;
/**
 * An id that stands for an activity the site no longer has.
 */
const DELETED = 99999;
/** Does for whatever a column holds: words, answers, or names of files. */
const TEXT = '[{"key":"q11","value":"1"}]';

const SHARED_SCHEMAS = [...COURSE_SCHEMAS, CORE_RATING_SCHEMA, QUESTION_SCHEMA, CORE_XAPI_SCHEMA];
/**
 * Collects the schemas among the exports of a module. `flat` is there because an export may be an
 * array of schemas, and the check for `tables` drops constants and functions.
 */
const schemasIn = (module: object): CoreSiteSchema[] =>
  Object.values(module)
    .flat()
    .filter((value): value is CoreSiteSchema => typeof value === 'object' && value !== null && 'tables' in value);
/**
 * Eager, because `describe.each` needs the complete list of types while the tests are being
 * collected, when nothing can be awaited.
 */
const DATABASES = import.meta.glob<object>('./*/services/database.ts', { eager: true });
const HANDLERS = import.meta.glob<object>('./*/services/handlers/sync-cron.ts', { eager: true });
const PREFETCH_HANDLERS = import.meta.glob<object>('./*/services/handlers/prefetch.ts', { eager: true });
/**
 * Takes the first export whose name ends in "Handler". In the prefetch file of URL activities that
 * is `AddonModUrlPrefetchHandler`, not the class `AddonModUrlPrefetchHandlerService`.
 */
const findHandler = <T>(module: object): T =>
  Object.entries(module).find(([name]) => name.endsWith('Handler'))![1] as T;

/** All types of activities that keep work on the device. */
const TYPES = Object.entries(HANDLERS).map(([path, module]) => {
  // "./wiki/services/handlers/sync-cron.ts" splits into ".", "wiki" and so on, so the second part
  // is the type.
  const [, type] = path.split('/');
  const handler = findHandler<CoreCronHandler>(module);
  // A type with a sync handler needs a services/database.ts as well: without one, `Object.values`
  // throws and no test of this file is collected.
  const own = schemasIn(DATABASES[`./${type}/services/database.ts`]);
  // This type also keeps work in the shared xAPI tables, which its own folder doesn't declare.
  const schemas = type === 'h5pactivity' ? [CORE_XAPI_SCHEMA, ...own] : own;
  return { type, handler, schemas };
});

describe.each(TYPES)('what waits for the type $type', ({ type, handler, schemas }) => {
  // Only tables that a schema lists as `unsent` count as waiting work. A new table that is listed
  // there is tested without a change here.
  const tables = schemas.flatMap(({ tables: all = [], unsent = [] }) =>
    all.filter(({ name }) => unsent.includes(name)),
  );
  let demoSite: DemoSite, site: CoreSite;

  beforeEach(async () => {
    ({ demoSite, site } = await useLoggedInSite('aino', { schemas: [...SHARED_SCHEMAS, ...schemas] }));
  });

  /** Something in each table. */
  async function keep(id: number): Promise<void> {
    // Values for columns whose content matters to a sync. The id goes into every column that may
    // point to the activity, as the types use different ones. Other columns get `TEXT` or 1,
    // depending on their type.
    const known: SQLiteDBRecordValues = {
      courseid: COURSE,
      userid: site.getUserId(),
      [`${type}id`]: id,
      contextid: id,
      itemid: id,
      sent: null,
      sentat: null,
      statements: '[{"actor":{}}]',
      options: '{}',
    };
    for (const { name, columns } of tables) {
      await site
        .getDb()
        .insertRecord(
          name,
          Object.fromEntries(
            columns.map((column) => [
              column.name,
              column.name in known ? known[column.name] : column.type === 'TEXT' ? TEXT : 1,
            ]),
          ),
        );
    }
  }
  /** The activity of the type in the course. */
  const getModule = () => {
    // Returns the demo site's own objects, not copies, so a test can change the course as the site
    // sees it.
    const course = demoSite.courses.find(({ id }) => id === COURSE)!;
    const found = course.sections.flatMap(({ modules }) => modules).find(({ modname }) => modname === type);
    if (!found) throw new Error(`Course ${COURSE} of the demo site has no activity of the type "${type}"`);
    return { course, module: found };
  };
  // Counts in the order of `tables`, so the result can be compared with an array made from them.
  const countWaiting = () => Promise.all(tables.map(({ name }) => site.getDb().countRecords(name)));

  it('goes to the refused work when the activity was deleted', async () => {
    await keep(DELETED);
    await handler.execute(site.getId(), true);
    // Nothing may stay in the tables, or each later sync would try the same work again.
    expect(await countWaiting()).toEqual(tables.map(() => 0));
    const refused = await CoreRefusedWork.getAll();
    expect(refused.length, 'what `getTexts` of the sync keeps of the refused work').toBeGreaterThan(0);
    // The user has to learn of it in the course: each refused piece of work must have its warning
    // there.
    expect(await CoreCourseSync.getSyncWarnings(COURSE)).toEqual(
      expect.arrayContaining(refused.map(({ warning }) => warning)),
    );
  });

  it('waits while the user is off the course, and he is told so', async () => {
    const { course, module } = getModule();
    // Takes the user off the course on the site's side, while the activity still exists.
    course.students = course.students.filter((name) => name !== 'aino');
    // `keep` writes one number into all id columns. For h5pactivity it must be the course module
    // id, for the others the id of the instance.
    await keep(type === 'h5pactivity' ? module.id : module.instance!);
    await expect(handler.execute(site.getId(), true)).rejects.toThrow('Your work is kept on this device');
    // One row was put in each table, and each must still be there: losing access for a while must
    // not cost any work.
    expect(await countWaiting()).toEqual(tables.map(() => 1));
    expect(await CoreRefusedWork.getAll()).toEqual([]);
  });

  // these two only sync what is stored
  it.skipIf(['h5pactivity', 'wiki'].includes(type))('has a time of its last sync, if nothing waits, too', async () => {
    const prefetch = findHandler<CoreCourseModulePrefetchHandler>(
      PREFETCH_HANDLERS[`./${type}/services/handlers/prefetch.ts`],
    );
    // Nothing was kept before this call, so a time can't come from sending something. The sync has
    // to store it even with empty tables.
    await prefetch.sync!(getModule().module as unknown as CoreCourseModuleData, COURSE, site.getId());
    const records = await site.getDb().getRecords<CoreSyncRecord>(SYNC_TABLE_NAME);
    expect(records.filter(({ time }) => time)).not.toEqual([]);
  });
});
