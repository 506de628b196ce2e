import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreWS } from '@/core/services/ws';

/**
 * The HTML of a page that the site has as a file. It is read from the downloaded copy. If there is none, the file is
 * downloaded.
 *
 * @param files Addresses of the files to which the page may refer, by their paths relative to the page.
 * @param component The component to which the copy belongs.
 */
export async function readStoredPage(
  url: string,
  files: Record<string, string>,
  component: string,
  componentId: number,
): Promise<string> {
  const site = CoreSites.getRequiredCurrentSite();
  const siteId = site.getId();
  const source = CoreFile.isAvailable()
    ? await CoreFilepool.downloadOrUseOldCopy(siteId, url, () =>
        CoreFilepool.downloadUrl(siteId, url, false, component, componentId),
      )
    : await site.checkAndFixPluginfileURL(url);
  return CoreDomUtils.restoreSourcesInHtml(await CoreWS.getText(source), files);
}
