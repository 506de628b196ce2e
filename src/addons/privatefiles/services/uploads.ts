import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CorePath } from '@/core/singletons/path';
import { AddonPrivateFiles } from './privatefiles';

/** Holds a file while it is uploaded. The name begins with "offline", as the user's own work is never tidied up. */
export const getUploadFolder = (begun: number, siteId: string): string =>
  CorePath.concatenatePaths(CoreFile.getSiteFolder(siteId), `offlineprivatefiles/${begun}`);

/** Whether a private file has come since a time, in seconds: the answer may be lost, but not the file. */
export async function hasNewFile(name: string, since: number, siteId: string): Promise<boolean> {
  const instanceid = (await CoreSites.getSite(siteId)).getUserId();
  await AddonPrivateFiles.invalidateDirectory('my', undefined, siteId);
  const files = await AddonPrivateFiles.getFiles(
    { ...AddonPrivateFiles.getPrivateFilesRootParams(), instanceid },
    siteId,
  );
  return files.some(({ filename, timemodified = 0 }) => filename === name && timemodified >= since);
}
