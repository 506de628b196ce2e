/*
 * Turns the description of a table into one CREATE TABLE statement: first the columns, then the
 * keys and checks that concern the whole table. Names, checks and defaults are put in as SQL text,
 * without quoting.
 */
import type { SQLiteDBColumnSchema, SQLiteDBForeignKeySchema, SQLiteDBTableSchema } from './schema';

/** The statement that creates a table unless it exists. */
export function createTableSql({
  name,
  columns,
  primaryKeys,
  uniqueKeys,
  foreignKeys,
  tableCheck,
}: SQLiteDBTableSchema): string {
  const definitions = columns.map(columnSql);
  if (primaryKeys?.length) definitions.push(`PRIMARY KEY (${primaryKeys.join(', ')})`);
  for (const key of uniqueKeys ?? []) {
    // Each key gets its own UNIQUE, so [['a', 'b'], ['c']] forbids equal pairs of a and b, and
    // also equal values of c.
    if (key.length) definitions.push(`UNIQUE (${key.join(', ')})`);
  }
  if (tableCheck) definitions.push(`CHECK (${tableCheck})`);
  for (const key of foreignKeys ?? []) {
    if (key?.columns.length) definitions.push(foreignKeySql(key));
  }
  // A table that exists already stays as it is, even if its columns differ from the schema.
  return `CREATE TABLE IF NOT EXISTS ${name} (${definitions.join(', ')})`;
}

/** A column as it stands in the definition of its table. */
export function columnSql(column: SQLiteDBColumnSchema): string {
  const parts = [column.name];
  if (column.type) parts.push(column.type);
  if (column.primaryKey) parts.push(column.autoIncrement ? 'PRIMARY KEY AUTOINCREMENT' : 'PRIMARY KEY');
  if (column.notNull) parts.push('NOT NULL');
  if (column.unique) parts.push('UNIQUE');
  if (column.check) parts.push(`CHECK (${column.check})`);
  // A default of 0 or null is written too. A text has to bring its own SQL quotes.
  if (column.default !== undefined) parts.push(`DEFAULT ${column.default}`);
  return parts.join(' ');
}

function foreignKeySql({ columns, table, foreignColumns, actions }: SQLiteDBForeignKeySchema): string {
  const target = foreignColumns?.length ? `${table} (${foreignColumns.join(', ')})` : table;
  return `FOREIGN KEY (${columns.join(', ')}) REFERENCES ${target}${actions ? ` ${actions}` : ''}`;
}
