import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreApp } from '@/core/services/app';
import { makeSingletonProxy } from '@/core/singletons';

const TABLE_NAME = 'core_config';

interface CoreConfigRecord {
  name: string;
  value: string | number;
}

const SCHEMA: CoreAppSchema = {
  name: 'CoreConfigProvider',
  version: 1,
  tables: [
    {
      name: TABLE_NAME,
      columns: [
        { name: 'name', type: 'TEXT', primaryKey: true },
        // the column has no type, so that numbers stay numbers and texts stay texts
        { name: 'value' },
      ],
    },
  ],
};

/** Settings of the app. A value is read with the type with which it was stored. */
@Injectable({ providedIn: 'root' })
export class CoreConfigProvider {
  private readonly table = asyncInstance(() => this.openTable());

  async initializeDatabase(): Promise<void> {
    await this.table.getInstance();
  }

  /** Rejects when the name is not stored and no default is given. */
  async get<T = string | number>(name: string, defaultValue?: T): Promise<T> {
    try {
      return (await this.table.getOneByPrimaryKey({ name })).value as T;
    } catch (error) {
      if (defaultValue === undefined) throw error;
      return defaultValue;
    }
  }

  async set(name: string, value: string | number): Promise<void> {
    // Only writes values that have changed. Many are set at each start, and nothing can be read during a write.
    if ((await this.get(name).catch(() => undefined)) === value) return;
    await this.table.insert({ name, value });
  }

  async delete(name: string): Promise<void> {
    await this.table.deleteByPrimaryKey({ name });
  }

  has(name: string): Promise<boolean> {
    return this.table.hasAny({ name });
  }

  private async openTable(): Promise<CoreDatabaseTableProxy<CoreConfigRecord, 'name'>> {
    // if the table is missing, reading it fails below
    await CoreApp.createTablesFromSchema(SCHEMA).catch(() => undefined);
    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Eager };
    const table = new CoreDatabaseTableProxy<CoreConfigRecord, 'name'>(config, CoreApp.getDB(), TABLE_NAME, ['name']);
    await table.initialize();
    return table;
  }
}

export const CoreConfig = makeSingletonProxy(CoreConfigProvider);
