import { Injectable } from '@angular/core';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreStylesService } from '@/core/features/styles/services/styles';
import type { CoreStyleHandler } from '@/core/features/styles/types';
import { CoreFile } from '@/core/services/file';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreWS } from '@/core/services/ws';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';

const COMPONENT = 'qzaRemoteStyles';
const COMPONENT_ID = 1;

/** The style sheet that a site has for the app. It is kept for offline use. */
@Injectable({ providedIn: 'root' })
export class AddonRemoteThemesHandlerService implements CoreStyleHandler {
  readonly name = 'mobilecssurl';
  readonly priority = 1000;

  private readonly logger = CoreLogger.getInstance('AddonRemoteThemes');

  isEnabled(): Promise<boolean> {
    return Promise.resolve(true);
  }

  async getStyle(siteId: string, config?: CoreSitePublicConfig): Promise<string> {
    if (siteId === CoreStylesService.TMP_SITE_ID) return this.getRemoteStyles(config?.mobilecssurl);

    const url = (await CoreSites.getSite(siteId)).getInfo()?.mobilecssurl;
    if (!url) {
      if (url === '') void this.removeFiles(siteId); // the site no longer has a style sheet
      return '';
    }

    const text = await this.getRemoteStyles(
      CoreFile.isAvailable() ? await this.downloadFileAndRemoveOld(siteId, url) : url,
    );
    if (text) {
      CoreFilepool.treatCSSCode(siteId, url, text, COMPONENT, COMPONENT_ID)
        // the style sheet works without its files
        .catch((error) => this.logger.error('Error storing the files of a style sheet', error));
    }
    return text;
  }

  /** The text at an address. */
  async getRemoteStyles(url?: string): Promise<string> {
    return url ? CoreWS.getText(url) : '';
  }

  /** Answers the address of the stored sheet. */
  async downloadFileAndRemoveOld(siteId: string, url: string): Promise<string> {
    const state = await CoreFilepool.getFileStateByUrl(siteId, url);
    // the site has a new style sheet, so the old one is deleted
    if (state === CoreConstants.NOT_DOWNLOADED) await this.removeFiles(siteId);

    return CoreFilepool.downloadUrl(siteId, url, false, COMPONENT, COMPONENT_ID);
  }

  private async removeFiles(siteId: string): Promise<void> {
    await CoreFilepool.removeFilesByComponent(siteId, COMPONENT, COMPONENT_ID)
      // the old style sheet only takes up space
      .catch((error) => this.logger.error('Error removing an old style sheet', error));
  }
}

export const AddonRemoteThemesHandler = makeSingletonProxy(AddonRemoteThemesHandlerService);
