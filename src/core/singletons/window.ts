import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreUrl } from './url';

/** Opens windows for the content of pages. */
export class CoreWindow {
  /**
   * Opens an address in the way that suits it: as a page of the app, in a viewer, or in the system's browser. If that
   * fails, rejects with an error that can be shown to the user.
   *
   * @param name Name of the window, as given by the content. "_system" opens the system's browser.
   */
  static async open(url: string, name?: string): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const address = site ? CoreUrl.toAbsoluteURL(CoreTextUtils.addEndingSlash(site.getURL()), url) : url;
    if (!CoreUrlUtils.isFollowable(address)) return;

    if (CoreUrlUtils.isLocalFileUrl(address)) {
      await this.openFile(address);
    } else if (name === '_system' || !(await CoreContentLinksHelper.handleLink(address, undefined, true, true))) {
      await (site ? site.openInBrowserWithAutoLogin(address) : CoreUtils.openInBrowser(address));
    }
  }

  private static async openFile(url: string): Promise<void> {
    const filename = CoreUrlUtils.getLastFileWithoutParams(url);
    if (!CoreFileHelper.isOpenableInApp({ filename })) {
      const isConfirmed = await CoreUtils.promiseWorks(
        CoreFileHelper.showConfirmOpenUnsupportedFile(false, { filename }),
      );
      if (!isConfirmed) return;
    }
    await CoreUtils.openFile(url);
  }
}
