import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const DRAFTS_TABLE_NAME = 'editor_draft';

/** The values that identify a draft. */
export interface CoreEditorDraftKey {
  contextlevel: string;
  contextinstanceid: number;
  elementid: string;
  /** The parameters as text, sorted by name. */
  extraparams: string;
}

export interface CoreEditorDraft extends CoreEditorDraftKey {
  drafttext: string;
  /** The text before the user has changed it. */
  originalcontent?: string | null;
  /** Id of the editor to which the draft belongs. */
  pageinstance: string;
  /** In milliseconds. */
  timecreated: number;
  timemodified: number;
}

export const EDITOR_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreEditorProvider',
  version: 1,
  tables: [
    {
      name: DRAFTS_TABLE_NAME,
      columns: [
        { name: 'contextlevel', type: 'TEXT' },
        { name: 'contextinstanceid', type: 'INTEGER' },
        { name: 'elementid', type: 'TEXT' },
        { name: 'extraparams', type: 'TEXT' },
        { name: 'drafttext', type: 'TEXT', notNull: true },
        { name: 'originalcontent', type: 'TEXT' },
        { name: 'pageinstance', type: 'TEXT', notNull: true },
        { name: 'timecreated', type: 'INTEGER', notNull: true },
        { name: 'timemodified', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['contextlevel', 'contextinstanceid', 'elementid', 'extraparams'],
    },
  ],
};
