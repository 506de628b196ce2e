import { CoreDB } from '@/core/services/db';
import { takeDatabases } from '@/device';
import type { GalleryExample } from './example';

/** Writes to a database of the device without a pause, always two records at a time. */
class Diary {
  /** Number of records in both tables when the database was opened. */
  found = '';
  /** Number of pairs that the database has confirmed. */
  saved = 0;

  constructor() {
    void this.write();
  }

  private async write(): Promise<void> {
    await takeDatabases();
    const db = CoreDB.getDB('diary');
    for (const table of ['days', 'nights']) await db.createTable(table, [{ name: 'text', type: 'TEXT' }]);
    this.saved = await db.countRecords('days');
    this.found = `${this.saved} days, ${await db.countRecords('nights')} nights`;
    for (;;) {
      const text = 'Quiet. '.repeat(200);
      await db.executeBatch([
        ['INSERT INTO days VALUES (?)', [text]],
        ['INSERT INTO nights VALUES (?)', [text]],
      ]);
      this.saved++;
    }
  }
}

export const storageExamples: GalleryExample[] = [
  {
    title: 'A diary that is always written',
    template:
      '<p>Found: <output id="found">{{ found }}</output></p><p>Saved: <output id="saved">{{ saved }}</output></p>',
    context: Diary,
  },
];
