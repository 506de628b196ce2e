import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile, type FileEntry } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNetwork } from '@/core/services/network';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils, type CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { DeviceTab } from '@/device';

/** A file of the site, with the properties that web services send. */
export interface CoreWSFile {
  /** Address of the file. Some web services call this property `url`. */
  fileurl?: string;
  url?: string;
  filename?: string;
  /** Folder inside the file area, beginning and ending with "/". */
  filepath?: string;
  /** In bytes; 0 or absent when unknown. */
  filesize?: number;
  /** In seconds. */
  timemodified?: number;
  timecreated?: number;
  mimetype?: string;
  /** Whether the file is in a repository outside of the site. */
  isexternalfile?: boolean | number;
  repositorytype?: string;
}

/** An item of a list of attachments: a file of the site or of the device. */
export type CoreFileEntry = CoreWSFile | FileEntry;

/** The progress of downloading and opening a file. */
export interface CoreFileDownloadProgress {
  loaded?: number;
  total?: number;
  /** Whether the size is being computed. */
  calculating?: boolean;
  /** What is being done with the file after its download. */
  message?: string;
}

/** Functions for files of a site, such as opening them. */
@Injectable({ providedIn: 'root' })
export class CoreFileHelperProvider {
  getFileUrl(file: CoreWSFile): string {
    return ('fileurl' in file ? file.fileurl : file.url) ?? '';
  }

  getFileTimemodified(file: CoreWSFile): number {
    return file.timemodified || 0;
  }

  /** Makes a name for a file that has none. */
  getFilenameFromPath(file: CoreWSFile): string | undefined {
    const path =
      file.filepath && !file.filepath.endsWith('/')
        ? file.filepath
        : CoreUrlUtils.removeUrlParams(this.getFileUrl(file));
    return CoreTextUtils.decodeURIComponent(path.slice(path.lastIndexOf('/') + 1)) || undefined;
  }

  async getTotalFilesSize(files: CoreFileEntry[]): Promise<number> {
    const sizes = await Promise.all(
      files.map(async (file) => ('toURL' in file ? (await CoreFile.getMetadata(file)).size : (file.filesize ?? 0))),
    );
    return sizes.reduce((total, size) => total + size, 0);
  }

  /** Whether there is a downloaded copy, even if it is outdated. */
  isStateDownloaded(status: string): boolean {
    return status === CoreConstants.DOWNLOADED || status === CoreConstants.OUTDATED;
  }

  /** Whether the device can probably open files of this type. */
  isOpenableInApp(file: { filename?: string; name?: string }): boolean {
    const extension = CoreMimetypeUtils.getFileExtension(file.filename ?? file.name ?? '');
    return !!CoreMimetypeUtils.getMimeType(extension) && !CoreMimetypeUtils.isExtensionInGroup(extension, ['archive']);
  }

  /**
   * Asks whether to go on with a file that the device may not be able to open. Rejects when the user cancels.
   *
   * @param onlyDownload Whether the file is only downloaded for now.
   */
  async showConfirmOpenUnsupportedFile(
    onlyDownload: boolean,
    file: { filename?: string; name?: string },
  ): Promise<void> {
    const extension = CoreMimetypeUtils.getFileExtension(file.filename ?? file.name ?? '');
    const message = onlyDownload ? 'core.confirmdownloadunsupportedfile' : 'core.confirmopenunsupportedfile';
    await CoreDomUtils.showConfirm(
      Translate.instant(message, { $a: extension ? `.${extension}` : Translate.instant('core.unknown') }),
      undefined,
      Translate.instant(onlyDownload ? 'core.download' : 'core.openfile'),
    );
  }

  /** Whether iOS lets the user choose an app for opening files by default. */
  defaultIsOpenWithPicker(): boolean {
    return CoreUtils.shouldOpenWithDialog();
  }

  /** Whether the file is an online document, whose downloaded file only has a link. */
  shouldOpenInBrowser(file: CoreWSFile): boolean {
    if (!file.isexternalfile) return false;
    return !!this.getMimeType(file)?.startsWith('application/vnd.google-apps.');
  }

  /** The type that the site has sent or, without that, the type that belongs to the file's extension. */
  getMimeType({ mimetype, filename = '' }: CoreWSFile): string | undefined {
    return mimetype || CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(filename));
  }

  /** Opens a file of the site. It is downloaded first, unless there is an up-to-date copy. */
  async downloadAndOpenFile(
    file: CoreWSFile,
    component?: string,
    componentId?: string | number,
    state?: string,
    onProgress?: (event: CoreFileDownloadProgress) => void,
    siteId = CoreSites.getCurrentSiteId(),
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<void> {
    const url = this.getFileUrl(file);
    const timemodified = this.getFileTimemodified(file);
    if (CoreUrlUtils.isLocalFileUrl(url)) return CoreUtils.openFile(url, options);

    const site = await CoreSites.getSite(siteId);
    const status = state || (await CoreFilepool.getFileStateByUrl(siteId, url, timemodified));
    if (status === CoreConstants.NOT_DOWNLOADABLE || !site.canDownloadFiles()) {
      return CoreUtils.openOnlineFile(CoreUrlUtils.unfixPluginfileURL(url, site.getURL()), options);
    }

    const mustDownload =
      CoreNetwork.isOnline() && (status === CoreConstants.NOT_DOWNLOADED || status === CoreConstants.OUTDATED);
    if (!CoreNetwork.isOnline() && !this.isStateDownloaded(status)) throw new CoreNetworkError();

    const openTab = (): DeviceTab | undefined => CoreUtils.openTabForFile(this.getMimeType(file), options);
    const { filesize = Infinity } = file;
    let tab = mustDownload && filesize > CoreConstants.DOWNLOAD_THRESHOLD ? undefined : openTab();
    try {
      if (mustDownload) {
        onProgress?.({ calculating: true });
        const size = await CorePluginFileDelegate.getFileSize(file, siteId);
        if (size) await CoreDomUtils.confirmDownloadSize({ size, total: true });
        // browsers only open a tab right after a tap, and the answer to the question above was one
        tab ??= openTab();
      }
      await CoreUtils.openFile(
        await CoreFilepool.downloadOrUseOldCopy(siteId, url, () =>
          CoreFilepool.downloadUrl(
            siteId,
            url,
            false,
            component,
            componentId,
            timemodified,
            onProgress,
            undefined,
            file,
          ),
        ),
        { ...options, tab },
      );
    } finally {
      tab?.close();
    }
  }
}

export const CoreFileHelper = makeSingletonProxy(CoreFileHelperProvider);
