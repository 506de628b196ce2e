import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModScormDataValue, AddonModScormUserDataMap } from '../types';

export const ADDON_MOD_SCORM_ATTEMPTS_TABLE = 'addon_mod_scorm_attempts';
export const ADDON_MOD_SCORM_TRACKS_TABLE = 'addon_mod_scorm_tracks';
export const ADDON_MOD_SCORM_SENT_TABLE = 'addon_mod_scorm_sent';
export const ADDON_MOD_SCORM_PLAYING_TABLE = 'addon_mod_scorm_playing';

/** An attempt on the device. */
export interface AddonModScormAttemptRow {
  scormid: number;
  userid: number;
  attempt: number;
  courseid: number;
  /** In seconds, as the next one. */
  timecreated: number;
  timemodified: number;
  /** JSON text: what the site had of the attempt when it went offline, or after only a part of it was sent. */
  snapshot?: string | null;
}

/** A value of an attempt on the device. */
export interface AddonModScormTrackRow {
  userid: number;
  scormid: number;
  scoid: number;
  attempt: number;
  element: string;
  /** JSON text. */
  value?: string | null;
  /** In seconds. */
  timemodified: number;
  /** Whether the site has it: 0 or 1. */
  synced: number;
}

/** A value that was sent, and to which the site has not replied: it may have it. */
export interface AddonModScormSentRow {
  scormid: number;
  attempt: number;
  scoid: number;
  element: string;
  value: string;
}

export type AddonModScormOfflineAttempt = Omit<AddonModScormAttemptRow, 'snapshot'> & {
  snapshot: AddonModScormUserDataMap | null;
};
export type AddonModScormOfflineTrack = Omit<AddonModScormTrackRow, 'value'> & { value: AddonModScormDataValue | null };

/**
 * A package that is being played. It stays when the app ends meanwhile, and the package may then hold results that have
 * not arrived.
 */
export interface AddonModScormPlayingRow {
  scormid: number;
  courseid: number;
  /** After which the package's folder is named. */
  moduleurl: string;
}

export const ADDON_MOD_SCORM_SCHEMA: CoreSiteSchema = {
  name: 'AddonModScormOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_SCORM_ATTEMPTS_TABLE],
  tables: [
    {
      name: ADDON_MOD_SCORM_ATTEMPTS_TABLE,
      columns: [
        { name: 'scormid', type: 'INTEGER', notNull: true },
        { name: 'userid', type: 'INTEGER', notNull: true },
        { name: 'attempt', type: 'INTEGER', notNull: true },
        { name: 'courseid', type: 'INTEGER', notNull: true },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'snapshot', type: 'TEXT' },
      ],
      primaryKeys: ['scormid', 'userid', 'attempt'],
    },
    {
      name: ADDON_MOD_SCORM_TRACKS_TABLE,
      columns: [
        { name: 'userid', type: 'INTEGER', notNull: true },
        { name: 'scormid', type: 'INTEGER', notNull: true },
        { name: 'scoid', type: 'INTEGER', notNull: true },
        { name: 'attempt', type: 'INTEGER', notNull: true },
        { name: 'element', type: 'TEXT', notNull: true },
        { name: 'value', type: 'TEXT' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'synced', type: 'INTEGER' },
      ],
      primaryKeys: ['userid', 'scormid', 'scoid', 'attempt', 'element'],
    },
    {
      name: ADDON_MOD_SCORM_SENT_TABLE,
      columns: [
        { name: 'scormid', type: 'INTEGER', notNull: true },
        { name: 'attempt', type: 'INTEGER', notNull: true },
        { name: 'scoid', type: 'INTEGER', notNull: true },
        { name: 'element', type: 'TEXT', notNull: true },
        { name: 'value', type: 'TEXT', notNull: true },
      ],
      primaryKeys: ['scormid', 'attempt', 'scoid', 'element', 'value'],
    },
    {
      name: ADDON_MOD_SCORM_PLAYING_TABLE,
      columns: [
        { name: 'scormid', type: 'INTEGER', primaryKey: true },
        { name: 'courseid', type: 'INTEGER', notNull: true },
        { name: 'moduleurl', type: 'TEXT', notNull: true },
      ],
    },
  ],
};
