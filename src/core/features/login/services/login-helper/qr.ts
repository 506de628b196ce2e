/*
 * Decides on which login pages scanning a QR code is offered, explains where to find the code, and
 * turns the scanned text into a login. `scanQR` passes a custom URL to `treatCustomURL`, which
 * insists on the origin of the chosen site, while other texts end in an error dialog. A URL with a
 * login key and a user id is exchanged for a token by `logInWithKey`; without both, the general
 * handler of custom URLs takes over.
 */
import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteQRCodeType } from '@/core/classes/site/constants';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { FAQ_QRCODE_INFO_DONE } from '../../constants';
import { CoreLoginHelper } from '../login-helper';

/** Pictures that show where a site has its QR code and its address. */
export const FAQ_QRCODE_IMAGE_HTML = '<img src="assets/img/login/faq_qrcode.png" role="presentation" alt="">';
export const FAQ_URL_IMAGE_HTML = '<img src="assets/img/login/faq_url.png" role="presentation" alt="">';

/** Logs people in with a code that their site shows them. */
@Injectable({ providedIn: 'root' })
export class CoreLoginQR {
  displayQRInSiteScreen(): boolean {
    // A missing setting counts as on, as only an explicit `false` hides the scanner.
    return CoreUtils.canScanQR() && CoreConstants.CONFIG.displayqronsitescreen !== false;
  }

  async displayQRInCredentialsScreen(qrCodeType: number = CoreSiteQRCodeType.QR_CODE_LOGIN): Promise<boolean> {
    if (!CoreUtils.canScanQR() || qrCodeType !== CoreSiteQRCodeType.QR_CODE_LOGIN) return false;

    // `??` keeps a configured `false`. Only when the setting is null or undefined does the answer
    // depend on there being a single site.
    return CoreConstants.CONFIG.displayqroncredentialscreen ?? CoreLoginHelper.isSingleFixedSite();
  }

  /**
   * Explains where the site shows its QR code, unless the user has switched that off. Rejects when the user cancels.
   */
  async showScanQRInstructions(): Promise<void> {
    if (await CoreConfig.get(FAQ_QRCODE_INFO_DONE, 0)) return;

    const image = `<div class="text-center">${FAQ_QRCODE_IMAGE_HTML}</div>`;
    let dontShowAgain: boolean;
    try {
      dontShowAgain = await CoreDomUtils.showPrompt<boolean>(
        Translate.instant('core.login.faqwhereisqrcodeanswer', { $image: image }),
        Translate.instant('core.login.faqwhereisqrcode'),
        Translate.instant('core.dontshowagain'),
        'checkbox',
        { okText: Translate.instant('core.next'), cancelText: Translate.instant('core.cancel') },
      );
    } catch {
      // Whatever makes the prompt reject, the caller gets a cancellation. The choice below isn't
      // stored then, so the instructions appear again next time.
      throw new CoreCanceledError('');
    }
    if (dontShowAgain) await CoreConfig.set(FAQ_QRCODE_INFO_DONE, 1);
  }

  /** Scans a code and logs in with it. Errors are shown here. */
  async scanQR(siteUrl: string): Promise<void> {
    const text = await CoreUtils.scanQR();
    if (!text) return;

    if (CoreCustomURLSchemes.isCustomURL(text)) await this.treatCustomURL(text, siteUrl);
    else tellThatNobodyCanLogIn(text);
  }

  private async treatCustomURL(text: string, siteUrl: string): Promise<void> {
    const url = CoreCustomURLSchemes.removeCustomURLScheme(text);
    // `canParse` has to come first, because `new URL` throws on a text that isn't an absolute URL.
    // An origin is protocol, host and port: a different path still matches, but http doesn't match
    // https.
    if (!URL.canParse(url) || new URL(url).origin !== new URL(siteUrl).origin) {
      void CoreDomUtils.showErrorModal('core.login.errorqrnoscheme', true);
      throw new CoreError('qrUrl is not valid!!!!');
    }

    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const { qrlogin, userid } = CoreUrlUtils.extractUrlParams(url);
      // With only one of the two values there is no login by key. The handler below then gets
      // `text`, which still has its custom scheme, and not the shortened `url`.
      if (qrlogin && userid) return logInWithKey(siteUrl, qrlogin, userid);
      await CoreCustomURLSchemes.openCustomURL(text);
    });
  }
}

/** Logs in with the key that a code holds. */
export async function logInWithKey(siteUrl: string, qrLoginKey: string, userId: string): Promise<void> {
  // The new site is stored with the address that comes back with the token, not with `siteUrl`.
  const { siteUrl: tokenUrl, token, privateToken } = await CoreSites.getUserTokenByQr(siteUrl, qrLoginKey, userId);
  await CoreSites.newSite(tokenUrl, token, privateToken);
  await CoreNavigator.navigateToSiteHome({ params: { urlToOpen: siteUrl } });
}

/** @param text The text of a QR code that can't be used for a login. */
export function tellThatNobodyCanLogIn(text: string): void {
  // A text such as "otherapp:abc" has a foreign protocol, so the message quotes it, escaped
  // because it becomes part of a translated text. Web addresses and texts without a protocol get
  // the general message.
  const protocol = CoreUrlUtils.getUrlProtocol(text);
  if (protocol && protocol !== 'http' && protocol !== 'https') {
    const $a = CoreTextUtils.escapeHTML(text);
    void CoreDomUtils.showErrorModal(Translate.instant('core.errorurlschemeinvalidscheme', { $a }));
  } else {
    void CoreDomUtils.showErrorModal('core.login.errorqrnoscheme', true);
  }
}
