import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModDataEntryAction } from '../constants';
import type { AddonModDataEditItem } from '../types';

export const ADDON_MOD_DATA_ENTRIES_TABLE = 'addon_mod_data_entry_1';

/** A change of an entry that is stored on the device until it is sent. */
export interface AddonModDataOfflineAction extends RowWithSent {
  dataid: number;
  courseid: number;
  /** Only set for new entries. */
  groupid: number;
  action: AddonModDataEntryAction;
  /** Negative if the site doesn't have the entry yet. */
  entryid: number;
  fields: AddonModDataEditItem[];
  /** Time in milliseconds. */
  timemodified: number;
  /**
   * When the change was sent without getting an answer, in seconds. The site may have received it. Empty if the change
   * was never sent.
   */
  sentat?: number | null;
}

/** The record in the database of the device. The fields are JSON. */
export type AddonModDataEntryDBRecord = Omit<AddonModDataOfflineAction, 'fields'> & { fields: string };

export const AddonModDataOfflineDbSchema: CoreSiteSchema = {
  name: 'AddonModDataOfflineProvider',
  version: 3,
  unsent: [ADDON_MOD_DATA_ENTRIES_TABLE],
  tables: [
    {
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
    },
  ],
};
