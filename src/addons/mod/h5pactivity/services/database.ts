import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_H5PACTIVITY_PLAYING_TABLE = 'addon_mod_h5pactivity_playing';

/**
 * An activity that is being played. It stays when the app ends meanwhile, and something that was done in the content
 * may then not have arrived.
 */
export interface AddonModH5PActivityPlayingRow {
  contextid: number;
  courseid: number;
  name: string;
}

export const ADDON_MOD_H5PACTIVITY_SCHEMA: CoreSiteSchema = {
  name: 'AddonModH5PActivityPlaybackProvider',
  version: 1,
  tables: [
    {
      name: ADDON_MOD_H5PACTIVITY_PLAYING_TABLE,
      columns: [
        { name: 'contextid', type: 'INTEGER', primaryKey: true },
        { name: 'courseid', type: 'INTEGER', notNull: true },
        { name: 'name', type: 'TEXT', notNull: true },
      ],
    },
  ],
};
