import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModSurveyAnswer } from '../types';

export const ADDON_MOD_SURVEY_ANSWERS_TABLE = 'addon_mod_survey_answers';

/** Answers that wait on the device. */
export interface AddonModSurveyOfflineData {
  surveyid: number;
  /** Name of the survey. */
  name: string;
  courseid: number;
  userid: number;
  answers?: AddonModSurveyAnswer[];
  /** In milliseconds. */
  timecreated: number;
  /**
   * When the answers were sent without hearing from the site, which may have them. In seconds; empty when they were not
   * sent yet.
   */
  sentat?: number | null;
}

/** The record in the database, where the answers are JSON text. */
export type AddonModSurveyAnswersDBRecord = Omit<AddonModSurveyOfflineData, 'answers'> & { answers: string };

export const ADDON_MOD_SURVEY_SCHEMA: CoreSiteSchema = {
  name: 'AddonModSurveyOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_SURVEY_ANSWERS_TABLE],
  tables: [
    {
      name: ADDON_MOD_SURVEY_ANSWERS_TABLE,
      columns: [
        { name: 'surveyid', type: 'INTEGER' },
        { name: 'name', type: 'TEXT' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'answers', type: 'TEXT' },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'sentat', type: 'INTEGER' },
      ],
      primaryKeys: ['surveyid', 'userid'],
    },
  ],
};
