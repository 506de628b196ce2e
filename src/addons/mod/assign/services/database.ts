import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE = 'addon_mod_assign_submissions';
export const ADDON_MOD_ASSIGN_GRADES_TABLE = 'addon_mod_assign_submissions_grading';

/** Work that the site doesn't have yet. Times are in seconds, flags 1 or 0. */
export interface AddonModAssignSubmissionRecord extends RowWithSent {
  assignid: number;
  courseid: number;
  userid: number;
  /** JSON. */
  plugindata: string;
  /** When the site's submission was changed last, as far as the device knew when the work was stored. */
  onlinetimemodified: number;
  timecreated: number;
  timemodified: number;
  submitted: number;
  submissionstatement?: number | null;
}

/** A grade that the site doesn't have yet. */
export interface AddonModAssignGradeRecord {
  assignid: number;
  /** Negative for what a whole group got before this member got another grade. */
  userid: number;
  courseid: number;
  /** Below 0 for none; null when the site's grade stays as it is. */
  grade: number | null;
  attemptnumber: number;
  addattempt: number;
  workflowstate: string;
  applytoall: number;
  /** JSON, as `plugindata`. */
  outcomes: string;
  plugindata: string;
  timemodified: number;
}

export const ADDON_MOD_ASSIGN_SCHEMA: CoreSiteSchema = {
  name: 'AddonModAssignOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE, ADDON_MOD_ASSIGN_GRADES_TABLE],
  tables: [
    {
      name: ADDON_MOD_ASSIGN_SUBMISSIONS_TABLE,
      columns: [
        { name: 'assignid', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'plugindata', type: 'TEXT' },
        { name: 'onlinetimemodified', type: 'INTEGER' },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'submitted', type: 'INTEGER' },
        { name: 'submissionstatement', type: 'INTEGER' },
        { name: 'sent', type: 'TEXT' },
      ],
      primaryKeys: ['assignid', 'userid'],
    },
    {
      name: ADDON_MOD_ASSIGN_GRADES_TABLE,
      columns: [
        { name: 'assignid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'grade', type: 'REAL' },
        { name: 'attemptnumber', type: 'INTEGER' },
        { name: 'addattempt', type: 'INTEGER' },
        { name: 'workflowstate', type: 'TEXT' },
        { name: 'applytoall', type: 'INTEGER' },
        { name: 'outcomes', type: 'TEXT' },
        { name: 'plugindata', type: 'TEXT' },
        { name: 'timemodified', type: 'INTEGER' },
      ],
      primaryKeys: ['assignid', 'userid'],
    },
  ],
};
