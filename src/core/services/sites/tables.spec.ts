/*
 * Runs the table handling of `CoreSites` against the database of a logged-in demo site, and judges
 * it by the rows, versions and calls that result. The tests share the `notes` schema, which they
 * vary by version and steps to act out an installation, an update or an interrupted update.
 * Schemas reach the site in two ways: through the `schemas` option at login, or through
 * `registerSiteSchema` once a site is current.
 */
import { describe, expect, it, vi } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreSiteConfigDBRecord } from '@/core/classes/site/types';
import { CoreSites } from '@/core/services/sites';
import { logIn, useLoggedInSite } from '@/testing/demo-site';

/**
 * `steps` is spread last, so a list given there replaces the default one as a whole. A test that
 * adds a column therefore has to repeat the existing columns.
 */
const notes = (version: number, steps: Partial<CoreSiteSchema> = {}): CoreSiteSchema => ({
  name: 'Notes',
  version,
  canBeCleared: ['notes'],
  tables: [{ name: 'notes', columns: [{ name: 'id', type: 'INTEGER', primaryKey: true }] }],
  ...steps,
});

describe('tables of a site', () => {
  it('installs a schema once, then migrates it, and tries again after a failure', async () => {
    const install = vi.fn();
    const schema = notes(1, { install });
    const { site } = await useLoggedInSite('student', { schemas: [schema] });
    expect(install).toHaveBeenCalledExactlyOnceWith(site.getDb(), site.id);

    const migrate = vi.fn().mockRejectedValueOnce(new Error('Full'));
    // Changes the very object that was handed over at login, so the next migration sees version 3
    // where 1 is stored, without a new registration.
    Object.assign(schema, { version: 3, migrate });
    await expect(CoreSites.migrateSiteSchemas(site)).rejects.toThrow('Full');
    // The two simultaneous calls share one migration, and the call after them finds version 3
    // stored. Together with the failed attempt, `migrate` is thus called twice and not four times.
    await Promise.all([CoreSites.migrateSiteSchemas(site), CoreSites.migrateSiteSchemas(site)]);
    await CoreSites.migrateSiteSchemas(site);
    expect(install).toHaveBeenCalledOnce();
    expect(migrate.mock.calls).toEqual([
      [site.getDb(), 1, site.id],
      [site.getDb(), 1, site.id],
    ]);
  });

  it('completes a table of an earlier version that was closed before it had noted the table', async () => {
    const { site } = await useLoggedInSite();
    const [table] = notes(1).tables!;
    // Creates the table without a row in the table of versions, which is the state after closing
    // the app between these two steps. The schema below has no `migrate`, so the missing column
    // has to come from `updateTables`.
    await site.getDb().createTableFromSchema(table);
    await CoreSites.registerSiteSchema(
      notes(2, { tables: [{ ...table, columns: [...table.columns, { name: 'text', type: 'TEXT' }] }] }),
    );
    await site.getDb().insertRecord('notes', { id: 1, text: 'Done' });
    expect(await site.getDb().getAllRecords('notes')).toEqual([{ id: 1, text: 'Done' }]);
  });

  it('applies a single schema when asked to', async () => {
    const { site } = await useLoggedInSite();
    // The old version 0 selects the branch for a first installation. This schema has no `install`,
    // so just the table and the version row result.
    await CoreSites.applySiteSchema(site, notes(1), 0);
    await site.getDb().insertRecord('notes', { id: 1 });
    const versions = CoreSites.getSiteSchemasTable(site);
    expect(await versions.getOneByPrimaryKey({ name: 'Notes' })).toEqual({ name: 'Notes', version: 1 });
  });

  it('leaves existing tables to a plugin that changes them itself', async () => {
    const { site } = await useLoggedInSite();
    const [table] = notes(1).tables!;
    const text = { name: 'text', type: 'TEXT', notNull: true } as const;
    await CoreSites.registerSiteSchema(notes(1));
    await CoreSites.registerSiteSchema(
      notes(2, {
        tables: [{ ...table, columns: [...table.columns, text, { name: 'time', type: 'INTEGER' }] }],
        // Adds only one of the two new columns. The other, `time`, is left to the update of the
        // tables that follows `migrate`. If that update came first, this statement would fail
        // because the column would exist already.
        migrate: async (db) => {
          await db.execute("ALTER TABLE notes ADD COLUMN text TEXT NOT NULL DEFAULT ''");
        },
      }),
    );
    await site.getDb().insertRecord('notes', { id: 1, time: 5 });
    expect(await site.getDb().getAllRecords('notes')).toEqual([{ id: 1, text: '', time: 5 }]);
  });

  it("gives the tables of a site's plugins to that site only", async () => {
    const { demoSite, site } = await useLoggedInSite();
    await CoreSites.registerSiteSchema(notes(1));
    // Rejects if the table is missing, so simply getting past this line is a check.
    await site.getDb().tableExists('notes');
    expect(CoreSites.getSiteTableSchemasToClear(site)).toContain('notes');

    // Registering has bound the schema to the first account, so the login of a second one must
    // neither create the table nor list it for clearing.
    const other = await logIn(demoSite, 'teacher');
    await expect(other.getDb().tableExists('notes')).rejects.toThrow();
    expect(CoreSites.getSiteTableSchemasToClear(other)).not.toContain('notes');
  });

  it('knows whether work waits in them', async () => {
    const { site } = await useLoggedInSite('student', { schemas: [notes(1, { unsent: ['notes'] })] });
    expect(await CoreSites.hasUnsentWork(site.id)).toBe(false);
    await site.getDb().insertRecord('notes', { id: 1 });
    expect(await CoreSites.hasUnsentWork(site.id)).toBe(true);
  });

  it('opens a table once, and again after a failure', async () => {
    const { site } = await useLoggedInSite();
    const table = CoreSites.getSiteTable<CoreSiteConfigDBRecord, 'name'>('site_config', {
      primaryKeyColumns: ['name'],
    });
    // Compares the promises themselves, without awaiting them. The first call used the current
    // site and this one names it, and both lead to the same entry.
    expect(CoreSites.getSiteTable('site_config', { siteId: site.id })).toBe(table);

    await expect(CoreSites.getSiteTable('anything', { siteId: 'unknown' })).rejects.toThrow('SiteId not found.');
    // Succeeds only if the rejected promise of the call before was dropped. The given database
    // makes looking up the unknown site unnecessary.
    const retry = CoreSites.getSiteTable('anything', { siteId: 'unknown', database: site.getDb() });
    await expect(retry).resolves.toBeDefined();
  });
});
