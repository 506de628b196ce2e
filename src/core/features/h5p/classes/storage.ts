/*
 * Writes a package that has already been read into the database and the file system. `savePackage`
 * stores the libraries first, because the main library is then looked up by its id, and the row of
 * the content before its files. The library objects are shared between the steps: `saveLibrary`
 * sets `libraryId` and `saveDependencies` on them, and `saveLibraries` reads both to decide whose
 * dependencies are written anew.
 */
import { CoreFile } from '@/core/services/file';
import { CoreUtils } from '@/core/services/utils';
import type { CoreH5PContentBeingSaved, CoreH5PLibraryData, CoreH5PPackageData } from '../types';
import type { CoreH5PCore } from './core';
import { getUnpackedFolderPath } from './folders';
import type { CoreH5PFramework } from './framework';
import { CoreH5PMetadata } from './metadata';

/** Stores packages that have been read. */
export class CoreH5PStorage {
  constructor(
    private readonly h5pCore: CoreH5PCore,
    private readonly h5pFramework: CoreH5PFramework,
  ) {}

  async savePackage(
    { librariesJsonData, mainJsonData, contentJsonData }: CoreH5PPackageData,
    folderName: string,
    fileUrl: string,
    skipContent = false,
    siteId?: string,
  ): Promise<CoreH5PContentBeingSaved> {
    if (this.h5pCore.mayUpdateLibraries()) await this.saveLibraries(librariesJsonData, folderName, siteId);

    const content: CoreH5PContentBeingSaved = { params: JSON.stringify(contentJsonData) };
    // The libraries are installed by now, but the result carries only `params`: no id, title or
    // library.
    if (skipContent) return content;
    if (typeof mainJsonData.title === 'string') content.title = mainJsonData.title;
    // Only the name is compared. The version comes from the entry that is found, and without one
    // the content gets no `library`.
    const main = mainJsonData.preloadedDependencies?.find(
      ({ machineName }) => machineName === mainJsonData.mainLibrary,
    );
    if (main) content.library = { ...main, libraryId: await this.h5pFramework.getLibraryIdByData(main, siteId) };

    await this.h5pCore.saveContent(content, folderName, fileUrl, siteId);
    try {
      await this.h5pCore.h5pFS.saveContent(`${getUnpackedFolderPath(folderName)}/content`, folderName, siteId);
    } catch (error) {
      // an error here must not replace the first one
      await CoreUtils.ignoreErrors(this.h5pFramework.deleteContentData(content.id!, siteId));
      throw error;
    }
    return content;
  }

  async saveLibraries(
    libraries: Record<string, CoreH5PLibraryData>,
    folderName?: string,
    siteId?: string,
  ): Promise<void> {
    await CoreFile.createDir(this.h5pCore.h5pFS.getLibrariesFolderPath(siteId));
    const all = Object.values(libraries);
    // This round ends before dependencies are written, so all libraries have been through
    // `saveLibrary` by then, whichever of them needs which.
    await Promise.all(all.map((library) => this.saveLibrary(library, siteId)));

    const saved = all.filter(({ saveDependencies, libraryId }) => saveDependencies && libraryId);
    await Promise.all(saved.map((library) => this.saveDependencies(library, siteId)));
    await this.h5pFramework.clearFilteredParameters(
      saved.map(({ libraryId }) => libraryId!),
      siteId,
    );
  }

  /** Installs a library unless the device has it, or a newer patch of it. */
  private async saveLibrary(library: CoreH5PLibraryData, siteId?: string): Promise<void> {
    // A failed lookup counts as "not installed", so the library is then stored as a new one.
    const installed = await this.h5pFramework.getLibraryByData(library, siteId).catch(() => undefined);
    library.libraryId = installed?.id;
    library.saveDependencies = !installed || (await this.h5pFramework.isPatchedLibrary(library, installed, siteId));
    if (!library.saveDependencies) return;

    if (typeof library.metadataSettings === 'object')
      library.metadataSettings = CoreH5PMetadata.boolifyAndEncodeSettings(library.metadataSettings);
    // first the files: when they don't fit, the older version goes on working for all other contents
    await this.h5pCore.h5pFS.saveLibrary(library, siteId);
    // The steps below rely on `libraryId` being set after this call, as a new library arrives
    // without one.
    await this.h5pFramework.saveLibraryData(library, siteId);
    await this.h5pCore.h5pFS.deleteContentIndexesForLibrary(library.libraryId!, siteId);
    // The new version may need other libraries. They are found when the parameters of its contents are worked out
    // again.
    const contents = await this.h5pFramework.getContentsOfLibrary(library.libraryId!, siteId);
    await Promise.all(contents.map(({ id }) => this.h5pFramework.updateContentFields(id, { filtered: null }, siteId)));
    if (this.h5pCore.aggregateAssets) {
      await this.h5pCore.h5pFS.deleteCachedAssets(
        await this.h5pFramework.deleteCachedAssets(library.libraryId!, siteId),
        siteId,
      );
    }
  }

  private async saveDependencies(library: CoreH5PLibraryData, siteId?: string): Promise<void> {
    const { libraryId, preloadedDependencies = [], dynamicDependencies = [], editorDependencies = [] } = library;
    // This has to end before the new rows are written, or it could delete them as well. It also
    // drops what an older patch needed and the new one no longer does.
    await this.h5pFramework.deleteLibraryDependencies(libraryId!, siteId);
    await Promise.all([
      this.h5pFramework.saveLibraryDependencies(library, preloadedDependencies, 'preloaded', siteId),
      this.h5pFramework.saveLibraryDependencies(library, dynamicDependencies, 'dynamic', siteId),
      this.h5pFramework.saveLibraryDependencies(library, editorDependencies, 'editor', siteId),
    ]);
  }
}
