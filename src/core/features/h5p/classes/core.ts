/*
 * Joins the database side of H5P, which the framework passed in provides, with the files that the
 * storage object places on the device. Loading a content gives its data with a nested library, and
 * filtering its parameters then records which libraries it uses. Those records are what the
 * dependency methods read, so filtering has to come before them for a new content. From the
 * dependencies come lists of scripts and styles, first as paths and then as addresses that a page
 * can load.
 */
import { CoreFile } from '@/core/services/file';
import type {
  CoreH5PContentBeingSaved,
  CoreH5PContentData,
  CoreH5PContentDependency,
  CoreH5PDisplayOptions,
  CoreH5PLibraryName,
} from '../types';
import { displayOptionsFromBits } from './display-options';
import { CoreH5PFileStorage } from './file-storage';
import type { CoreH5PFramework } from './framework';
import { getH5PTexts } from './localization';
import { libraryToFolderName, libraryToString, slugify } from './names';
import { CoreH5PParameters } from './parameters';

/** A script or style sheet of a library. */
export interface CoreH5PAsset {
  /** Below the base folder. */
  path: string;
  /**
   * Major, minor and patch number joined by dots; it ends up in the query of the address.
   */
  version: string;
}

export interface CoreH5PAssets {
  scripts: CoreH5PAsset[];
  styles: CoreH5PAsset[];
}

/** What H5P does with libraries and contents, whoever stores them. */
export class CoreH5PCore {
  /**
   * The values of these constants are the keys of the display options object, hence "export" for
   * the download and "icon" for the about button.
   */
  static readonly DISPLAY_OPTION_FRAME = 'frame';
  static readonly DISPLAY_OPTION_DOWNLOAD = 'export';
  static readonly DISPLAY_OPTION_EMBED = 'embed';
  static readonly DISPLAY_OPTION_COPYRIGHT = 'copyright';
  static readonly DISPLAY_OPTION_ABOUT = 'icon';

  /** Below the folder of the player. */
  static readonly STYLES = ['styles/h5p.css'];
  private static readonly SCRIPTS = ['js/frame.bundle.js'];

  static readonly libraryToString = libraryToString;
  static readonly slugify = slugify;

  readonly h5pFS: CoreH5PFileStorage;
  /** Each content loads the files of its libraries from where they are. */
  readonly aggregateAssets = false;

  constructor(readonly h5pFramework: CoreH5PFramework) {
    this.h5pFS = new CoreH5PFileStorage(h5pFramework);
  }

  /** A frame, unless the library can only be shown in the page itself. */
  static determineEmbedType(contentEmbedType: string, libraryEmbedTypes: string): 'div' | 'iframe' {
    // "Div, iframe" becomes "div" and "iframe"; blanks and empty parts are dropped, so an empty
    // string leaves no types.
    const types = libraryEmbedTypes
      .toLowerCase()
      .split(',')
      .map((type) => type.trim())
      .filter(Boolean);
    // A library that names no types leaves the choice to the content, where everything but "div"
    // means a frame.
    if (!types.length) return contentEmbedType.toLowerCase() === 'div' ? 'div' : 'iframe';
    return types.includes('iframe') ? 'iframe' : 'div';
  }

  getScripts(): string[] {
    return CoreH5PCore.SCRIPTS.map((path) => this.h5pFS.getCoreH5PPath() + path);
  }

  /** Packages are the only source of libraries. */
  mayUpdateLibraries(): boolean {
    return true;
  }

  async saveContent(
    content: CoreH5PContentBeingSaved,
    folderName: string,
    fileUrl: string,
    siteId?: string,
  ): Promise<number> {
    // The id is also written to the object passed in, so a caller that keeps the object can save
    // it again under the same id.
    content.id = await this.h5pFramework.updateContent(content, folderName, fileUrl, siteId);
    return content.id;
  }

  async loadContent(id?: number, fileUrl?: string, siteId?: string): Promise<CoreH5PContentData> {
    // The framework gives the library's fields flat beside the content's. They are taken out here
    // and nested under "library", and the rest is passed on unchanged.
    const {
      libraryId,
      libraryName,
      libraryMajorVersion,
      libraryMinorVersion,
      libraryEmbedTypes,
      libraryFullscreen,
      ...content
    } = await this.h5pFramework.loadContent(id, fileUrl, siteId);
    return {
      ...content,
      library: {
        id: libraryId,
        name: libraryName,
        majorVersion: libraryMajorVersion,
        minorVersion: libraryMinorVersion,
        embedTypes: libraryEmbedTypes,
        fullscreen: libraryFullscreen,
      },
    };
  }

  loadContentDependencies(
    id: number,
    type?: string,
    siteId?: string,
  ): Promise<Record<string, CoreH5PContentDependency>> {
    return this.h5pFramework.loadContentDependencies(id, type, siteId);
  }

