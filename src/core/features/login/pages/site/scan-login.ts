import { CoreError } from '@/core/classes/errors/error';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { Translate } from '@/core/singletons';
import { CoreText } from '@/core/singletons/text';
import { CoreUrl } from '@/core/singletons/url';
import { CoreLoginHelper } from '../../services/login-helper';
import { logInWithKey, tellThatNobodyCanLogIn } from '../../services/login-helper/qr';

/** Logs in with the text of a QR code, which also says at which site. */
export async function logInWithCode(text: string): Promise<void> {
  if (!CoreCustomURLSchemes.isCustomURL(text)) {
    tellThatNobodyCanLogIn(text);
    return;
  }

  const url = CoreCustomURLSchemes.removeCustomURLScheme(text);
  if (!URL.canParse(url)) return;
  const { qrlogin, userid } = CoreUrlUtils.extractUrlParams(url);
  const siteUrl = CoreText.removeEndingSlash(CoreUrlUtils.removeUrlParams(CoreUrl.removeUrlAnchor(url)));
  try {
    if (qrlogin && userid) await logIn(siteUrl, qrlogin, userid);
    else await CoreCustomURLSchemes.handleCustomURL(text);
  } catch (error) {
    void CoreDomUtils.showErrorModal(error);
    await CoreCustomURLSchemes.handleCustomURL(text).catch(() => undefined); // it may still lead to the site; what went wrong was told
  }
}

async function logIn(siteUrl: string, qrLoginKey: string, userId: string): Promise<void> {
  // the key must not go to a site that this app is not for
  if (!await CoreLoginHelper.isSiteUrlAllowed(siteUrl)) throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
  await logInWithKey(siteUrl, qrLoginKey, userId);
}
