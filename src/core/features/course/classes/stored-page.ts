import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS } from '@/core/services/ws';

/**
 * The HTML of a page that the site keeps as a file, read from the device's copy. Without one, the file is downloaded.
 *
 * @param files Addresses of the files that the page may refer to, by their paths seen from the page.
 * @param component To which the copy belongs.
 */
export async function readStoredPage(url: string, files: Record<string, string>, component: string, componentId: number): Promise<string> {
  const source = CoreFile.isAvailable()
    ? await findCopy(url, component, componentId)
    : await CoreSites.getRequiredCurrentSite().checkAndFixPluginfileURL(url);
  return CoreDomUtils.restoreSourcesInHtml(await CoreWS.getText(source), files);
}

/** On a bad line, the old copy that would be read offline is better than none. */
async function findCopy(url: string, component: string, componentId: number): Promise<string> {
  const siteId = CoreSites.getCurrentSiteId();
  try {
    return await CoreFilepool.downloadUrl(siteId, url, false, component, componentId);
  } catch (error) {
    const oldCopy = await CoreUtils.ignoreErrors(CoreFilepool.getInternalUrlByUrl(siteId, url));
    if (!oldCopy) throw error;
    return oldCopy;
  }
}
