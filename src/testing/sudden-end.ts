import { vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';

/**
 * From now on, the app never comes to clearing its outbox, as if the system had ended it while it was sending. Answers
 * what starts it again.
 */
export function endWhileSending(site: CoreSite): () => Promise<void> {
  const db = site.getDb();
  const remove = db.deleteRecords.bind(db);
  vi.spyOn(db, 'deleteRecords').mockImplementation((table, conditions) =>
    table === OUTBOX_TABLE_NAME ? Promise.resolve(0) : remove(table, conditions),
  );
  return async () => {
    await db.updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
    await CoreSites.migrateSiteSchemas(site);
  };
}
