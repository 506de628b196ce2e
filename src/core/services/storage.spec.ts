/*
 * Tests storing values in the app's database and in those of sites. The second test uses two
 * databases for one account id, which shows from where a value was read.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreApp } from '@/core/services/app';
import { CoreDB } from '@/core/services/db';
import { CoreStorage } from '@/core/services/storage';
import { CoreEvents } from '@/core/singletons/events';
import { useDatabases } from '@/testing/databases';
import { STORAGE_SCHEMA, STORAGE_TABLE_NAME } from './storage/schema';

describe('CoreStorage', () => {
  beforeEach(() => useDatabases());

  it('keeps values of any shape', async () => {
    expect(await CoreStorage.get('missing')).toBeNull();
    expect(await CoreStorage.get('missing', 5)).toBe(5);
    await CoreStorage.set('list', { a: [1, 2] });
    expect(await CoreStorage.get('list')).toEqual({ a: [1, 2] });
    expect(await CoreStorage.getFromDB('list')).toEqual({ a: [1, 2] });
    expect(await CoreStorage.has('list')).toBe(true);
    await CoreStorage.remove('list');
    expect(await CoreStorage.has('list')).toBe(false);

    // Written past the storage, as `set` always produces valid JSON.
    await CoreApp.getDB().insertRecord(STORAGE_TABLE_NAME, { key: 'broken', value: '{' });
    expect(await CoreStorage.getFromDB('broken', 'default')).toBe('default');
  });

  it('keeps the values of a site as long as the account exists', async () => {
    // Each of these sites has the same id but its own database.
    const makeSite = async (database: string): Promise<CoreSite> => {
      const db = CoreDB.getDB(database);
      await db.createTablesFromSchema(STORAGE_SCHEMA.tables!);
      return { getId: () => 'ada', getDb: () => db } as CoreSite;
    };
    const first = CoreStorage.forSite(await makeSite('first'));
    const again = CoreStorage.forSite(await makeSite('second'));
    await first.set('time', 1);
    // The second database is still empty. The value is found because the id already has a storage,
    // which uses the first database.
    expect(await again.get('time')).toBe(1);

    // Makes the service forget that storage, so the next one opens the second database, where
    // nothing was ever stored.
    CoreEvents.trigger(CoreEvents.SITE_DELETED, {} as CoreSite, 'ada');
    expect(await CoreStorage.forSite(await makeSite('second')).get('time')).toBeNull();
  });
});
