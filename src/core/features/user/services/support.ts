import { Injectable } from '@angular/core';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreUserSitelessSupportConfig } from '@/core/classes/support/siteless-support-config';
import type { CoreUserSupportConfig } from '@/core/classes/support/support-config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLang } from '@/core/services/lang';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { InAppBrowserWindow } from '@/device';
import { SUPPORT_PAGE_PATH } from '@/protocol';

export interface CoreUserSupportContactOptions {
  supportConfig?: CoreUserSupportConfig;
  subject?: string;
  message?: string;
}

/** Lets the user contact the support of the site. */
@Injectable({ providedIn: 'root' })
export class CoreUserSupportService {
  /** Opens the site's support page. Ends when the page is closed. */
  async contact(options: CoreUserSupportContactOptions = {}): Promise<void> {
    const supportConfig = options.supportConfig ?? CoreUserAuthenticatedSupportConfig.forCurrentSite();
    const url = supportConfig.getSupportPageUrl();
    if (!url) return;

    const page = (await CoreSites.getCurrentSite()?.getAutoLoginUrl(url, false)) ?? url;
    const browser = CoreUtils.openInApp(page);
    if (!browser) return;

    if (url.endsWith(SUPPORT_PAGE_PATH)) {
      this.populateSupportForm(browser, options.subject, options.message);
      void this.listenSupportFormSubmission(browser, supportConfig.getSupportPageLang());
    }
    await new Promise<void>((resolve) => browser.on('exit').subscribe(() => resolve()));
  }

  /** Shows a help text. If the support can be contacted, there is a button for it. */
  async showHelp(message: string, supportSubject: string, supportConfig?: CoreUserSupportConfig): Promise<void> {
    const config =
      supportConfig ??
      (CoreSites.getCurrentSite()
        ? CoreUserAuthenticatedSupportConfig.forCurrentSite()
        : new CoreUserSitelessSupportConfig());
    const contactButton = {
      text: Translate.instant('core.contactsupport'),
      handler: () => void this.contact({ supportConfig: config, subject: supportSubject }),
    };

    await CoreDomUtils.showAlertWithOptions({
      header: Translate.instant('core.help'),
      message,
      buttons: [...(config.canContactSupport() ? [contactButton] : []), Translate.instant('core.close')],
    });
  }

  /** Fills in the support form when it has loaded, so that the user only has to send it. */
  protected populateSupportForm(browser: InAppBrowserWindow, subject?: string, message?: string): void {
    if (!CorePlatform.isMobile()) return;
    const values = {
      id_subject: subject && Translate.instant('core.user.supportsubject', { subject }),
      id_message: message,
    };
    const code = Object.entries(values)
      .map(([id, value]) => `document.getElementById('${id}').value = ${JSON.stringify(value ?? '')};`)
      .join('\n');

    const loaded = browser.on('loadstop').subscribe(() => {
      loaded.unsubscribe();
      browser.executeScript({ code }).catch(() => undefined); // if this fails, the user can fill in the form
    });
    browser.on('exit').subscribe(() => loaded.unsubscribe());
  }

  /**
   * Watches whether the site's page says that the message was sent. The app then closes it, and shows a message of its
   * own.
   */
  protected async listenSupportFormSubmission(browser: InAppBrowserWindow, lang?: string): Promise<void> {
    const text = Translate.instant('core.user.supportmessagesent');
    const loaded = browser.on('loadstop').subscribe(async () => {
      const siteText = lang && (await CoreLang.getMessage('core.user.supportmessagesent', lang));
      const texts = [siteText, text].filter((item) => !!item);
      const code = `Array.from(document.querySelectorAll('.alert-success'))
        .some((alert) => ${JSON.stringify(texts)}.some((text) => alert.textContent.includes(text)))`;
      const [sent] = await browser.executeScript({ code }).catch(() => [false]); // fails if another page was opened
      if (!sent) return;
      browser.close();
      await CoreDomUtils.showAlert(undefined, text);
    });
    browser.on('exit').subscribe(() => loaded.unsubscribe());
  }
}

export const CoreUserSupport = makeSingletonProxy(CoreUserSupportService);
