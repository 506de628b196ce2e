import { CoreError } from '@/core/classes/errors/error';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { escapeForRegex } from '@/core/services/text-utils/texts';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { type FileError, FileErrorCode, type UnzipOptions } from '@/device/files/file-store';
import { CoreH5P } from '../services/h5p';
import type { CoreH5PDisplayOptions, CoreH5POnProgress } from '../types';
import { CoreH5PCore, toDeviceUrl } from './core';
import { CoreH5PDamagedError } from './damaged-error';
import { getUnpackedFolderPath } from './folders';

const RESIZER_ID = 'core-h5p-resizer-script';
/** Pause before the app looks again whether the service worker is ready, in milliseconds. */
const WAIT = 5000;
const MAX_WAITS = 24;

/** What other features do with H5P. */
export class CoreH5PHelper {
  /** Gives frames in the app's own page the height of their contents. */
  static addResizerScript(): void {
    if (document.head.querySelector(`#${RESIZER_ID}`)) return;
    document.head.append(
      Object.assign(document.createElement('script'), { id: RESIZER_ID, src: CoreH5P.h5pPlayer.getResizerScriptUrl() }),
    );
  }

  /** @param displayOptions The bits that an activity has. */
  static decodeDisplayOptions(displayOptions: number): CoreH5PDisplayOptions {
    const { copyright = false, icon = false } = CoreH5P.h5pCore.getDisplayOptionsAsObject(displayOptions);
    return { export: false, embed: false, copyright, icon, frame: copyright };
  }

  /** The settings that all contents of an account have in common. */
  static async getCoreSettings(siteId?: string) {
    const site = await CoreSites.getSite(siteId);
    const info = site.getInfo();
    const { h5pFS } = CoreH5P.h5pCore;
    if (!info) throw new CoreError('Site info could not be fetched.');
    return {
      baseUrl: CoreFile.getWWWPath(),
      url: toDeviceUrl(h5pFS.getExternalH5PFolderPath(site.getId())),
      urlLibraries: toDeviceUrl(h5pFS.getLibrariesFolderPath(site.getId())),
      postUserStatistics: false,
      ajax: { contentUserData: '' },
      saveFreq: false,
      siteUrl: site.getURL(),
      l10n: { H5P: CoreH5P.h5pCore.getLocalization() },
      user: { name: info.username, id: info.userid },
      hubIsEnabled: false,
      reportingIsEnabled: false,
      crossorigin: null,
      libraryConfig: null,
      pluginCacheBuster: '',
      libraryUrl: `${h5pFS.getCoreH5PPath()}js`,
    };
  }

  /** The same, with the player's own files. */
  static async getCoreAssets(siteId?: string) {
    const styles = CoreH5PCore.STYLES.map((path) => CoreH5P.h5pCore.h5pFS.getCoreH5PPath() + path);
    const scripts = CoreH5P.h5pCore.getScripts();
    const none: string[] = [];
    return {
      ...(await CoreH5PHelper.getCoreSettings(siteId)),
      core: { styles, scripts },
      loadedJs: none,
      loadedCss: none,
      cssRequires: styles,
      jsRequires: scripts,
    };
  }

  /** Installs a downloaded package. Who asks for one that is on its way gets the same outcome. */
  static async saveH5P(
    fileUrl: string,
    file: FileEntry,
    siteId = CoreSites.getCurrentSiteId(),
    onProgress?: CoreH5POnProgress,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // the address will stand in the content's page, which libraries can read: so it must not contain the user's token
    const url = CoreUrlUtils.unfixPluginfileURL(fileUrl, site.getURL());
    onProgress?.({ message: 'core.unzipping' });
    await CoreH5P.queueRunner.run(`${site.getId()}:saveH5P:${url}`, () =>
      CoreH5PHelper.performSave(url, file, site.getId(), onProgress),
    );
  }

