/*
 * Reads the JSON files of an unpacked package and returns its main data, its content and its
 * libraries, or rejects. `processH5PFiles` reads the three parts at once and turns any failure
 * there into one `CoreH5PDamagedError`, while a library that can't be found leads to an error that
 * names it. Libraries are keyed by the text of `libraryToString`, and dependencies are compared
 * with these keys. Nothing is stored here.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreFile, CoreFileFormat, type FileEntry } from '@/core/services/file';
import { CoreUtils } from '@/core/services/utils';
import { CoreLogger } from '@/core/singletons/logger';
import type {
  CoreH5PLibraryData,
  CoreH5PLibraryName,
  CoreH5PMainJSONData,
  CoreH5PPackageData,
  CoreH5PSemantics,
} from '../types';
import { CoreH5PDamagedError } from './damaged-error';
import type { CoreH5PFramework } from './framework';
import { missingDependency } from './library-records';
import { libraryToString } from './names';

/** Folders are named after libraries, so their names must not lead anywhere else. */
const NAME = /^\w[\w.-]*$/;

/**
 * The key is the library that is missing, and `libString` the one that needs it: when A 1.0 needs
 * B 2.1, the entry `B 2.1` has the `libString` `A 1.0`.
 */
type Missing = Record<string, CoreH5PLibraryName & { libString: string }>;

/** Reads an unpacked package, and finds out whether it can be installed. */
export class CoreH5PValidator {
  private readonly logger = CoreLogger.getInstance('CoreH5PValidator');

  constructor(private readonly h5pFramework: CoreH5PFramework) {}

  /** @param entries What lies in the root folder of the package. */
  async processH5PFiles(packagePath: string, entries: FileEntry[], siteId?: string): Promise<CoreH5PPackageData> {
    const [mainJsonData, contentJsonData, librariesJsonData] = await Promise.all([
      this.readH5PJsonFile(packagePath),
      this.readH5PContentJsonFile(packagePath),
      this.getPackageLibrariesData(packagePath, entries),
    ]).catch((error: unknown) => {
      this.logger.error('Error reading a package', error); // only logged, as the details are for developers
      throw new CoreH5PDamagedError();
    });
    // Only the first one is reported, even when several are missing.
    const [missing] = Object.entries(await this.getMissingLibraries(librariesJsonData, siteId));
    if (missing) throw missingDependency(missing[1].libString, missing[0]);
    return { librariesJsonData, mainJsonData, contentJsonData };
  }

  async readH5PJsonFile(packagePath: string): Promise<CoreH5PMainJSONData> {
    return CoreFile.readFile<CoreH5PMainJSONData>(`${packagePath}/h5p.json`, CoreFileFormat.JSON);
  }

  async readH5PContentJsonFile(packagePath: string): Promise<unknown> {
    return CoreFile.readFile<unknown>(`${packagePath}/content/content.json`, CoreFileFormat.JSON);
  }

  async getPackageLibrariesData(
    packagePath: string,
    entries: FileEntry[],
  ): Promise<Record<string, CoreH5PLibraryData>> {
    // Folders such as `_x` or `.git` are never opened, so whatever they hold can't make the
    // package count as damaged.
    const folders = entries.filter(({ name, isDirectory }) => isDirectory && name !== 'content' && !/^[._]/.test(name));
    const libraries = await Promise.all(folders.map((folder) => this.getLibraryData(folder, packagePath)));
    // The key comes from `library.json`, not from the name of the folder. If two folders hold the
    // same library, the later one wins.
    return Object.fromEntries(libraries.map((library) => [libraryToString(library), library]));
  }

