import type { CoreSiteSchema } from '@/core/classes/database/schema';

/**
 * Older versions kept the last chapter of each book here. Now that is among what the site remembers of all activities.
 */
export const ADDON_MOD_BOOK_SCHEMA: CoreSiteSchema = {
  name: 'AddonModBookProvider',
  version: 1,
  tables: [
    {
      name: 'addon_mod_book_last_chapter_viewed',
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'chapterid', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};
