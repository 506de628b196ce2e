import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreDB } from '@/core/services/db';
import { CoreLogger } from '@/core/singletons/logger';

const DATABASE_NAME = 'app';
const VERSIONS_TABLE = 'schema_versions';

interface SchemaVersion {
  name: string;
  version: number;
}

/** The app's own database, which also stores the versions of the schemas. */
export class CoreAppDatabase {
  private versions?: Promise<CoreDatabaseTableProxy<SchemaVersion, 'name'>>;
  private readonly databaseLogger = CoreLogger.getInstance('CoreAppDatabase');

  async initializeDatabase(): Promise<void> {
    await this.getVersions();
  }

  getDB(): SQLiteDB {
    return CoreDB.getDB(DATABASE_NAME);
  }

  /** Creates the tables of a schema, or updates them to its version. */
  async createTablesFromSchema(schema: CoreAppSchema): Promise<void> {
    const db = this.getDB();
    const versions = await this.getVersions();
    const oldVersion = (await versions.getOneByPrimaryKey({ name: schema.name }).catch(() => undefined))?.version ?? 0;
    if (oldVersion >= schema.version) return;

    this.databaseLogger.debug(`Apply schema '${schema.name}' from version ${oldVersion} to ${schema.version}`);
    if (schema.tables) await db.createTablesFromSchema(schema.tables);
    if (oldVersion) await schema.migrate?.(db, oldVersion);
    else await schema.install?.(db);
    await versions.insert({ name: schema.name, version: schema.version });
  }

  /** Deletes the stored version of a schema, so that it is installed again. */
  async deleteTableSchema(name: string): Promise<void> {
    await (await this.getVersions()).deleteByPrimaryKey({ name });
  }

  private getVersions(): Promise<CoreDatabaseTableProxy<SchemaVersion, 'name'>> {
    this.versions ??= this.openVersions();
    return this.versions;
  }

  private async openVersions(): Promise<CoreDatabaseTableProxy<SchemaVersion, 'name'>> {
    const db = this.getDB();
    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Eager };
    const table = new CoreDatabaseTableProxy<SchemaVersion, 'name'>(config, db, VERSIONS_TABLE, ['name']);
    // A database runs everything in the order of the calls. So this need not wait for the first answer.
    await Promise.all([
      db.createTable(VERSIONS_TABLE, [
        { name: 'name', type: 'TEXT', primaryKey: true },
        { name: 'version', type: 'INTEGER', notNull: true },
      ]),
      table.initialize(),
    ]);
    return table;
  }
}
