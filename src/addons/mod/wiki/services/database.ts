import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_MOD_WIKI_NEW_PAGES_TABLE = 'addon_mod_wiki_new_pages_store';

/**
 * A page that the site doesn't have yet. It has the members of a page of the site, as far as there is something to say.
 */
export interface AddonModWikiStoredPage extends RowWithSent {
  wikiid: number;
  /** 0 when the site doesn't have the subwiki either. */
  subwikiid: number;
  userid: number;
  groupid: number;
  title: string;
  /** HTML. */
  cachedcontent: string;
  contentformat: string;
  /** In milliseconds. */
  timecreated: number;
  timemodified: number;
  caneditpage: number;
}

export const ADDON_MOD_WIKI_SCHEMA: CoreSiteSchema = {
  name: 'AddonModWikiOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_WIKI_NEW_PAGES_TABLE],
  tables: [
    {
      name: ADDON_MOD_WIKI_NEW_PAGES_TABLE,
      columns: [
        { name: 'wikiid', type: 'INTEGER' },
        { name: 'subwikiid', type: 'INTEGER' },
        { name: 'userid', type: 'INTEGER' },
        { name: 'groupid', type: 'INTEGER' },
        { name: 'title', type: 'TEXT' },
        { name: 'cachedcontent', type: 'TEXT' },
        { name: 'contentformat', type: 'TEXT' },
        { name: 'courseid', type: 'INTEGER' }, // unused
        { name: 'timecreated', type: 'INTEGER' },
        { name: 'timemodified', type: 'INTEGER' },
        { name: 'caneditpage', type: 'INTEGER' },
        { name: 'sent', type: 'TEXT' },
      ],
      primaryKeys: ['wikiid', 'subwikiid', 'userid', 'groupid', 'title'],
    },
  ],
};