  /** @param prefix The account's H5P folder. */
  getDependenciesFiles(
    dependencies: Record<string, CoreH5PContentDependency>,
    folderName: string,
    prefix: string,
    siteId?: string,
  ): CoreH5PAssets {
    // of use where assets are put together
    void [folderName, siteId];
    // Files are listed in one string separated by commas, and null gives no assets. "a.js, b.js"
    // of version 1.4.2 gives two assets, both with version "1.4.2".
    const assets = (files: string | null, library: CoreH5PContentDependency): CoreH5PAsset[] =>
      (files ?? '')
        .split(',')
        .map((file) => file.trim())
        .filter(Boolean)
        .map((file) => ({
          path: `${prefix}/libraries/${libraryToFolderName(library)}/${file}`,
          version: `${library.majorVersion}.${library.minorVersion}.${library.patchVersion}`,
        }));
    // The order of the dependencies is kept, since a script may need those of libraries before it.
    // A library marked with dropCss loses its styles but still gives its scripts.
    const libraries = Object.values(dependencies);
    return {
      scripts: libraries.flatMap((library) => assets(library.preloadedJs, library)),
      styles: libraries.filter(({ dropCss }) => !dropCss).flatMap((library) => assets(library.preloadedCss, library)),
    };
  }

  getAssetsUrls(assets: CoreH5PAsset[]): string[] {
    // The version in the query gives a file a new address after an update, so a cached copy of the
    // older one isn't used for it.
    return assets.map(({ path, version }) => `${toDeviceUrl(path)}?ver=${version}`);
  }

  async getDependencyRoots(id: number, siteId?: string): Promise<Record<string, string>> {
    // No type is given, so dependencies of all types are included.
    const libraries = Object.values(await this.loadContentDependencies(id, undefined, siteId));
    const folder = this.h5pFS.getLibrariesFolderPath(siteId);
    return Object.fromEntries(
      libraries.map((library) => {
        // The folder name serves both as the key and as the last part of the address.
        const name = libraryToFolderName(library);
        return [name, toDeviceUrl(`${folder}/${name}`)];
      }),
    );
  }

  /** The parameters as they are played. Working them out also finds the libraries that the content needs. */
  async filterParameters(content: CoreH5PContentData, siteId?: string): Promise<string> {
    // Stored parameters are reused as they are. Saving the content again sets them to null, which
    // leads to the full work below.
    if (content.filtered) return content.filtered;

    const { id, library } = content;
    // The parameters' code expects the name as machineName, while a loaded content has it as name.
    const name: CoreH5PLibraryName = { ...library, machineName: library.name };
    const parameters = new CoreH5PParameters(this.h5pFramework, siteId);
    // Cleaning and adding addons work on the same parameters object, which gathers the usages
    // along the way. They are complete only after both steps.
    const params = await parameters.cleanLibraryParams(name, JSON.parse(content.params));
    await parameters.useAddons(await this.h5pFramework.loadAddons(siteId), params);

    // The earlier usages go first, otherwise libraries that the content no longer needs would stay
    // listed.
    await this.h5pFramework.deleteLibraryUsage(id, siteId);
    await this.h5pFramework.saveLibraryUsage(id, parameters.usages, siteId);
    // Missing parameters are stored as "{}", which is not empty and therefore counts as filtered
    // next time.
    const filtered = (content.filtered = JSON.stringify(params ?? {}));
    // This is stored last: if an earlier step fails, the database has no filtered parameters yet
    // and the next load does the work again.
    await this.h5pFramework.updateContentFields(id, { filtered }, siteId);
    return filtered;
  }

  /** Where the author decides, what was chosen holds. */
  fixDisplayOptions(options: CoreH5PDisplayOptions, _id: number): CoreH5PDisplayOptions {
    return {
      ...options,
      frame: !!options.frame,
      export: !!options.export,
      embed: !!options.embed,
      copyright: !!options.copyright,
      icon: !!options.icon,
    };
  }

  /**
   * For example, 5 is 1 + 4 and hides the frame and the embed button, while the other options stay
   * true.
   */
  getDisplayOptionsAsObject(disabled: number): CoreH5PDisplayOptions {
    return displayOptionsFromBits(disabled);
  }

  getLocalization(): Record<string, string> {
    return getH5PTexts();
  }
}

/** The address at which pages find a file or folder of the device. */
export function toDeviceUrl(path: string): string {
  // Each part of the path is encoded by itself so that the slashes remain: "a b/c#.js" becomes
  // "a%20b/c%23.js".
  return CoreFile.convertFileSrc(CoreFile.getBasePathInstant() + path.split('/').map(encodeURIComponent).join('/'));
}
