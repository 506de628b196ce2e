import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const PACKAGE_RESULTS_TABLE_NAME = 'package_results';

/** Something that was done in a stored package. */
export interface CorePackageResultsRecord {
  /** Given by the page around the package. */
  id: string;
  /** Who deals with it. */
  source: string;
  /** When it was done or, after that, dealt with; in milliseconds, by the clock of the device. */
  time: number;
  /** JSON. Empty once it has been dealt with: the row stays for a while, as the page around the package may send it again. */
  results: string | null;
}

export const PACKAGE_RESULTS_SCHEMA: CoreSiteSchema = {
  name: 'CorePackageResultsService',
  version: 1,
  tables: [
    {
      name: PACKAGE_RESULTS_TABLE_NAME,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'source', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER', notNull: true },
        { name: 'results', type: 'TEXT' },
      ],
    },
  ],
};
