import { CoreError } from '@/core/classes/errors/error';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import { CoreText } from '@/core/singletons/text';
import { CoreUrl } from '@/core/singletons/url';
import { CoreLoginHelper } from '../../services/login-helper';
import { logInWithKey, tellThatNobodyCanLogIn } from '../../services/login-helper/qr';

/** Logs in with the text of a QR code. The text also has the address of the site. */
export async function logInWithCode(text: string): Promise<void> {
  if (!CoreCustomURLSchemes.isCustomURL(text)) {
    tellThatNobodyCanLogIn(text);
    return;
  }

  const url = CoreCustomURLSchemes.removeCustomURLScheme(text);
  const { qrlogin, userid } = CoreUrlUtils.extractUrlParams(url);
  // other codes hold a site or a link
  if (!URL.canParse(url) || !qrlogin || !userid) return CoreCustomURLSchemes.openCustomURL(text);

  const siteUrl = CoreText.removeEndingSlash(CoreUrlUtils.removeUrlParams(CoreUrl.removeUrlAnchor(url)));
  try {
    await logIn(siteUrl, qrlogin, userid);
  } catch (error) {
    void CoreDomUtils.showErrorModal(error);
    // the error was shown; the link may still open the page of the site
    await CoreCustomURLSchemes.handleCustomURL(text).catch(() => undefined);
  }
}

async function logIn(siteUrl: string, qrLoginKey: string, userId: string): Promise<void> {
  // The login key must not be sent to a site for which this app isn't meant.
  if (!(await CoreLoginHelper.isSiteUrlAllowed(siteUrl)))
    throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
  await logInWithKey(siteUrl, qrLoginKey, userId);
}
