/*
 * Checks the SQL that SQLiteDB builds as exact text, and then what its methods do to real tables.
 * The tests run from pure conditions and table definitions to inserting, paging, migrating,
 * logging and deleting a database. Many tests create a table named t with different columns, and
 * createTable leaves an existing table as it is, so they rely on the setup before each test to
 * start without tables.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { CoreDB } from '@/core/services/db';
import { useDatabases } from '@/testing/databases';
import { SQLiteDB } from './sqlitedb';

describe('SQLiteDB', () => {
  let db: SQLiteDB;

  beforeEach(async () => {
    await useDatabases();
    db = CoreDB.getDB('test');
  });

  it('turns conditions into SQL', () => {
    // NULL gets IS NULL and no parameter, because a comparison with = NULL is never true in SQL.
    expect(db.whereClause({ a: 1, b: null })).toEqual({ sql: 'a = ? AND b IS NULL', params: [1] });
    // Empty conditions match every record, while an empty list of values, two lines below, matches
    // none.
    expect(db.whereClause({})).toEqual({ sql: '1 = 1', params: [] });
    expect(db.whereClauseList('x', [null, 3, 4])).toEqual({ sql: 'x IS NULL OR  x IN (?,?)', params: [3, 4] });
    expect(db.whereClauseList('x', [])).toEqual({ sql: '1 = 2', params: [] });
    // Each case has the arguments, the SQL and the parameters. An empty list gives no condition
    // when the third argument is left out, but IS NULL when it is null. A list with one value is
    // treated like the value itself.
    const cases: [Parameters<typeof SQLiteDB.getInOrEqual>, string, unknown[]][] = [
      [[[]], '', []],
      [[[], true, null], ' IS NULL', []],
      [[[], false, null], ' IS NOT NULL', []],
      [[[], true, 5], '= ?', [5]],
      [[[1, 2], false], 'NOT IN (?,?)', [1, 2]],
      [[[7]], '= ?', [7]],
      [[7, false], '<> ?', [7]],
    ];
    for (const [args, sql, params] of cases) expect(SQLiteDB.getInOrEqual(...args)).toEqual({ sql, params });
  });

  it('describes tables', () => {
    // The default 0 must be written although it is falsy. AUTOINCREMENT appears for the primary
    // key but not for k, and the empty unique key adds nothing.
    expect(
      db.buildCreateTableSql(
        't',
        [
          { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
          { name: 'n', type: 'INTEGER', notNull: true, default: 0 },
          { name: 'k', type: 'INTEGER', autoIncrement: true },
        ],
        undefined,
        [['n', 'k'], []],
        [{ columns: ['k'], table: 'u', foreignColumns: ['id'], actions: 'ON DELETE CASCADE' }],
        'n > 0',
      ),
    ).toBe(
      'CREATE TABLE IF NOT EXISTS t (id INTEGER PRIMARY KEY AUTOINCREMENT, n INTEGER NOT NULL DEFAULT 0, k INTEGER, ' +
        'UNIQUE (n, k), CHECK (n > 0), FOREIGN KEY (k) REFERENCES u (id) ON DELETE CASCADE)',
    );
  });

  it('writes and reads records', async () => {
    await db.createTable('t', [
      { name: 'id', type: 'INTEGER', primaryKey: true },
      { name: 'a', type: 'TEXT' },
      { name: 'b', type: 'TEXT' },
    ]);
    // The unset b is deleted from this very object. Only toStrictEqual notices that, as toEqual
    // ignores undefined properties.
    const record = { id: 1, a: 'x', b: undefined };
    expect(await db.insertRecord('t', record)).toBe(1);
    expect(record).toStrictEqual({ id: 1, a: 'x' });
    await db.insertRecords('t', [
      { id: 2, a: 'y', b: 'z' },
      { id: 3, a: null },
    ]);
    // Replaces the whole row, so the earlier a of 'y' becomes null instead of being kept.
    await db.insertRecord('t', { id: 2, b: 'new' });

    expect(await db.getAllRecords('t')).toEqual([
      { id: 1, a: 'x', b: null },
      { id: 2, a: null, b: 'new' },
      { id: 3, a: null, b: null },
    ]);
    expect(await db.getField('t', 'b', { id: 2 })).toBe('new');
    expect(await db.countRecords('t', { a: null })).toBe(2);
    // The first value is 'x' or null, not a number, and therefore counts as 0.
    expect(await db.countRecordsSql('SELECT a FROM t')).toBe(0);
    await expect(db.getRecord('t', { id: 9 })).rejects.toThrow('No records found.');
    await expect(db.insertRecords('t', {} as never)).rejects.toThrow('it should be an array');

    // Without the unset property no column is left to write, so the answer is 0 and no statement
    // runs.
    expect(await db.updateRecords('t', { a: undefined })).toBe(0);
    expect(await db.updateRecords('t', { a: 'all' }, {})).toBe(3);
    expect(await db.deleteRecordsList('t', 'id', [])).toBe(0);
    expect(await db.deleteRecords('t', { id: 1 })).toBe(1);
    expect(await db.deleteRecords('t')).toBe(2);
  });

  // An offset without a count reads the rest: (5, 0) becomes LIMIT 5, -1. Negative numbers become
  // 0, so (-1, -1) adds no LIMIT at all.
  it.each([
    [5, 0, [5, 6, 7, 8, 9]],
    [0, 1, [0]],
    [3, 2, [3, 4]],
    [-1, -1, [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]],
  ])('reads the page (%i, %i)', async (from, count, ids) => {
    await db.createTable('t', [{ name: 'id', type: 'INTEGER', primaryKey: true }]);
    await db.insertRecords(
      't',
      Array.from({ length: 10 }, (_, id) => ({ id })),
    );
    expect(await db.getRecords('t', undefined, 'id', '*', from, count)).toEqual(ids.map((id) => ({ id })));
  });

  it('adds a column once, and reports everything else', async () => {
    await db.createTable('t', [{ name: 'a' }]);
    await db.addColumn('t', 'b', 'TEXT');
    await db.addColumn('t', 'b', 'TEXT');
    await expect(db.execute('ALTER TABLE t ADD COLUMN b TEXT')).rejects.toMatchObject({ code: 5 });
    await expect(db.addColumn('missing', 'b', 'TEXT')).rejects.toMatchObject({ code: 1 });
  });

  it('moves records to another table', async () => {
    await db.createTable('old', [{ name: 'a' }]);
    await db.createTable('new', [{ name: 'b' }]);
    await db.insertRecords('old', [{ a: 1 }, { a: 2 }]);

    // The copy fails before the old table is dropped, so its records are still there for the next
    // call.
    await expect(db.migrateTable('old', 'missing')).rejects.toThrow();
    await db.migrateTable<{ a: number }, { b: number }>('old', 'new', ({ a }) => ({ b: a * 10 }));
    // The old table is gone by now, so this call returns early and copies nothing twice.
    await db.migrateTable('old', 'new');

    expect(await db.getAllRecords('new')).toEqual([{ b: 10 }, { b: 20 }]);
    await expect(db.tableExists('old')).rejects.toThrow();
  });

  it('logs queries when asked to', async () => {
    CoreDB.loggingEnabled = true;
    const logged = CoreDB.getDB('logged');
    await logged.execute('SELECT ?', [1]);
    // A batch is logged as one entry, with its statements joined by a bar and the error attached.
    await expect(logged.executeBatch([['SELECT ?', [1]], ['nonsense']])).rejects.toThrow('nonsense');
    expect(CoreDB.queries).toEqual([
      { sql: 'SELECT ?', params: [1], dbName: 'logged', duration: expect.any(Number) as number },
      {
        sql: 'SELECT ?,1 | nonsense',
        dbName: 'logged',
        duration: expect.any(Number) as number,
        error: expect.any(Error) as Error,
      },
    ]);
  });

  it('forgets a deleted database', async () => {
    await db.createTable('t', [{ name: 'a' }]);
    expect(CoreDB.getDB('test')).toBe(db);
    await CoreDB.deleteDB('test');
    await expect(CoreDB.getDB('test').tableExists('t')).rejects.toThrow();
  });
});
