import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { AddonModFeedbackResponses } from '../types';

export const ADDON_MOD_FEEDBACK_RESPONSES_TABLE = 'addon_mod_feedback_responses';

/** The answers of one page that wait on the device. */
export interface AddonModFeedbackOfflineResponse {
  feedbackid: number;
  page: number;
  courseid: number;
  responses: AddonModFeedbackResponses;
  /** In seconds, by the site's clock. */
  timemodified: number;
  /**
   * 1 when the user went back from the page. The site must know, as it would take the last page for the end of the form
   * otherwise.
   */
  goprevious: number;
  /**
   * When the page was sent first, if the site has not replied: it may have got it. In seconds, by the site's clock.
   */
  sentat?: number | null;
}

/** The record in the database, where the answers are JSON text. */
export type AddonModFeedbackResponseDBRecord = Omit<AddonModFeedbackOfflineResponse, 'responses'> & {
  responses: string;
};

export const ADDON_MOD_FEEDBACK_SCHEMA: CoreSiteSchema = {
  name: 'AddonModFeedbackOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_FEEDBACK_RESPONSES_TABLE],
  tables: [
    {
      name: ADDON_MOD_FEEDBACK_RESPONSES_TABLE,
      columns: [
        { name: 'feedbackid', type: 'INTEGER' },
        { name: 'page', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'responses', type: 'TEXT' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'goprevious', type: 'INTEGER', notNull: true, default: 0 },
        { name: 'sentat', type: 'INTEGER' },
      ],
      primaryKeys: ['feedbackid', 'page'],
    },
  ],
};
