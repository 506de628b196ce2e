import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const CORE_XAPI_STATEMENTS_TABLE = 'core_xapi_statements';
export const CORE_XAPI_STATES_TABLE = 'core_xapi_states';

/** Results that belong together. */
export interface CoreXAPIStatementsDBRecord extends RowWithSent {
  id: number;
  contextid: number;
  component: string;
  /** JSON text. */
  statements: string;
  /** By the site's clock, in milliseconds. */
  timecreated: number;
  courseid: number | null;
  /** Name of the activity. */
  extra: string | null;
}

/** How far somebody is with a content. */
export interface CoreXAPIStateDBRecord {
  component: string;
  /** Context id of the activity. */
  itemid: number;
  stateid: string;
  statedata: string;
  registration: string | null;
  /** By the site's clock, in milliseconds. */
  timecreated: number;
  timemodified: number;
  courseid: number | null;
  /** Name of the activity. */
  extra: string | null;
}

export const CORE_XAPI_SCHEMA: CoreSiteSchema = {
  name: 'CoreXAPIOfflineProvider',
  version: 2,
  unsent: [CORE_XAPI_STATEMENTS_TABLE, CORE_XAPI_STATES_TABLE],
  tables: [
    {
      name: CORE_XAPI_STATEMENTS_TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'contextid', type: 'INTEGER' },
        { name: 'component', type: 'TEXT' },
        { name: 'statements', type: 'TEXT' },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'extra', type: 'TEXT' },
        { name: 'sent', type: 'TEXT' },
      ],
    },
    {
      // There is no primary key, as SQLite takes each missing registration for another one. So the service makes sure
      // that there is one row for each state.
      name: CORE_XAPI_STATES_TABLE,
      columns: [
        { name: 'component', type: 'TEXT' },
        { name: 'itemid', type: 'INTEGER' },
        { name: 'stateid', type: 'TEXT' },
        { name: 'statedata', type: 'TEXT' },
        { name: 'registration', type: 'TEXT' },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'extra', type: 'TEXT' },
      ],
    },
  ],
};
