import { CoreError } from '@/core/classes/errors/error';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';

/** The account's folder for all that H5P keeps. Its contents and their libraries are shown as one package. */
export function getH5PFolderPath(siteId: string): string {
  return `${CoreFile.getSiteFolder(siteId)}/h5p`;
}

/** Where a package is unpacked before it is stored. */
export function getUnpackedFolderPath(folderName: string): string {
  return `${CoreFileProvider.TMPFOLDER}/h5p/${folderName}`;
}

/** The folder of a package's content: it is called as the file pool calls the package. */
export async function getContentFolderNameByUrl(
  fileUrl: string,
  siteId = CoreSites.getCurrentSiteId(),
): Promise<string> {
  const file = await CorePluginFileDelegate.getDownloadableFile({ fileurl: fileUrl }, siteId);
  const url = CoreFileHelper.getFileUrl(file);
  if (!url) throw new CoreError(`"${fileUrl}" can't be downloaded.`);
  return CoreFilepool.getFileIdByUrl(url);
}
