import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_CHOICE_RESPONSES_TABLE = 'addon_mod_choice_responses';

/** An answer that waits on the device, or the request to take it back. */
export interface AddonModChoiceOfflineResponse {
  choiceid: number;
  /** Name of the choice. */
  name: string;
  courseid: number;
  userid: number;
  /** Ids of options. An empty list when deleting stands for all options. */
  responses: number[];
  /** 1 or 0. */
  deleting: number;
  /** In milliseconds. */
  timecreated: number;
}

/** The record in the database, where the ids are JSON text. */
export type AddonModChoiceResponseDBRecord = Omit<AddonModChoiceOfflineResponse, 'responses'> & { responses: string };

export const ADDON_MOD_CHOICE_SCHEMA: CoreSiteSchema = {
  name: 'AddonModChoiceOfflineProvider',
  version: 1,
  unsent: [ADDON_MOD_CHOICE_RESPONSES_TABLE],
  tables: [
    {
      name: ADDON_MOD_CHOICE_RESPONSES_TABLE,
      columns: [
        { name: 'choiceid', type: 'INTEGER' },
        { name: 'name', type: 'TEXT' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'responses', type: 'TEXT' },
        { name: 'deleting', type: 'INTEGER' },
        { name: 'timecreated', type: 'INTEGER' },
      ],
      primaryKeys: ['choiceid', 'userid'],
    },
  ],
};
