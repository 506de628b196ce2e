import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModDataEntryAction } from '../constants';
import type { AddonModDataEditItem } from '../types';

export const ADDON_MOD_DATA_ENTRIES_TABLE = 'addon_mod_data_entry_1';

/** Something that was done with an entry and that the site doesn't know of. */
export interface AddonModDataOfflineAction extends RowWithSent {
  dataid: number;
  courseid: number;
  /** Only of an added entry. */
  groupid: number;
  action: AddonModDataEntryAction;
  /** Negative for an entry that the site doesn't have. */
  entryid: number;
  fields: AddonModDataEditItem[];
  /** In milliseconds. */
  timemodified: number;
  /** When it was sent without an answer of the site, which may have it. In seconds; empty when there is no such doubt. */
  sentat?: number | null;
}

/** As it is stored: the fields are JSON text. */
export type AddonModDataEntryDBRecord = Omit<AddonModDataOfflineAction, 'fields'> & { fields: string };

export const AddonModDataOfflineDbSchema: CoreSiteSchema = {
  name: 'AddonModDataOfflineProvider',
  version: 3,
  unsent: [ADDON_MOD_DATA_ENTRIES_TABLE],
  tables: [{
    name: ADDON_MOD_DATA_ENTRIES_TABLE,
    columns: [
      { name: 'dataid', type: 'INTEGER' },
      { name: 'courseid', type: 'INTEGER' },
      { name: 'groupid', type: 'INTEGER' },
      { name: 'action', type: 'TEXT' },
      { name: 'entryid', type: 'INTEGER' },
      { name: 'fields', type: 'TEXT' },
      { name: 'timemodified', type: 'INTEGER' },
      { name: 'sentat', type: 'INTEGER' },
      { name: 'sent', type: 'TEXT' },
    ],
    primaryKeys: ['dataid', 'entryid', 'action'],
  }],
};