  /** Leaves out the translations: there are thousands, and only the editors of contents show them. */
  async getLibraryData({ name }: FileEntry, packagePath: string): Promise<CoreH5PLibraryData> {
    const path = `${packagePath}/${name}`;
    const [library, semantics, hasIcon] = await Promise.all([
      this.readLibraryJsonFile(path),
      this.readLibrarySemanticsFile(path),
      this.libraryHasIcon(path),
    ]);
    // This has to wait for `library.json`, which lists the files to look for.
    await this.checkPlayedFiles(path, library);
    return { ...library, semantics, hasIcon, uploadDirectory: path };
  }

  /** Rejects when there is less to load than the library says: it would spoil the contents of other packages, too. */
  private async checkPlayedFiles(
    libraryPath: string,
    { preloadedJs = [], preloadedCss = [] }: CoreH5PLibraryData,
  ): Promise<void> {
    await Promise.all(
      [...preloadedJs, ...preloadedCss].map(async ({ path }) => {
        const isThere = await CoreUtils.promiseWorks(CoreFile.getFile(`${libraryPath}/${path}`));
        if (!isThere) throw new CoreError(`"${path}" of ${libraryPath} is missing.`);
      }),
    );
  }

  async readLibraryJsonFile(libraryPath: string): Promise<CoreH5PLibraryData> {
    const library = await CoreFile.readFile<CoreH5PLibraryData>(`${libraryPath}/library.json`, CoreFileFormat.JSON);
    // some are written as texts
    const versions = [library.majorVersion, library.minorVersion, library.patchVersion].map(Number);
    // A missing name is tested as an empty text, which fails because `NAME` wants at least one
    // character. A slash or a leading dot fails, too. A missing version, or one like `../1`,
    // becomes `NaN`, which is no integer.
    if (
      !NAME.test(library.machineName ?? '') ||
      !versions.every((version) => Number.isInteger(version) && version >= 0)
    ) {
      throw new CoreError(`"${library.machineName}" is no name of an H5P library, or its version is none.`);
    }
    const [majorVersion, minorVersion, patchVersion] = versions;
    // From here on the versions are numbers, even where the file had texts: `"3"` is returned as
    // 3.
    return { ...library, majorVersion, minorVersion, patchVersion };
  }

  async readLibrarySemanticsFile(libraryPath: string): Promise<CoreH5PSemantics[] | undefined> {
    // A library without readable semantics is still accepted, unlike one without a readable
    // `library.json`.
    return CoreUtils.ignoreErrors(
      CoreFile.readFile<CoreH5PSemantics[]>(`${libraryPath}/semantics.json`, CoreFileFormat.JSON),
    );
  }

  async libraryHasIcon(libraryPath: string): Promise<boolean> {
    return CoreUtils.promiseWorks(CoreFile.getFile(`${libraryPath}/icon.svg`));
  }

  /** What is needed, and neither in the package nor on the device. */
  async getMissingLibraries(libraries: Record<string, CoreH5PLibraryData>, siteId?: string): Promise<Missing> {
    const needed = Object.entries(this.getMissingDependencies(libraries));
    // The ids keep the order of `needed`, so the index pairs them below. A lookup that rejects
    // ends the whole check.
    const ids = await Promise.all(
      needed.map(([, dependency]) => this.h5pFramework.getLibraryIdByData(dependency, siteId)),
    );
    return Object.fromEntries(needed.filter((_, index) => !ids[index]));
  }

  /** What the libraries of a package need beside one another. */
  getMissingDependencies(libraries: Record<string, CoreH5PLibraryData>): Missing {
    const missing: Missing = {};
    for (const [
      libString,
      { preloadedDependencies = [], dynamicDependencies = [], editorDependencies = [] },
    ] of Object.entries(libraries)) {
      for (const dependency of [...preloadedDependencies, ...dynamicDependencies, ...editorDependencies]) {
        const name = libraryToString(dependency);
        // The version is part of the key, so A 1.1 in the package doesn't satisfy a need for A
        // 1.0. When several libraries need the same missing one, the last of them is kept as
        // `libString`.
        if (!(name in libraries)) missing[name] = { ...dependency, libString };
      }
    }
    return missing;
  }
}