  static async performSave(
    fileUrl: string,
    file: FileEntry,
    siteId?: string,
    onProgress?: CoreH5POnProgress,
  ): Promise<void> {
    const folderName = file.name.replace(/\.[^.]*$/, '');
    const folder = getUnpackedFolderPath(folderName);
    const unzip = (options: UnzipOptions, progress?: CoreH5POnProgress): Promise<void> =>
      CoreFile.unzipFile(file.toURL(), folder, progress, options).catch((error: unknown) => {
        throw (error as Partial<FileError>).code === FileErrorCode.DAMAGED ? new CoreH5PDamagedError() : error;
      });
    try {
      let installed: string[] = [];
      if (await CoreH5P.h5pFramework.hasLibraries(siteId)) {
        await unzip({ only: /^(?!content\/)[^/]+\/library\.json$/ });
        installed = await CoreH5PHelper.findInstalledLibraries(folder, siteId);
        await CoreFile.removeDir(folder);
      }
      const only = installed.length ? new RegExp(`^(?!(?:${installed.map(escapeForRegex).join('|')})/)`) : undefined;
      // each library has a folder of its own later, and so has the content
      await unzip({ only, apart: true }, onProgress);
      onProgress?.({ message: 'core.storingfiles' });
      const data = await CoreH5P.h5pValidator.processH5PFiles(
        folder,
        await CoreFile.getDirectoryContents(folder),
        siteId,
      );
      const { id } = await CoreH5P.h5pStorage.savePackage(data, folderName, fileUrl, false, siteId);
      await CoreH5PHelper.writeContentPage(id, fileUrl, siteId);
    } finally {
      // if this fails, the next start of the app removes the folder
      await CoreUtils.ignoreErrors(CoreFile.removeDir(folder));
    }
    // if this fails, the player is stored when a content is first played
    if ('caches' in globalThis) Zone.runOutsideAngular(() => void CoreH5PHelper.keepPlayer().catch(() => undefined));
  }

  /**
   * Most packages bring all libraries that they need, with thousands of files. Answers the folders of those that the
   * device has already.
   */
  private static async findInstalledLibraries(packageFolder: string, siteId?: string): Promise<string[]> {
    const { h5pFramework, h5pValidator } = CoreH5P;
    const names = await Promise.all(
      (await CoreFile.getDirectoryContents(packageFolder)).map(async ({ name, fullPath }) => {
        try {
          const library = await h5pValidator.readLibraryJsonFile(fullPath);
          return (await h5pFramework.isPatchedLibrary(library, undefined, siteId)) ? [] : [name];
        } catch {
          return []; // not installed, or it can't be read, which is found out later
        }
      }),
    );
    return names.flat();
  }

  static async writeContentPage(id: number | undefined, fileUrl: string, siteId?: string): Promise<void> {
    const content = await CoreH5P.h5pCore.loadContent(id, fileUrl, siteId);
    const embedType = CoreH5PCore.determineEmbedType(content.embedType, content.library.embedTypes);
    await CoreH5P.h5pPlayer.createContentIndex(content.id, fileUrl, content, embedType, siteId);
  }

  /** Has the player on the device before a content is first opened without a line. */
  private static async keepPlayer(): Promise<void> {
    const core = CoreH5P.h5pCore.h5pFS.getCoreH5PPath();
    const own = ['kestro/frame.html', 'kestro/js/params.js', 'kestro/js/embed.js'];
    const paths = [...own, 'fonts/h5p-core-30.woff2', ...CoreH5PCore.STYLES].map((path) => core + path);
    const urls = [...paths, ...CoreH5P.h5pCore.getScripts()];
    // the service worker keeps what it fetches once it has the app itself, which is some time after the first start
    for (let wait = 0; wait < MAX_WAITS && !(await caches.match('/')); wait++) await CoreUtils.wait(WAIT);
    await Promise.allSettled(urls.map(async (url) => (await fetch(url)).arrayBuffer()));
  }
}
