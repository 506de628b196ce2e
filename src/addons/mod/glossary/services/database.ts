import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import type { AddonModGlossaryEntryOptions } from '../types';

export const ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE = 'addon_mod_glossary_entry_glossaryid';
/** The name has a slip of the pen in it, and stays: devices hold entries under it. */
export const ADDON_MOD_GLOSSARY_OFFLINE_TABLE = 'addon_mod_glossary_entrues';

/** In which page of the alphabetical list an entry was seen last. */
export interface AddonModGlossaryEntryPage {
  entryid: number;
  glossaryid: number;
  pagefrom: number;
}

/** An entry that the site doesn't have yet. */
export interface AddonModGlossaryOfflineEntry extends RowWithSent {
  glossaryid: number;
  courseid: number;
  concept: string;
  definition: string;
  /** "html" */
  definitionformat: string;
  userid: number;
  /** In milliseconds. Tells the entry from others of the glossary. */
  timecreated: number;
  options: AddonModGlossaryEntryOptions;
  attachments?: CoreFileUploaderStoreFilesResult;
}

/** As it is stored: with JSON text. */
export type AddonModGlossaryOfflineEntryDBRecord = Omit<AddonModGlossaryOfflineEntry, 'options' | 'attachments'> & {
  options: string;
  attachments: string | null;
};

export const ADDON_MOD_GLOSSARY_SCHEMA: CoreSiteSchema = {
  name: 'AddonModGlossaryProvider',
  version: 1,
  tables: [
    {
      name: ADDON_MOD_GLOSSARY_ENTRY_PAGES_TABLE,
      columns: [
        { name: 'entryid', type: 'INTEGER', primaryKey: true },
        { name: 'glossaryid', type: 'INTEGER' },
        { name: 'pagefrom', type: 'INTEGER' },
      ],
    },
  ],
};

export const ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA: CoreSiteSchema = {
  name: 'AddonModGlossaryOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_GLOSSARY_OFFLINE_TABLE],
  tables: [
    {
      name: ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
      columns: [
        { name: 'glossaryid', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'concept', type: 'TEXT' },
        { name: 'definition', type: 'TEXT' },
        { name: 'definitionformat', type: 'TEXT' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'options', type: 'TEXT' },
        { name: 'attachments', type: 'TEXT' },
        { name: 'sent', type: 'TEXT' },
      ],
      primaryKeys: ['glossaryid', 'concept', 'timecreated'],
    },
  ],
};
