import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const DRAFTS_TABLE_NAME = 'editor_draft';

/** What tells drafts apart. */
export interface CoreEditorDraftKey {
  contextlevel: string;
  contextinstanceid: number;
  elementid: string;
  /** As text, in which the order of the parameters does not matter. */
  extraparams: string;
}

export interface CoreEditorDraft extends CoreEditorDraftKey {
  drafttext: string;
  /** What the text was before the user changed it. */
  originalcontent?: string | null;
  /** The editor that the draft belongs to. */
  pageinstance: string;
  /** In milliseconds. */
  timecreated: number;
  timemodified: number;
}

export const EDITOR_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreEditorProvider',
  version: 1,
  tables: [{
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
  }],
};
