/*
 * Runs the same reads and writes through the proxy with each caching strategy and expects the same
 * answers, so a cache must behave as the database does in order, types, defaults and replaced
 * records. Each test creates its tables through `db`, which is set anew before it. A later test
 * counts the queries, where the strategies do differ.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreDB } from '@/core/services/db';
import { useDatabases } from '@/testing/databases';
import { CoreDatabaseTableProxy } from './database-table-proxy';
import type { SQLiteDBTableSchema } from './schema';
import { CoreDatabaseCachingStrategy } from './types';

interface Note {
  key: string;
  priority?: number | null;
  added?: number | null;
  size?: number | null;
}

const { Eager, Lazy, None } = CoreDatabaseCachingStrategy;
/**
 * `size` is a TEXT column although notes give it numbers, and `priority` has a default. So a cache
 * that kept the objects it was given, rather than the stored records, would answer differently.
 */
const NOTES: SQLiteDBTableSchema = {
  name: 'notes',
  columns: [
    { name: 'key', type: 'TEXT', primaryKey: true },
    { name: 'priority', type: 'INTEGER', notNull: true, default: 1 },
    { name: 'added', type: 'INTEGER' },
    { name: 'size', type: 'TEXT' },
  ],
};

describe('CoreDatabaseTableProxy', () => {
  let db: SQLiteDB;

  async function openNotes(
    cachingStrategy: CoreDatabaseCachingStrategy,
    schema = NOTES,
  ): Promise<CoreDatabaseTableProxy<Note, 'key'>> {
    await db.createTableFromSchema(schema);
    const notes = new CoreDatabaseTableProxy<Note, 'key'>({ cachingStrategy }, db, schema.name, ['key']);
    await notes.initialize();
    return notes;
  }

  beforeEach(async () => {
    await useDatabases();
    db = CoreDB.getDB('test');
  });

  it.each([Eager, Lazy, None])('answers as the database would (%s)', async (strategy) => {
    const notes = await openNotes(strategy);
    const keys = (list: Note[]): string => list.map(({ key }) => key).join('');
    expect(await notes.isEmpty()).toBe(true);
    await expect(notes.getOneByPrimaryKey({ key: 'a' })).rejects.toThrow('No records found.');
    // SUM over no rows is NULL in SQL, yet the answer has to be the initial value, as in the JS
    // version.
    expect(await notes.reduce({ sql: 'SUM(size)', js: (sum, { size }) => sum + Number(size), jsInitialValue: 0 })).toBe(
      0,
    );

    // not awaited, but the next read has to include this note
    void notes.insert({ key: 'a', priority: 3, added: 1, size: 5 });
    // The number 5 comes back as '5', because the column is TEXT.
    expect(await notes.getOneByPrimaryKey({ key: 'a' })).toEqual({ key: 'a', priority: 3, added: 1, size: '5' });
    await Promise.all(
      [
        { key: 'b', priority: 2, added: 9 },
        { key: 'c', priority: 3, added: 0, size: 7 },
        { key: 'a', added: 4 },
      ].map((note) => notes.insert(note)),
    );
    // The second insert of a replaces the whole record: its priority falls back to the default 1,
    // its size to null, and it moves to the end.
    const all = [
      { key: 'b', priority: 2, added: 9, size: null },
      { key: 'c', priority: 3, added: 0, size: '7' },
      { key: 'a', priority: 1, added: 4, size: null },
    ];
    expect(await notes.getMany()).toEqual(all);
    // The text '1' has to match the number 1, as the INTEGER column converts it when comparing.
    // Note b has no size either, but its priority is 2.
    expect(await notes.getMany({ size: null, priority: '1' as never })).toEqual([all[2]]);
    expect(await notes.hasAny({ priority: 4 })).toBe(false);

    await notes.update({ priority: 5 }, { key: 'a' });
    await notes.updateWhere(
      { priority: 5 },
      { sql: 'key LIKE ?', sqlParams: ['c%'], js: ({ key }) => key.startsWith('c') },
    );
    // Now c and a have priority 5 and b has 2. Among equals the lower `added` comes first: c with
    // 0, then a with 4.
    expect(keys(await notes.getMany({}, { sorting: [{ priority: 'desc' }, { added: 'asc' }] }))).toBe('cab');
    // Nulls sort first in SQLite, so a and b come before c, and the descending key puts b ahead of
    // a.
    expect(keys([await notes.getOne({}, { sorting: [{ size: 'asc' }, { key: 'desc' }] })])).toBe('b');
    expect(keys(await notes.getManyWhere({ sql: 'added > ?', sqlParams: [1], js: ({ added }) => added! > 1 }))).toBe(
      'ba',
    );
    // Adds 0 from c and 4 from a; b with its 9 has another priority.
    expect(
      await notes.reduce(
        { sql: 'SUM(added)', js: (sum, { added }) => sum + added!, jsInitialValue: 0 },
        { sql: 'WHERE priority = ?', sqlParams: [5], js: ({ priority }) => priority === 5 },
      ),
    ).toBe(4);

    const before = await notes.getMany();
    // The database refuses this change, so memory must not take it over either.
    await expect(notes.update({ priority: null })).rejects.toThrow('NOT NULL');
    expect(await notes.getMany()).toEqual(before);

    // Changing the key must also remove the record from its old key, or c would still be found.
    await notes.update({ key: 'd' }, { key: 'c' });
    expect(await notes.hasAny({ key: 'c' })).toBe(false);
    await notes.deleteByPrimaryKey({ key: 'd' });
    // Deleting what is already gone is no error.
    await notes.deleteByPrimaryKey({ key: 'd' });
    expect(keys(await notes.getMany())).toBe('ba');
    await notes.update({ added: 0 });
    expect((await notes.getMany()).map(({ added }) => added)).toEqual([0, 0]);
    await notes.delete();
    expect(await notes.isEmpty()).toBe(true);
  });

  // The new note b takes the place of a because both have `added` 1. The primary key alone doesn't
  // tell that a is gone.
  it.each([Eager, Lazy, None])('follows records that replace others by a second key (%s)', async (strategy) => {
    const notes = await openNotes(strategy, { ...NOTES, uniqueKeys: [['added']] });
    await notes.insert({ key: 'a', added: 1 });
    // Reads a before it is replaced, so that a cache filled by reading could hold it.
    expect(await notes.hasAny({ key: 'a' })).toBe(true);
    await notes.insert({ key: 'b', added: 1 });
    await expect(notes.getOneByPrimaryKey({ key: 'a' })).rejects.toThrow();
    expect(await notes.getMany()).toHaveLength(1);
  });

  it.each([Eager, Lazy, None])('keeps numbered records in their order (%s)', async (cachingStrategy) => {
    await db.createTable('numbers', [{ name: 'id', type: 'INTEGER', primaryKey: true }]);
    const numbers = new CoreDatabaseTableProxy<{ id: number }>({ cachingStrategy }, db, 'numbers');
    await numbers.initialize();
    for (const id of [2, 10, 1, 2]) await numbers.insert({ id });
    // An INTEGER PRIMARY KEY is the row id in SQLite, so records come in the order of their
    // numbers, not of insertion. Sorting the ids as texts would put 10 before 2.
    expect(await numbers.getMany()).toEqual([{ id: 1 }, { id: 2 }, { id: 10 }]);
  });

  // Each of the two rounds makes four reads. Without a cache that is 2 × 4 = 8 queries.
  it.each([
    [Eager, 0],
    [Lazy, 3],
    [None, 8],
  ])('asks the database only for what it has to (%s)', async (strategy, queries) => {
    const notes = await openNotes(strategy);
    await notes.insert({ key: 'a', added: 1 });
    // The spy starts after the table is opened and the note inserted, so the queries for these
    // don't count.
    const execute = vi.spyOn(db, 'execute');
    for (let time = 0; time < 2; time++) {
      const note = await notes.getOneByPrimaryKey({ key: 'a' });
      // this only changes the caller's copy
      note.added = 2;
      await notes.getOneByPrimaryKey({ key: 'missing' }).catch(() => undefined);
      // The second round also has to find `added` 1, although the caller set 2 on the note it got
      // in the first.
      expect(await notes.getMany({ added: 1 })).toHaveLength(1);
      await notes.hasAny();
    }
    expect(execute).toHaveBeenCalledTimes(queries);
  });

  it('tells when it is destroyed', async () => {
    const notes = await openNotes(Eager);
    const onDestroy = vi.fn();
    notes.addListener({ onDestroy });
    await notes.destroy();
    expect(onDestroy).toHaveBeenCalledOnce();
  });
});
