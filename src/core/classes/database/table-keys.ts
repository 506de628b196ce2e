interface KeyColumn {
  tableName: string;
  columnName: string;
}

const CHANGES_TABLES = /^\s*(?:CREATE|ALTER|DROP)\b/i;

/** Lists the columns of primary keys, and the names of other unique keys. */
const KEYS = `
  SELECT tables.name AS tableName, info.name AS columnName FROM sqlite_master tables, pragma_table_info(tables.name) info
  WHERE tables.type = 'table' AND info.pk
  UNION ALL SELECT tables.name, list.name FROM sqlite_master tables, pragma_index_list(tables.name) list
  WHERE tables.type = 'table' AND list."unique" AND list.origin <> 'pk'
`;

/**
 * Knows the keys of all tables of a database. They are read with one query, as the app opens many tables when it
 * starts.
 */
export class SQLiteDBTableKeys {
  private columns?: Promise<Map<string, string[]>>;

  constructor(private readonly read: (sql: string) => Promise<KeyColumn[]>) {}

  async getColumns(table: string): Promise<string[]> {
    const columns = (this.columns ??= this.readAll());
    columns.catch(() => (this.columns = undefined)); // the next table tries again
    return (await columns).get(table) ?? [];
  }

  /**
   * To be called with each statement before it runs. A statement that creates or changes a table may change keys, so
   * they are read again.
   */
  notice(sql: string): void {
    if (CHANGES_TABLES.test(sql)) this.columns = undefined;
  }

  private async readAll(): Promise<Map<string, string[]>> {
    const columns = new Map<string, string[]>();
    for (const { tableName, columnName } of await this.read(KEYS)) {
      columns.set(tableName, [...(columns.get(tableName) ?? []), columnName]);
    }
    return columns;
  }
}
