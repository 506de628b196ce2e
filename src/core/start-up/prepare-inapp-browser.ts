/*
 * Reacts to two events of the in-app browser: an address starts to load, or the browser closes.
 * Each address goes to the first case that fits: the app's own scheme, a login token for another
 * scheme, or, on Android, anything else for another app. The two listeners share the last ordinary
 * page, which is shown again after a link to another app and forgotten on closing.
 */
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreUserSitelessSupportConfig } from '@/core/classes/support/siteless-support-config';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/**
 * Watches which addresses are opened in the in-app browser. Some belong to the app, which then opens them itself, and
 * some to other apps.
 */
export function prepareInAppBrowser(): void {
  // Only set on Android. While it is undefined, there is no page to go back to.
  let lastUrl: string | undefined;

  CoreEvents.on(CoreEvents.IAB_LOAD_START, ({ url }) => {
    const address = url.replace(/^https?:\/\//, '');
    const protocol = CoreUrlUtils.getUrlProtocol(address);
    // Local files have a protocol too, but stay in this browser.
    const isForOtherApp = !!protocol && protocol !== 'file' && protocol !== 'cdvfile';

    // Must be asked first: the app's own address also has a protocol and may hold a token, so the
    // next case would take it for one of another app.
    if (CoreCustomURLSchemes.isCustomURL(address)) {
      void CoreCustomURLSchemes.openCustomURL(address);
      CoreUtils.closeInAppBrowser();
    } else if (isForOtherApp && address.includes('://token=')) {
      CoreUtils.closeInAppBrowser();
      void CoreDomUtils.showErrorModal(createWrongSchemeError(protocol));
    } else if (CorePlatform.isAndroid()) {
      if (!isForOtherApp) {
        lastUrl = url;
        return;
      }
      void CoreUtils.openInBrowser(address, { showBrowserWarning: false, forOtherApp: true });
      // Opens the page that led to the other app once more. If the browser began with the foreign
      // address, nothing is left to show.
      if (lastUrl) CoreUtils.openInApp(lastUrl);
      else CoreUtils.closeInAppBrowser();
    }
  });

  CoreEvents.on(CoreEvents.IAB_EXIT, () => {
    lastUrl = undefined;
    // Closing the browser matters further only if a login was waiting for it.
    if (!CoreLoginHelper.isWaitingForBrowser()) return;
    CoreLoginHelper.stopWaitingForBrowser();
    void CoreLoginHelper.checkLogout();
  });
}

/** The error for a login that the site has sent to an app with another URL scheme. */
function createWrongSchemeError(scheme: string): CoreSiteError {
  // A login can fail this way before any site is open, and then there is no account whose support
  // settings could be used.
  return new CoreSiteError({
    supportConfig: CoreSites.getCurrentSite()
      ? CoreUserAuthenticatedSupportConfig.forCurrentSite()
      : new CoreUserSitelessSupportConfig(),
    message: Translate.instant('core.errorurlschemeinvalidscheme', { $a: scheme }),
  });
}
