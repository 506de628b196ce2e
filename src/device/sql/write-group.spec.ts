/*
 * Sends good and failing writes through one group to a SQLite database in memory with a capped
 * size, then checks each outcome and the rows that remain.
 */
import { expect, it, onTestFinished } from 'vitest';
import { loadSqlite } from './library';
import { Statements } from './statements';
import { WriteGroup } from './write-group';

it('keeps what fits on a full device, and tells who failed', async () => {
  const sqlite3 = await loadSqlite();
  const db = new sqlite3.oo1.DB(':memory:');
  const statements = new Statements(db);
  const writes = new WriteGroup(db, sqlite3);
  onTestFinished(() => {
    statements.forget();
    db.close();
  });
  db.exec('CREATE TABLE t (a INTEGER PRIMARY KEY, b)');
  // Leaves room for four more pages: enough for the short rows, but not for 100,000 characters.
  db.exec(`PRAGMA max_page_count=${Number(db.selectValue('PRAGMA page_count')) + 4}`);
  const insert = (a: number, b: string): Promise<unknown> =>
    writes.add(() => statements.run('INSERT INTO t VALUES (?, ?)', [a, b]));
  const outcomes = await Promise.allSettled([
    insert(1, 'answer'),
    insert(1, 'twice'),
    insert(2, 'x'.repeat(100_000)),
    insert(3, 'answer'),
    writes.add(() => statements.batch([['INSERT INTO t VALUES (4, 0)'], ['INSERT INTO t VALUES (1, 0)']])),
    writes.add(() =>
      statements.batch([['INSERT INTO t VALUES (5, 0)'], ['INSERT INTO t VALUES (6, ?)', ['x'.repeat(100_000)]]]),
    ),
  ]);
  // The low byte is the primary result code. An extended code such as 1555, for a duplicate
  // primary key, becomes 19, and 13 means that the database is full.
  const codes = outcomes.map((outcome) =>
    outcome.status === 'rejected' ? (outcome.reason as { resultCode: number }).resultCode & 255 : 0,
  );
  expect(codes).toEqual([0, 19, 13, 0, 19, 13]);
  // Rows 4 and 5 are missing although their own inserts fit, as a batch is undone as a whole when
  // a later statement fails.
  expect(db.selectValues('SELECT a FROM t')).toEqual([1, 3]);
});
