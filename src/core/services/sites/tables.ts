/*
 * Opens the table objects of each site and keeps its database in step with the schemas of the app
 * and its plugins. A migration prepares the table of versions, compares the stored versions with
 * those of the schemas, updates the tables, runs the `install` or `migrate` steps and stores the
 * new versions. Opened tables and running migrations are kept as promises by site id, so callers
 * that come at the same time share the work. `initialize` has to be called once, as it connects
 * the deletion of a site with the removal of its tables.
 */
import { inject, Injectable } from '@angular/core';
import { type AsyncInstance, asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CORE_SITE_SCHEMAS, type CoreSiteSchema } from '@/core/classes/database/schema';
import {
  CoreDatabaseCachingStrategy,
  type CoreDatabaseConfiguration,
  type SQLiteDBRecord,
} from '@/core/classes/database/types';
import type { CoreSite } from '@/core/classes/site/site';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { restoreOutbox } from './outbox';
import { type CoreSiteSchemaVersionRecord, SCHEMA_VERSIONS_TABLE } from './schema';

/**
 * Apart from `siteId`, these options count only for the call that opens the table. Later calls for
 * the same site and name get the existing table, whatever else they pass.
 */
export interface CoreSiteTableOptions<PrimaryKeyColumn> {
  /** Id of the site; the current one by default. */
  siteId?: string;
  /** The database; that of the site by default. */
  database?: SQLiteDB;
  config?: CoreDatabaseConfiguration;
  /** Default: "id". */
  primaryKeyColumns?: PrimaryKeyColumn[];
  /** Called when the site is deleted. Whoever stores the table object has to remove it then. */
  onDestroy?(): void;
}

/**
 * The tables of a site have different record types and are stored as `unknown`. This is the one
 * method that `destroyTables` needs of them.
 */
type AnyTable = Pick<CoreDatabaseTableProxy<Record<string, never>>, 'destroy'>;
export type CoreSiteSchemaVersions = AsyncInstance<CoreDatabaseTableProxy<CoreSiteSchemaVersionRecord, 'name'>>;

/** Creates and updates the tables of each site. */
@Injectable({ providedIn: 'root' })
export class CoreSitesTables {
  /**
   * Keyed by name, so the later of two schemas with the same name wins. Without any provided
   * schemas the map is empty.
   */
  private readonly schemas = new Map(
    (inject(CORE_SITE_SCHEMAS, { optional: true }) ?? []).flat().map((schema) => [schema.name, schema]),
  );
  /**
   * Schemas added by `registerSiteSchema`. `getSchemasOf` reads them along with `schemas`, whereas
   * `runMigration` goes through `schemas` only.
   */
  private readonly pluginsSchemas = new Map<string, CoreSiteSchema>();
  /**
   * Holds an entry only while the migration of that site runs.
   */
  private readonly migrations = new Map<string, Promise<void>>();
  /**
   * By site id, then by table name.
   */
  private readonly siteTables = new Map<string, Map<string, Promise<unknown>>>();
  private readonly schemaVersions = new Map<string, CoreSiteSchemaVersions>();
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');

