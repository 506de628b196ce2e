/*
 * Takes one schema through install, a failed and a repeated migration, an older version and a
 * deletion. Each step relies on the version that the step before has left in the database, so they
 * can't be reordered.
 */
import { expect, it, vi } from 'vitest';
import type { CoreAppSchema } from '@/core/classes/database/schema';
import { CoreApp } from '@/core/services/app';
import { useDatabases } from '@/testing/databases';

it('applies each version of a schema once', async () => {
  await useDatabases();
  const install = vi.fn();
  const migrate = vi.fn();
  const schema = (version: number): CoreAppSchema => ({
    name: 'Notes',
    version,
    tables: [{ name: `notes_${version}`, columns: [{ name: 'id', type: 'INTEGER', primaryKey: true }] }],
    install,
    migrate,
  });

  // at the start of the app, this is also called before `initializeDatabase`
  await CoreApp.createTablesFromSchema(schema(1));
  await CoreApp.initializeDatabase();
  await CoreApp.createTablesFromSchema(schema(1));
  // The second call finds version 1 stored and returns before `install`.
  expect(install).toHaveBeenCalledExactlyOnceWith(CoreApp.getDB());

  migrate.mockRejectedValueOnce(new Error('No space'));
  await expect(CoreApp.createTablesFromSchema(schema(3))).rejects.toThrow('No space');
  await CoreApp.createTablesFromSchema(schema(3)); // the step that has failed is run again
  // Version 3 is stored by now, so 2 is skipped. Both calls of `migrate` got 1, because a failed
  // step doesn't store its version.
  await CoreApp.createTablesFromSchema(schema(2));
  expect(migrate.mock.calls).toEqual([
    [CoreApp.getDB(), 1],
    [CoreApp.getDB(), 1],
  ]);
  await CoreApp.getDB().tableExists('notes_3');

  await CoreApp.deleteTableSchema('Notes');
  await CoreApp.createTablesFromSchema(schema(1));
  // Without a stored version, the old one counts as 0, which leads to `install` instead of
  // `migrate`.
  expect(install).toHaveBeenCalledTimes(2);
});
