import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_PRIVATEFILES_UPLOADS_TABLE = 'addon_privatefiles_uploads';

/** A file that the site did not get, as the line was lost or the app has ended. It lies in a folder of its own. */
export interface AddonPrivateFilesUpload {
  /** When the upload has begun, in milliseconds; names the folder. */
  begun: number;
  name: string;
  /** The same moment by the clock of the site, in seconds. */
  since: number;
}

export const ADDON_PRIVATEFILES_SCHEMA: CoreSiteSchema = {
  name: 'AddonPrivateFilesUploads',
  version: 1,
  unsent: [ADDON_PRIVATEFILES_UPLOADS_TABLE],
  tables: [
    {
      name: ADDON_PRIVATEFILES_UPLOADS_TABLE,
      columns: [
        { name: 'begun', type: 'INTEGER', primaryKey: true },
        { name: 'name', type: 'TEXT' },
        { name: 'since', type: 'INTEGER' },
      ],
    },
  ],
};
