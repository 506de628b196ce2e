/*
 * Keeps named values and last-viewed records in two database tables of the site, and measures or
 * removes the folder with its files. Both tables are reached through wrappers that get the site's
 * id and database from one shared method. Errors are treated differently by purpose: writes and
 * deletions in the tables pass them on, while reads of viewed items and work on the folder swallow
 * them. Reading a named value fails only if the caller has given no default.
 */
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CONFIG_TABLE_NAME, LAST_VIEWED_TABLE_NAME } from '@/core/services/sites/schema';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSite } from './site';
import type { CoreSiteConfigDBRecord, CoreSiteLastViewedRecord, CoreSiteStoreLastViewedOptions } from './types';

/** What the app stores for one site besides answers: values, the items that were viewed last, and files. */
export class CoreSiteLocalData {
  private readonly config = asyncInstance(() =>
    CoreSites.getSiteTable<CoreSiteConfigDBRecord, 'name'>(CONFIG_TABLE_NAME, {
      ...this.tableOptions(),
      primaryKeyColumns: ['name'],
    }),
  );

  /**
   * A record is identified by component and id together, so the same id can occur under several
   * components.
   */
  private readonly lastViewed = asyncInstance(() =>
    CoreSites.getSiteTable<CoreSiteLastViewedRecord, 'component' | 'id'>(LAST_VIEWED_TABLE_NAME, {
      ...this.tableOptions(),
      primaryKeyColumns: ['component', 'id'],
    }),
  );

  constructor(private readonly site: CoreSite) {}

  /**
   * The default stands in for any failed read, not just for a missing name. The type is only a
   * cast: the stored value is returned without conversion.
   */
  async getConfig<T extends number | string>(name: string, defaultValue?: T): Promise<T> {
    try {
      return (await this.config.getOneByPrimaryKey({ name })).value as T;
    } catch (error) {
      // Compares with undefined, so that 0 and an empty string count as defaults, too.
      if (defaultValue === undefined) throw error;
      return defaultValue;
    }
  }

  async setConfig(name: string, value: number | string): Promise<void> {
    await this.config.insert({ name, value });
  }

  async deleteConfig(name: string): Promise<void> {
    await this.config.deleteByPrimaryKey({ name });
  }

  async storeLastViewed(
    component: string,
    id: number,
    value: string | number,
    options: CoreSiteStoreLastViewedOptions,
  ): Promise<void> {
    // Numbers become text, so 12 is stored as '12'. The time is in milliseconds if the caller
    // gives none, and a given 0 is kept.
    await this.lastViewed.insert({
      component,
      id,
      value: String(value),
      data: options.data,
      timeaccess: options.timeaccess ?? Date.now(),
    });
  }

  // Reading these never fails: if the last position in an item is lost, nobody can do anything about it.

  getLastViewed(component: string, id: number): Promise<CoreSiteLastViewedRecord | undefined> {
    return CoreUtils.ignoreErrors(this.lastViewed.getOneByPrimaryKey({ component, id }));
  }

  /**
   * An empty list of ids means all records of the component, not none. Undefined means that
   * reading has failed.
   */
  getComponentLastViewed(component: string, ids: number[]): Promise<CoreSiteLastViewedRecord[] | undefined> {
    if (!ids.length) return CoreUtils.ignoreErrors(this.lastViewed.getMany({ component }));

    // The parameters for the ids come before the component, in the order of the placeholders in
    // the condition below.
    const { sql, params } = SQLiteDB.getInOrEqual(ids);
    return CoreUtils.ignoreErrors(
      this.lastViewed.getManyWhere({
        sql: `id ${sql} AND component = ?`,
        sqlParams: [...params, component],
        // The same condition as the SQL, so a change to one has to be made in the other.
        js: (record) => record.component === component && ids.includes(record.id),
      }),
    );
  }

  async deleteLastViewed(conditions?: Partial<CoreSiteLastViewedRecord>): Promise<void> {
    await this.lastViewed.delete(conditions);
  }

  async getSpaceUsage(): Promise<number> {
    if (!this.site.id || !CoreFile.isAvailable()) return 0;
    // without files, the site has no folder
    return CoreUtils.ignoreErrors(CoreFile.getDirectorySize(CoreFile.getSiteFolder(this.site.id)), 0);
  }

  /**
   * Also resolves when the folder could not be removed, so callers can't conclude from it that the
   * files are gone.
   */
  async deleteFolder(): Promise<void> {
    if (!this.site.id || !CoreFile.isAvailable()) return;
    // without files, the site has no folder
    await CoreUtils.ignoreErrors(CoreFile.removeDir(CoreFile.getSiteFolder(this.site.id)));
  }

  private tableOptions() {
    return {
      siteId: this.site.getId(),
      database: this.site.getDb(),
      config: { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
    };
  }
}
