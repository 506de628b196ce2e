import { Injectable } from '@angular/core';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import type { FileEntry } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import type { CorePluginFileDownloadableResult, CorePluginFileHandler } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { canGetTrustedFile, isH5POfflineDisabled } from '../../classes/availability';
import type { CoreH5POnProgress } from '../../types';

/**
 * What the site has made ready for the app, in the address after that of the site. Folders and parameters of any other
 * file could have the same names. The first part is the number of a place in the site: with encoded slashes, it could
 * name a folder in which people store their own files.
 */
const EXPORT_AREA = /^pluginfile\.php\/\d+\/core_h5p\/export\//i;

/** Has H5P packages installed after their download. What does it loads with the first of them. */
@Injectable({ providedIn: 'root' })
export class CoreH5PPluginFileHandlerService implements CorePluginFileHandler {
  name = 'CoreH5PPluginFileHandler';

  async isEnabled(): Promise<boolean> {
    return canGetTrustedFile(CoreSites.getCurrentSite());
  }

  shouldHandleFile(file: CoreWSFile): boolean {
    return CoreMimetypeUtils.guessExtensionFromUrl(CoreFileHelper.getFileUrl(file)) === 'h5p';
  }

  async getDownloadableFile(file: CoreWSFile, siteId?: string): Promise<CoreWSFile> {
    const site = await CoreSites.getSite(siteId);
    const url = CoreFileHelper.getFileUrl(file);
    // "../" can lead to another file than the path begins with
    const address = CoreUrl.followParents(CoreUrlUtils.unfixPluginfileURL(url, site.getURL())) ?? '';
    const start = new URL(`${site.getURL()}/`).href;
    const isExport = address.startsWith(start) && EXPORT_AREA.test(address.slice(start.length));
    if (isExport && !CoreUrl.mayNameOtherFile(address)) return file;
    const { CoreH5P } = await import('../h5p');
    return CoreH5P.getTrustedH5PFile(url, {}, false, site.getId());
  }

  async getFileSize(file: CoreWSFile, siteId?: string): Promise<number> {
    try {
      return (await this.getDownloadableFile(file, siteId)).filesize ?? 0;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) return 0; // the site doesn't give the package to the app
      throw error;
    }
  }

  async isFileDownloadable(_file: CoreWSFile, siteId?: string): Promise<CorePluginFileDownloadableResult> {
    if (!isH5POfflineDisabled(await CoreSites.getSite(siteId))) return { downloadable: true };
    return { downloadable: false, reason: Translate.instant('core.h5p.offlinedisabled') };
  }

  getDownloadableFilesFromHTML(container: HTMLElement): string[] {
    const frames = [...container.querySelectorAll<HTMLIFrameElement>('iframe.h5p-iframe')];
    return frames.map((frame) => CoreUrlUtils.extractUrlParams(frame.src)['url']).filter(Boolean);
  }

  async treatDownloadedFile(
    fileUrl: string,
    file: FileEntry,
    siteId?: string,
    onProgress?: CoreH5POnProgress,
  ): Promise<void> {
    const { CoreH5PHelper } = await import('../../classes/helper');
    await CoreH5PHelper.saveH5P(fileUrl, file, siteId, onProgress);
  }

  async fileDeleted(fileUrl: string, _path: string, siteId?: string): Promise<void> {
    const { CoreH5P } = await import('../h5p');
    await CoreH5P.h5pPlayer.deleteContentByUrl(fileUrl, siteId);
  }
}

export const CoreH5PPluginFileHandler = makeSingletonProxy(CoreH5PPluginFileHandlerService);
