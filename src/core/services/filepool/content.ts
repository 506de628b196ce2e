/*
 * Collects the addresses of files in HTML, and makes style sheets usable offline. For a sheet,
 * each reference is resolved against the address of the sheet and downloaded, then the code is
 * rewritten and stored over the downloaded sheet. A reference that fails doesn't stop the others.
 */
import { inject, Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreUrl } from '@/core/singletons/url';
import { CoreFilepoolAddresses } from './addresses';
import { CoreFilepoolRecords } from './records';
import { CoreFilepoolUrls } from './urls';

/** Finds the files to which HTML and style sheets refer. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolContent {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly records = inject(CoreFilepoolRecords);
  private readonly urls = inject(CoreFilepoolUrls);
  private readonly logger = CoreLogger.getInstance('CoreFilepoolProvider');

  extractDownloadableFilesFromHtml(html: string): string[] {
    const container = CoreDomUtils.convertToElement(html);
    const urls = new Set<string>();
    // Skips elements without an address, such as a video with no poster. The set drops addresses
    // that several elements share.
    const add = (url: string): void => {
      if (url && CoreUrlUtils.isDownloadableUrl(url)) urls.add(url);
    };
    for (const element of container.querySelectorAll('a, img, audio, video, source, track')) {
      // links in SVG images have an object in place of a text as their address
      if (element instanceof SVGElement) continue;
      add((element as HTMLAnchorElement).href || (element as HTMLImageElement).src);
      if (element instanceof HTMLVideoElement) add(element.poster);
    }
    // What the delegate finds is appended after the set, so an address found both ways is listed
    // twice.
    return [...urls, ...CorePluginFileDelegate.getDownloadableFilesFromHTML(container)];
  }

  /** Downloads the files to which a style sheet refers, and replaces their addresses in it. */
  async treatCSSCode(
    siteId: string,
    fileUrl: string,
    code: string,
    component?: string,
    componentId?: string | number,
    revision?: number,
  ): Promise<string> {
    // References that start with "#" point into the document itself and stay as they are.
    const references = new Set(
      CoreDomUtils.extractUrlsFromCSS(code).filter((url) => url.trim() && !url.startsWith('#')),
    );
    // The keys are the references as written in the sheet, not the absolute addresses, since the
    // replacement below looks them up by that text.
    const addresses = new Map<string, string>();
    await Promise.all(
      [...references].map(async (reference) => {
        const url = CoreUrl.toAbsoluteURL(fileUrl, reference);
        try {
          const local = CoreUrlUtils.isLocalFileUrl(url)
            ? url
            : await this.urls.downloadUrl(
                siteId,
                url,
                false,
                component,
                componentId,
                0,
                undefined,
                undefined,
                undefined,
                revision,
              );
          addresses.set(reference, CoreFile.convertFileSrc(local));
        } catch (error) {
          this.logger.warn('A style sheet keeps an online address', reference, error);
          // The absolute address is needed here: a relative one would be resolved against the
          // local folder once the sheet is stored.
          addresses.set(reference, url);
        }
      }),
    );

    // In url( "a.png" ), the groups are the opening with its space, the quote, a.png, and the same
    // quote with the closing part. Only the third is exchanged, and a reference without an entry
    // is put back unchanged.
    const treated = code.replace(
      /(url\(\s*)(["']?)(.*?)(\2\s*\))/gis,
      (whole, start: string, quote: string, reference: string, end: string) =>
        start + quote + (addresses.get(reference.trim()) ?? reference) + end,
    );
    // A sheet in which nothing was replaced is not written again.
    if (treated !== code) await CoreFile.writeFile(await this.getSheetPath(siteId, fileUrl), treated);
    return treated;
  }

  /**
   * The id has to come from the fixed address, because another file may be used in place of the
   * given one.
   */
  private async getSheetPath(siteId: string, fileUrl: string): Promise<string> {
    const { url } = await this.addresses.fix(siteId, fileUrl);
    return this.records.getStoredPath(siteId, this.addresses.getFileIdByUrl(url));
  }
}
