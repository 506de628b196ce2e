import type { CoreSite } from '@/core/classes/site/site';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreWS } from '@/core/services/ws';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import { SITE_PLUGINS_COMPONENT } from '../constants';
import type { CoreSitePluginsHandlerData } from '../types';

const ID_PREFIX = 'siteplugin-';

/** The style sheets of plugins. */
export class CoreSitePluginsStyles {
  private readonly logger = CoreLogger.getInstance('CoreSitePluginsHelperProvider');

  /** Answers the text of a handler's style sheet, which is kept for offline use; an empty one when it has none. */
  async downloadStyles(uniqueName: string, { styles }: CoreSitePluginsHandlerData, siteId: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const componentId = `${uniqueName}#main`;
    const url = styles?.url && getFullUrl(styles.url, styles.version, site.getURL());
    void this.removeOthers(site, componentId, url);
    if (!url) return '';

    styles.url = url;
    const local = await CoreFilepool.downloadUrl(
      siteId,
      url,
      false,
      SITE_PLUGINS_COMPONENT,
      componentId,
      0,
      undefined,
      undefined,
      undefined,
      styles.version,
    );
    return CoreWS.getText(local);
  }

  /** Puts a style sheet into the page. Those of plugins stand in the order of their names, whichever came first. */
  loadStyles(
    uniqueName: string,
    { url = '', version }: NonNullable<CoreSitePluginsHandlerData['styles']>,
    css: string,
    siteId: string,
  ): void {
    const element = document.createElement('style');
    element.id = ID_PREFIX + uniqueName;
    document.getElementById(element.id)?.remove(); // the style sheet of an earlier log-in
    element.textContent = css;
    const following = [...document.head.querySelectorAll(`style[id^="${ID_PREFIX}"]`)].filter(
      ({ id }) => id > element.id,
    );
    document.head.insertBefore(element, following.sort((a, b) => (a.id < b.id ? -1 : 1))[0] ?? null);

    CoreFilepool.treatCSSCode(siteId, url, css, SITE_PLUGINS_COMPONENT, uniqueName, version)
      // the style sheet works without its files
      .catch((error) => this.logger.error('Error storing the files of a style sheet', error));
  }

  /** Removes the copies of what the handler had before. */
  private async removeOthers(site: CoreSite, componentId: string, url?: string): Promise<void> {
    const siteId = site.getId();
    try {
      const files = await CoreFilepool.getFilesByComponent(siteId, SITE_PLUGINS_COMPONENT, componentId);
      // the pool of files knows the file by this address
      const id = url && CoreFilepool.getFileIdByUrl(await site.checkAndFixPluginfileURL(url));
      const others = files.filter((file) => CoreFilepool.getFileIdByUrl(file.url) !== id);
      await Promise.all(others.map((file) => CoreFilepool.removeFileByUrl(siteId, file.url)));
    } catch (error) {
      this.logger.error('Error removing an old style sheet', error); // the old style sheet only takes up space
    }
  }
}

function getFullUrl(url: string, version: number | string | undefined, siteUrl: string): string {
  const absolute = CoreUrlUtils.isAbsoluteURL(url) ? url : CorePath.concatenatePaths(siteUrl, url);
  return version ? `${absolute}${absolute.includes('?') ? '&' : '?'}version=${version}` : absolute;
}
