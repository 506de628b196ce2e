/*
 * Lays out the four tables that hold workshop changes on the device: one for submissions, one for
 * assessments and two for their evaluation. Each exported record type mirrors the columns of one
 * table, so a new column has to be added in both places. The three columns of `Change` are shared
 * by all four, and structured values are kept as JSON in text columns. Every table is also listed
 * under `unsent`.
 */
import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModWorkshopAction } from '../constants';

export const ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE = 'addon_mod_workshop_submissions';
export const ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE = 'addon_mod_workshop_assessments';
export const ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE = 'addon_mod_workshop_evaluate_submissions';
export const ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE = 'addon_mod_workshop_evaluate_assessments';

/** What all changes have that wait on the device. Times are in seconds. */
interface Change {
  workshopid: number;
  courseid: number;
  timemodified: number;
}

/**
 * The key is workshop, action and submission together, so two different actions on the same
 * submission wait in two rows. New submissions all have the id 0, so a workshop can hold only one
 * of them per action.
 */
export interface AddonModWorkshopSubmissionRecord extends Change, RowWithSent {
  title: string;
  content: string;
  /** JSON: the files that belong to it; empty for none. */
  attachmentsid: string;
  action: AddonModWorkshopAction;
  /** 0 for a new one. */
  submissionid: number;
}

/**
 * One row per workshop and assessment. The evaluation of the same assessment has its own table, so
 * both can wait at once.
 */
export interface AddonModWorkshopAssessmentRecord extends Change {
  assessmentid: number;
  /** JSON. */
  inputdata: string;
}

export interface AddonModWorkshopEvaluateSubmissionRecord extends Change {
  submissionid: number;
  feedbacktext: string;
  published: number;
  /** JSON. */
  gradeover: string;
}

export interface AddonModWorkshopEvaluateAssessmentRecord extends Change {
  assessmentid: number;
  feedbacktext: string;
  weight: number;
  /** JSON. */
  gradinggradeover: string;
}

/**
 * Spread into each table below. Without `as const` the type would widen to `string` here, away
 * from the schema, and no longer fit its columns.
 */
const CHANGE_COLUMNS = [
  { name: 'workshopid', type: 'INTEGER' as const },
  { name: 'courseid', type: 'INTEGER' as const },
  { name: 'timemodified', type: 'INTEGER' as const },
];

export const ADDON_MOD_WORKSHOP_SCHEMA: CoreSiteSchema = {
  name: 'AddonModWorkshopOfflineProvider',
  version: 2,
  unsent: [
    ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
    ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
    ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
    ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
  ],
  tables: [
    {
      name: ADDON_MOD_WORKSHOP_SUBMISSIONS_TABLE,
      columns: [
        ...CHANGE_COLUMNS,
        { name: 'title', type: 'TEXT' },
        { name: 'content', type: 'TEXT' },
        { name: 'attachmentsid', type: 'TEXT' },
        { name: 'action', type: 'TEXT' },
        { name: 'submissionid', type: 'INTEGER' },
        { name: 'sent', type: 'TEXT' },
      ],
      primaryKeys: ['workshopid', 'action', 'submissionid'],
    },
    {
      name: ADDON_MOD_WORKSHOP_ASSESSMENTS_TABLE,
      columns: [...CHANGE_COLUMNS, { name: 'assessmentid', type: 'INTEGER' }, { name: 'inputdata', type: 'TEXT' }],
      primaryKeys: ['workshopid', 'assessmentid'],
    },
    {
      name: ADDON_MOD_WORKSHOP_EVALUATE_SUBMISSIONS_TABLE,
      columns: [
        ...CHANGE_COLUMNS,
        { name: 'submissionid', type: 'INTEGER' },
        { name: 'feedbacktext', type: 'TEXT' },
        { name: 'published', type: 'INTEGER' },
        { name: 'gradeover', type: 'TEXT' },
      ],
      primaryKeys: ['workshopid', 'submissionid'],
    },
    {
      name: ADDON_MOD_WORKSHOP_EVALUATE_ASSESSMENTS_TABLE,
      columns: [
        ...CHANGE_COLUMNS,
        { name: 'assessmentid', type: 'INTEGER' },
        { name: 'feedbacktext', type: 'TEXT' },
        { name: 'weight', type: 'INTEGER' },
        { name: 'gradinggradeover', type: 'TEXT' },
      ],
      primaryKeys: ['workshopid', 'assessmentid'],
    },
  ],
};
