import { askSite } from '@/core/classes/arrived';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';
import { AddonPrivateFiles } from './privatefiles';

/** Holds a file while it is uploaded. The name begins with "offline", as the user's own work is never tidied up. */
export const getUploadFolder = (begun: number, siteId: string): string =>
  CorePath.concatenatePaths(CoreFile.getSiteFolder(siteId), `offlineprivatefiles/${begun}`);

/** What a site adds to the name of a file when it has another one with that name. */
const COUNTER = / \(\d+\)(?=(\.[^.]*)?$)/;

/** Whether a file has come since a time, in seconds: the answer may be lost, but not the file. */
export async function hasArrived(file: FileEntry, since: number, siteId: string): Promise<boolean> {
  const { size } = await CoreFile.getFileObjectFromFileEntry(file);
  const instanceid = (await CoreSites.getSite(siteId)).getUserId();
  const root = { ...AddonPrivateFiles.getPrivateFilesRootParams(), instanceid };
  const files = await askSite(() => AddonPrivateFiles.getFiles(root, siteId, CoreSitesReadingStrategy.ONLY_NETWORK));
  return files.some(
    ({ filename, filesize, timemodified = 0 }) =>
      [filename, filename.replace(COUNTER, '')].includes(file.name) &&
      (!filesize || filesize === size) &&
      timemodified >= since,
  );
}
