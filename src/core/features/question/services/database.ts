/*
 * Describes two tables of a site's database: one holds a state for a slot of an attempt, the other
 * a value for a named answer of an attempt. Their primary keys include the component, so attempts
 * of two components may share a number.
 */
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreQuestionStateRow } from '../types';

export const QUESTION_TABLE = 'questions_2';
export const QUESTION_ANSWERS_TABLE = 'question_answers';

export const QUESTION_SCHEMA: CoreSiteSchema = {
  name: 'CoreQuestionProvider',
  version: 2,
  tables: [
    {
      name: QUESTION_TABLE,
      columns: [
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'attemptid', type: 'INTEGER', notNull: true },
        { name: 'slot', type: 'INTEGER', notNull: true },
        { name: 'componentid', type: 'INTEGER' },
        { name: 'state', type: 'TEXT' },
      ],
      primaryKeys: ['component', 'attemptid', 'slot'],
    },
    {
      name: QUESTION_ANSWERS_TABLE,
      columns: [
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'attemptid', type: 'INTEGER', notNull: true },
        { name: 'name', type: 'TEXT', notNull: true },
        { name: 'componentid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'questionslot', type: 'INTEGER' },
        { name: 'value', type: 'TEXT' },
        { name: 'timemodified', type: 'INTEGER' },
      ],
      primaryKeys: ['component', 'attemptid', 'name'],
    },
  ],
  async migrate(db, oldVersion) {
    // A database at version 1 goes on to the copy below; one that is at version 2 already has
    // nothing to copy.
    if (oldVersion >= 2) return;
    // Picks the five columns of the new table by name, so anything else in an old row stays
    // behind.
    await db.migrateTable<CoreQuestionStateRow, CoreQuestionStateRow>(
      'questions',
      QUESTION_TABLE,
      ({ component, componentid, attemptid, slot, state }) => ({ component, componentid, attemptid, slot, state }),
    );
  },
};
