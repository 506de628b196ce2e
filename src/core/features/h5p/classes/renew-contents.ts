import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreFile, CoreFileFormat } from '@/core/services/file';
import { CoreUtils } from '@/core/services/utils';
import { CORE_H5P_CONTENTS_TABLE as CONTENTS, type CoreH5PContentDBRecord } from '../services/database';
import { CoreH5P } from '../services/h5p';

type Params = Record<string, unknown> & { metadata?: object };

/**
 * Has stored contents made anew when they are played next. An earlier version left out what had been chosen from the
 * content itself, such as where something can be dragged, and put the title of the package in the place of the
 * content's own.
 */
export async function renewContents(db: SQLiteDB, siteId: string): Promise<void> {
  const { h5pFS } = CoreH5P.h5pCore;
  for (const { id, foldername, jsoncontent } of await db.getAllRecords<CoreH5PContentDBRecord>(CONTENTS)) {
    const file = `${h5pFS.getContentFolderPath(foldername, siteId)}/content.json`;
    // without the file, the content keeps the parameters that it has
    const params = await CoreUtils.ignoreErrors(CoreFile.readFile<Params>(file, CoreFileFormat.JSON));
    // stored metadata are from an earlier run of this function, which was interrupted when the app was ended
    const { title, metadata } = JSON.parse(jsoncontent) as Params;
    await db.updateRecords(
      CONTENTS,
      {
        filtered: null,
        ...(params && {
          jsoncontent: JSON.stringify({ ...params, metadata: { title, ...params.metadata, ...metadata } }),
        }),
      },
      { id },
    );
    await CoreUtils.ignoreErrors(h5pFS.deleteContentIndex(foldername, siteId)); // this fails if the content has no page
  }
}
