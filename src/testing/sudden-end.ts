import { vi } from 'vitest';
import type { DemoSite } from '../../demo-site/site';
import type { SQLiteDBRecordValues } from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME, SYNC_SITE_SCHEMA } from '@/core/services/sync/schema';
import { CoreUtils } from '@/core/services/utils';
import { CORE_SCHEMAS } from '@/core/site-schemas';

/** Tables of which the app has a copy in memory. What waits is never there. */
const CACHED = CORE_SCHEMAS.filter((schema) => schema !== SYNC_SITE_SCHEMA).flatMap(({ tables = [] }) =>
  tables.map(({ name }) => name),
);

interface Call {
  /** The function that tells the site. */
  name: string;
  /** Whether the site still gets the call. The app never hears of it. */
  hasArrived: boolean;
}

interface End {
  /** The tables to which the app has written before it ended. */
  left: string[];
  startAgain(): Promise<void>;
}

/** Does something, as if the system ended the app at the moment when the site is told. */
export async function endWhileSending(
  { demoSite, site }: { demoSite: DemoSite; site: CoreSite },
  { name, hasArrived }: Call,
  act: () => Promise<unknown>,
): Promise<End> {
  const db = site.getDb();
  const tables = (
    await db.getRecordsSql<{ name: string }>(`SELECT name FROM sqlite_master WHERE type = 'table'`)
  ).filter((table) => !table.name.startsWith('sqlite_') && !CACHED.includes(table.name));
  const read = async () =>
    new Map(
      await Promise.all(
        tables.map(async (table) => [table.name, await db.getAllRecords<SQLiteDBRecordValues>(table.name)] as const),
      ),
    );
  const before = await read();
  let kept: Awaited<ReturnType<typeof read>> | undefined;
  const findChanged = (now: typeof before): string[] =>
    [...now]
      .filter(([table, records]) => JSON.stringify(records) !== JSON.stringify(before.get(table)))
      .map(([table]) => table);

  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    const isTold = `${request.url} ${await request.clone().text()}`.includes(name);
    if (!kept && !isTold) return answer(request);
    // the app begins to send at the same time as it keeps the change
    kept ??= await vi.waitFor(async () => {
      const now = await read();
      if (!findChanged(now).length) throw new Error(`The device keeps nothing while ${name} is called`);
      return now;
    });
    if (isTold && hasArrived) await answer(request);
    throw new TypeError('The app has ended');
  };
  await CoreUtils.ignoreErrors(act());
  demoSite.fetch = answer;
  if (!kept) throw new Error(`${name} was not called`);

  const left = kept;
  return {
    left: findChanged(left),
    // what the app has done since then is undone, as it had ended
    async startAgain() {
      for (const [table, records] of left) {
        await db.deleteRecords(table);
        await db.insertRecords(table, records);
      }
      await db.updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
      await CoreSites.migrateSiteSchemas(site);
    },
  };
}

/** Shows a text, and leaves on the device what is there when the app ends with it. */
export function endWhileShowing(show: () => void): void {
  show();
  const notes = { ...localStorage };
  // this page goes on, and no longer has the text in mind
  document.dispatchEvent(new Event('visibilitychange'));
  Object.assign(localStorage, notes);
}
