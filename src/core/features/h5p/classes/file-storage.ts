import { CoreFile, isNotFound } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreH5PCachedAssetDBRecord } from '../services/database';
import type { CoreH5PLibraryData } from '../types';
import { getContentFolderNameByUrl, getH5PFolderPath } from './folders';
import type { CoreH5PFramework } from './framework';
import { libraryToFolderName } from './names';

const PAGE = 'index.html';

/** Places libraries, contents and their pages in the folder of an account. Paths are relative to the base folder. */
export class CoreH5PFileStorage {
  constructor(private readonly h5pFramework: CoreH5PFramework) {}

  /** Where the player's own files are, on the app's host as well as on that of stored pages. */
  getCoreH5PPath(): string {
    return `${CoreFile.getWWWAbsolutePath()}assets/lib/h5p/`;
  }

  getExternalH5PFolderPath(siteId = CoreSites.getCurrentSiteId()): string {
    return getH5PFolderPath(siteId);
  }

  getLibrariesFolderPath(siteId?: string): string {
    return `${this.getExternalH5PFolderPath(siteId)}/libraries`;
  }

  getContentFolderPath(folderName: string, siteId?: string): string {
    return `${this.getExternalH5PFolderPath(siteId)}/contents/${folderName}`;
  }

  getContentIndexPath(folderName: string, siteId?: string): string {
    return `${this.getContentFolderPath(folderName, siteId)}/${PAGE}`;
  }

  /** Rejects when there is no page. */
  async getContentIndexFileUrl(fileUrl: string, siteId?: string): Promise<string> {
    const folderName = await this.getContentFolderNameByUrl(fileUrl, siteId);
    return (await CoreFile.getFile(this.getContentIndexPath(folderName, siteId))).toURL();
  }

  getContentFolderNameByUrl(fileUrl: string, siteId?: string): Promise<string> {
    return getContentFolderNameByUrl(fileUrl, siteId);
  }

  /** Installs the files of a library. An older version of it stays until the new one is complete. */
  async saveLibrary(library: CoreH5PLibraryData, siteId?: string): Promise<void> {
    const folder = `${this.getLibrariesFolderPath(siteId)}/${libraryToFolderName(library)}`;
    await replaceFolder(library.uploadDirectory!, folder);
  }

  async saveContent(unpackedFolder: string, folderName: string, siteId?: string): Promise<void> {
    await replaceFolder(unpackedFolder, this.getContentFolderPath(folderName, siteId));
  }

  async deleteContentIndex(folderName: string, siteId?: string): Promise<void> {
    await CoreFile.removeFile(this.getContentIndexPath(folderName, siteId));
  }

  async deleteContentFolder(folderName: string, siteId?: string): Promise<void> {
    await removeFolder(this.getContentFolderPath(folderName, siteId));
  }

  /** Deletes the pages of all contents that use a library, as they contain the names of its files. */
  async deleteContentIndexesForLibrary(libraryId: number, siteId?: string): Promise<void> {
    const contents = await this.h5pFramework.getContentsOfLibrary(libraryId, siteId);
    await Promise.all(
      contents.map(({ foldername }) => CoreUtils.ignoreErrors(this.deleteContentIndex(foldername, siteId))),
    );
  }

  async deleteCachedAssets(assets: CoreH5PCachedAssetDBRecord[], siteId?: string): Promise<void> {
    const folders = new Set(
      assets.map(({ foldername }) => `${this.getContentFolderPath(foldername, siteId)}/cachedassets`),
    );
    await Promise.all([...folders].map(removeFolder));
  }
}

/**
 * Moves a folder to the place of another one. The old one is deleted only after the new one is complete. Browsers move
 * each file on its own, which takes seconds for a large library.
 */
async function replaceFolder(source: string, target: string): Promise<void> {
  const outgoing = `${target}.old`;
  await removeFolder(outgoing); // left behind if the app was closed during an earlier move
  const hasOld = await CoreUtils.promiseWorks(CoreFile.getDir(target));
  if (hasOld) await CoreFile.moveFile(target, outgoing);
  try {
    await CoreFile.moveFile(source, target);
  } catch (error) {
    await CoreUtils.ignoreErrors(removeFolder(target)); // an error here must not replace the first one
    if (hasOld) await CoreFile.moveFile(outgoing, target);
    throw error;
  }
  await CoreUtils.ignoreErrors(removeFolder(outgoing));
}

async function removeFolder(path: string): Promise<void> {
  await CoreFile.removeDir(path).catch((error: unknown) => {
    if (!isNotFound(error)) throw error;
  });
}
