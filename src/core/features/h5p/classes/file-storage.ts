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

  /** Installs the files of a library, in the place of those of an older version. */
  async saveLibrary(library: CoreH5PLibraryData, siteId?: string): Promise<void> {
    const folder = `${this.getLibrariesFolderPath(siteId)}/${libraryToFolderName(library)}`;
    await CoreFile.replaceDir(library.uploadDirectory!, folder);
  }

  async saveContent(unpackedFolder: string, folderName: string, siteId?: string): Promise<void> {
    await CoreFile.replaceDir(unpackedFolder, this.getContentFolderPath(folderName, siteId));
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

async function removeFolder(path: string): Promise<void> {
  await CoreFile.removeDir(path).catch((error: unknown) => {
    if (!isNotFound(error)) throw error;
  });
}
