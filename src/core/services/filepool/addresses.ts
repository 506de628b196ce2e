import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { pluginFileArgs } from '@/core/services/plugin-file-delegate/url-args';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CorePath } from '@/core/singletons/path';
import { CoreUrl } from '@/core/singletons/url';

const SERVICE_FILE = '/webservice/pluginfile';

/** An address that can be downloaded, with the time of the last change of its file. */
export interface FixedUrl {
  url: string;
  timemodified: number;
}

/** Finds the address, the name and the path for a file of a site. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolAddresses {
  /**
   * The address with which a file can be downloaded. It may be that of another file that has to be used in its place,
   * and has the user's token or access key.
   */
  async fix(siteId: string, fileUrl: string, timemodified = 0): Promise<FixedUrl> {
    const [site, file] = await Promise.all([
      CoreSites.getSite(siteId),
      CorePluginFileDelegate.getDownloadableFile({ fileurl: fileUrl, timemodified }, siteId),
    ]);
    return {
      url: await site.checkAndFixPluginfileURL(CoreFileHelper.getFileUrl(file)),
      timemodified: file.timemodified || timemodified,
    };
  }

  /** The address without the user's token or access key, so that it can be stored. The site object adds them again. */
  withoutSecrets(url: string): string {
    const address = serviceForm(url);
    return address.includes(SERVICE_FILE) ? withoutParams(address, /^token=/i) : address;
  }

  getRevisionFromUrl(url: string): number {
    const address = serviceForm(url);
    const args = pluginFileArgs(address);
    return Number(args && CorePluginFileDelegate.getComponentRevisionRegExp(args)?.exec(address)?.[1]) || 0;
  }

  removeRevisionFromUrl(url: string): string {
    const args = pluginFileArgs(url);
    return args ? CorePluginFileDelegate.removeRevisionFromUrl(url, args) : url;
  }

  getRevisionFromFileList(files: CoreWSFile[]): number {
    return files.reduce(
      (highest, file) => Math.max(highest, this.getRevisionFromUrl(CoreFileHelper.getFileUrl(file))),
      0,
    );
  }

  getTimemodifiedFromFileList(files: CoreWSFile[]): number {
    return files.reduce((highest, file) => Math.max(highest, CoreFileHelper.getFileTimemodified(file)), 0);
  }

  /** The id of a file. It is the same for all addresses and revisions of the file. */
  getFileIdByUrl(fileUrl: string): string {
    const address = CoreTextUtils.decodeHTML(this.removeRevisionFromUrl(serviceForm(fileUrl)));
    // File names may contain "?" and "#". When they are decoded, they would end the path.
    const url = CoreTextUtils.decodeURIComponent(withoutCallerParams(CoreUrl.removeUrlAnchor(address)));
    const name = this.guessFileName(url);

    // If the name was made from an id, it already has a hash.
    const digests = name.match(/_[a-f0-9]{32}/g);
    const last = digests?.[digests.length - 1];
    if (last && last === `_${Md5.hashStr(`url:${url.replace(last, '')}`)}`) return name;
    return `${name}_${Md5.hashStr(`url:${url}`)}`;
  }

  getFilepoolFolderPath(siteId: string): string {
    return CorePath.concatenatePaths(CoreFile.getSiteFolder(siteId), 'filepool');
  }

  /** The default path of a file. */
  getPoolPath(siteId: string, fileId: string, extension?: string): string {
    return `${this.getFilepoolFolderPath(siteId)}/${fileId}${extension ? `.${extension}` : ''}`;
  }

  /** Name of the folder for a package whose files keep their own folders. */
  getPackageDirNameByUrl(url: string): string {
    const address = this.removeRevisionFromUrl(url);
    if (!address.includes(SERVICE_FILE)) return Md5.hashStr(`url:${address}`);
    const extension = CoreMimetypeUtils.guessExtensionFromUrl(address);
    return (
      Md5.hashStr(`url:${withoutCallerParams(address)}`) + (extension && extension !== 'php' ? `.${extension}` : '')
    );
  }

  private guessFileName(url: string): string {
    const [name, ...anchors] = this.lastPartOfUrl(url).split('#');
    return CoreTextUtils.removeSpecialCharactersForFiles(
      [CoreMimetypeUtils.removeExtension(name), ...anchors].join('_'),
    );
  }

  private lastPartOfUrl(url: string): string {
    const last = CoreUrlUtils.getLastFileWithoutParams(url);
    if (url.includes(SERVICE_FILE)) {
      const file = CoreUrlUtils.extractUrlParams(url)['file'];
      return file === undefined ? last : file.slice(file.lastIndexOf('/') + 1);
    }
    if (CoreUrlUtils.isGravatarUrl(url)) return `gravatar_${last}`;
    if (CoreUrlUtils.isThemeImageUrl(url)) return `default_${/\/core\/([^/]*)\//.exec(url)?.[1] ?? ''}_${last}`;
    return last;
  }
}

/** Converts an address with an access key to the one that uses a token. */
function serviceForm(url: string): string {
  return url.replace(/\/tokenpluginfile\.php\/[^/]+\//, `${SERVICE_FILE}.php/`);
}

/** Removes parameters that don't identify the file, but depend on who requests it. */
function withoutCallerParams(url: string): string {
  return url.includes(SERVICE_FILE)
    ? withoutParams(url, /^(token=[a-z0-9]*|forcedownload=[01]|preview=[a-z0-9]+|offline=[01])$/i)
    : url;
}

function withoutParams(url: string, pattern: RegExp): string {
  const [, address, query, anchor] = /^([^?#]*)\??([^#]*)(.*)$/s.exec(url)!;
  const rest = query
    .split('&')
    .filter((param) => !pattern.test(param))
    .join('&');
  return address + (rest && `?${rest}`) + anchor;
}