  initialize(): void {
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => void this.destroyTables(siteId));
  }

  getSiteTable<
    DBRecord extends SQLiteDBRecord<DBRecord>,
    PrimaryKeyColumn extends keyof DBRecord = 'id' & keyof DBRecord,
  >(
    tableName: string,
    options: CoreSiteTableOptions<PrimaryKeyColumn> = {},
  ): Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>> {
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    const tables = this.siteTables.get(siteId) ?? new Map<string, Promise<unknown>>();
    this.siteTables.set(siteId, tables);

    const existing = tables.get(tableName);
    if (existing) return existing as Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>>;

    const table = this.openTable<DBRecord, PrimaryKeyColumn>(tableName, siteId, options);
    // There is no `await` between looking up the entry and setting it, so two callers can't both
    // open the table. A failure still reaches the caller, as the handler below hangs on a separate
    // branch of the promise.
    tables.set(tableName, table);
    table.catch(() => tables.delete(tableName)); // the next call tries again
    return table;
  }

  /**
   * A schema with a known name replaces the earlier one. Without a current site it is only
   * remembered, and no table is touched.
   */
  async registerSiteSchema(schema: CoreSiteSchema): Promise<void> {
    this.pluginsSchemas.set(schema.name, schema);

    const site = CoreSites.getCurrentSite();
    if (!site) return;
    // Binds the schema, by changing the caller's object, before it is applied. From then on
    // `getSchemasOf` and `applySiteSchemas` pass over it for other sites.
    schema.siteId = site.getId();
    await this.applySiteSchemas(site, [schema]);
  }

  /** Brings all tables of a site up to date. */
  async migrateSiteSchemas(site: CoreSite): Promise<void> {
    if (!site.id) return;

    const siteId = site.id;
    const running = this.migrations.get(siteId);
    if (running) return running;

    this.logger.debug(`Migrating all schemas of ${siteId}`);
    // `finally` runs its callback later, even for a migration that ends quickly, so the entry is
    // set before it is deleted. It is deleted after a failure too, which lets the next call start
    // afresh.
    const migration = this.runMigration(site).finally(() => this.migrations.delete(siteId));
    this.migrations.set(siteId, migration);
    return migration;
  }

  getSiteTableSchemasToClear(site: CoreSite): string[] {
    return this.getSchemasOf(site).flatMap((schema) => schema.canBeCleared ?? []);
  }

  /** Whether there is offline work that the site doesn't have yet. */
  async hasUnsentWork(site: CoreSite): Promise<boolean> {
    const tables = this.getSchemasOf(site).flatMap((schema) => schema.unsent ?? []);
    const counts = await Promise.all(tables.map((table) => site.getDb().countRecords(table)));
    return counts.some((count) => count > 0);
  }

  /**
   * A schema without a `siteId` belongs to every site, and one with it only to that site.
   */
  private getSchemasOf(site: CoreSite): CoreSiteSchema[] {
    return [...this.schemas.values(), ...this.pluginsSchemas.values()].filter(
      (schema) => !schema.siteId || schema.siteId === site.getId(),
    );
  }

  private async openTable<DBRecord extends SQLiteDBRecord<DBRecord>, PrimaryKeyColumn extends keyof DBRecord>(
    tableName: string,
    siteId: string,
    { config = {}, database, primaryKeyColumns, onDestroy }: CoreSiteTableOptions<PrimaryKeyColumn>,
  ): Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>> {
    // With a given database the site isn't looked up, so its id needn't be known to `CoreSites`.
    const db = database ?? (await CoreSites.getSiteDb(siteId));
    const table = new CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>(config, db, tableName, primaryKeyColumns);
    if (onDestroy) table.addListener({ onDestroy });
    await table.initialize();
    return table;
  }

  private async destroyTables(siteId: string): Promise<void> {
    const tables = [...(this.siteTables.get(siteId)?.values() ?? [])] as Promise<AnyTable>[];
    // Forgotten before the tables are destroyed, so that a call in the meantime opens a new table
    // and doesn't get one that is going away.
    this.siteTables.delete(siteId);
    // A table that failed to open, or fails to be destroyed, doesn't keep the others from being
    // destroyed.
    await Promise.allSettled(tables.map(async (table) => (await table).destroy()));
  }

  private async runMigration(site: CoreSite): Promise<void> {
    // If one of these fails, no schema is applied and the migration rejects.
    await Promise.all([
      site.getDb().createTableFromSchema(SCHEMA_VERSIONS_TABLE),
      // before any page reads what waits
      restoreOutbox(site.getDb(), site.getId()),
      // asked for now, so that the next step finds them in memory
      this.getSiteSchemasTable(site).getMany(),
      site.prepareCache(),
    ]);
    await this.applySiteSchemas(site, [...this.schemas.values()]);
  }

  async applySiteSchemas(site: CoreSite, schemas: CoreSiteSchema[]): Promise<void> {
    const rows = await this.getSiteSchemasTable(site).getMany();
    const versions = new Map(rows.map(({ name, version }) => [name, version]));
    // A schema without a stored version counts as version 0. With 1 stored, version 3 is applied;
    // with 3 stored, versions 3 and 2 are both skipped.
    const isNew = ({ name, version, siteId = site.id }: CoreSiteSchema): boolean =>
      siteId === site.id && version > (versions.get(name) ?? 0);

    const updates = schemas.filter(isNew);
    if (!updates.length) return;

    // Having `migrate` isn't enough: without a stored version `runSteps` calls `install` instead,
    // and the tables must be up to date by then.
    const migratesItself = ({ name, migrate }: CoreSiteSchema): boolean => !!migrate && versions.has(name);
    // Also for schemas without an old version: an earlier app may have been closed between creating a table and noting
    // the version.
    const others = updates.filter((schema) => !migratesItself(schema));
    await site.getDb().updateTables(others.flatMap(({ tables = [] }) => tables));
    // The schemas run side by side, so the steps of one can't rely on those of another. If one
    // fails, the others still go on and store their versions.
    await Promise.all(updates.map((schema) => this.runSteps(site, schema, versions.get(schema.name))));
  }

  /**
   * Doesn't compare versions: the caller decides that the schema is due, and `oldVersion` picks
   * between `install` (0) and `migrate`.
   */
  async applySiteSchema(site: CoreSite, schema: CoreSiteSchema, oldVersion: number): Promise<void> {
    await site.getDb().createTablesFromSchema(schema.tables ?? []);
    await this.runSteps(site, schema, oldVersion);
  }

  /**
   * Runs the steps of a schema. Its version is stored last, so that a failed update is tried again. `migrate` finds the
   * tables as they were, as it may add the new columns itself.
   */
  private async runSteps(site: CoreSite, schema: CoreSiteSchema, oldVersion = 0): Promise<void> {
    this.logger.debug(
      `Migrating schema '${schema.name}' of ${site.id} from version ${oldVersion} to ${schema.version}`,
    );
    const db = site.getDb();
    const { tables = [] } = schema;
    if (!oldVersion) {
      await schema.install?.(db, site.getId());
    } else if (schema.migrate) {
      // Creates tables that are new in this version, so that `migrate` can already fill them.
      await db.createTablesFromSchema(tables);
      await schema.migrate(db, oldVersion, site.getId());
      // Adds what `migrate` has left out. If it added the column `text` and the schema also has a
      // new column `time`, only `time` is still missing here.
      await db.updateTables(tables);
    }

    await this.getSiteSchemasTable(site).insert({ name: schema.name, version: schema.version });
  }

  getSiteSchemasTable(site: CoreSite): CoreSiteSchemaVersions {
    const siteId = site.getId();
    // Returned at once, while the table is opened on first use. The database is passed along, so
    // that opening it needs no lookup of the site.
    const versions =
      this.schemaVersions.get(siteId) ??
      asyncInstance(() =>
        this.getSiteTable<CoreSiteSchemaVersionRecord, 'name'>(SCHEMA_VERSIONS_TABLE.name, {
          siteId,
          database: site.getDb(),
          config: { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
          primaryKeyColumns: ['name'],
          // Without this, a site that is added again under the same id would be given the
          // destroyed table.
          onDestroy: () => this.schemaVersions.delete(siteId),
        }),
      );
    this.schemaVersions.set(siteId, versions);
    return versions;
  }
}
