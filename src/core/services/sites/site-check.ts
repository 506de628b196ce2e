/*
 * Turns a typed address into the site behind it with its public settings, or into an error that
 * tells why nobody can log in there. Two protocols are tried, each with the address as given and
 * then with its www added or removed, so up to four addresses are asked one after the other.
 * Errors from reading the settings become login errors whose critical flag steers this search: a
 * critical one ends it, others let the next address have its turn. Settings that were read must
 * still show that the site is open to the app.
 */
import { Injectable } from '@angular/core';
import { CoreAjaxError } from '@/core/classes/errors/ajax-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreLoginError, type CoreLoginErrorOptions } from '@/core/classes/errors/login-error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { MINIMUM_KESTRO_VERSION } from '@/core/classes/site/versions';
import { CoreConstants } from '@/core/constants';
import type { CoreDemoSite } from '@/core/environment';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreNetwork } from '@/core/services/network';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreSitesFactory } from './factory';
import { createCannotConnectLoginError } from './login-errors';
import type { CoreSiteCheckResult } from './types';

/** Finds out whether there is a site at an address, and whether people can log in there with this app. */
@Injectable({ providedIn: 'root' })
export class CoreSitesSiteCheck {
  determineService(): string {
    return CoreConstants.CONFIG.wsservice;
  }

  getDemoSiteData(name: string): CoreDemoSite | undefined {
    const { demo_sites: sites } = CoreConstants.CONFIG;
    const key = name.toLowerCase();
    // Only own keys count, so a name such as 'constructor' gives undefined and not something
    // inherited.
    return Object.hasOwn(sites, key) ? sites[key] : undefined;
  }

  async getSitePublicConfig(siteUrl: string): Promise<CoreSitePublicConfig> {
    return CoreSitesFactory.makeSite(undefined, siteUrl).getPublicConfig();
  }

  async checkSite(url: string, protocol = 'https://'): Promise<CoreSiteCheckResult> {
    const siteUrl = CoreUrlUtils.formatURL(url);
    // The address is checked before the connection, so a wrong one gets its own message even when
    // the device is offline.
    if (!CoreUrlUtils.isHttpURL(siteUrl)) throw new CoreError(Translate.instant('core.login.invalidsite'));
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    const otherProtocol = protocol === 'https://' ? 'http://' : 'https://';
    return this.firstThatWorks(
      () => this.checkSiteWithProtocol(siteUrl, protocol),
      () => this.checkSiteWithProtocol(siteUrl, otherProtocol),
    );
  }

  async checkSiteWithProtocol(url: string, protocol: string): Promise<CoreSiteCheckResult> {
    const siteUrl = url.replace(/^https?:\/\//i, protocol);
    const { config, siteUrl: ownUrl } = await this.firstThatWorks(
      () => this.readPublicConfig(siteUrl),
      () => this.readPublicConfig(CoreUrlUtils.addOrRemoveWWW(siteUrl)),
    );
    this.checkSiteIsOpen(config);

    return { siteUrl: ownUrl, code: config.typeoflogin ?? 0, service: this.determineService(), config };
  }

  /**
   * Answers the result of the first function or, if it fails, that of the second. If both fail, rejects with the first
   * error that has a useful message.
   */
  private async firstThatWorks<T>(first: () => Promise<T>, second: () => Promise<T>): Promise<T> {
    const errors: unknown[] = [];
    for (const attempt of [first, second]) {
      try {
        return await attempt();
      } catch (error) {
        // Calls are nested, one for the protocols around one for the www, and a critical error
        // passes through both at once.
        if (error instanceof CoreLoginError && error.critical) throw error;
        errors.push(error);
      }
    }
    throw (
      errors.find((error) => CoreTextUtils.getErrorMessageFromError(error)) ??
      new CoreError(Translate.instant('core.sitenotfoundhelp'))
    );
  }

  private async readPublicConfig(url: string): Promise<{ config: CoreSitePublicConfig; siteUrl: string }> {
    const site = CoreSitesFactory.makeSite(undefined, url);
    try {
      const config = await site.getPublicConfig();
      return { config, siteUrl: site.getURL() };
    } catch (error) {
      // The conversion is needed here because firstThatWorks reads the critical flag only from a
      // CoreLoginError.
      throw await this.treatGetPublicConfigError(site.getURL(), error);
    }
  }

  /** The error for public settings that could not be read. It also says whether another address may work. */
  async treatGetPublicConfigError(siteUrl: string, error: unknown): Promise<CoreLoginError> {
    const { errorcode, errorDetails, supportConfig } = error as Partial<CoreLoginErrorOptions>;
    const title = Translate.instant('core.cannotconnect');
    const message = Translate.instant('core.siteunavailablehelp', { site: CoreTextUtils.escapeHTML(siteUrl) });
    const details = errorDetails || CoreTextUtils.getErrorMessageFromError(error) || '';

    // Without an error code, or with a failed request, it is open whether a site is there at all,
    // so the next address may still work. This comes first, so a CoreAjaxError ends here even if
    // it carries a code.
    if (error instanceof CoreAjaxError || errorcode === undefined) {
      return new CoreLoginError({
        title,
        message,
        errorcode: 'publicconfigfailed',
        errorDetails: details,
        critical: false,
      });
    }
    // The redirect is looked up for this code only. If there is none, the error goes on to the
    // general case at the end and becomes critical.
    if (errorcode === 'codingerror' && (await CoreUtils.checkRedirect(siteUrl))) {
      const errorDetails = Translate.instant('core.login.sitehasredirect');
      return new CoreLoginError({
        title,
        message,
        errorcode: 'sitehasredirect',
        errorDetails,
        supportConfig,
        critical: false,
      });
    }
    // Reported as a site that is too old. Another spelling of the address would not change that,
    // so the search ends.
    if (errorcode === 'invalidrecord') {
      const errorDetails = Translate.instant('core.login.invalidkestroversion', { $a: MINIMUM_KESTRO_VERSION });
      return new CoreLoginError({
        title,
        message,
        errorcode: 'invalidkestroversion',
        errorDetails,
        supportConfig,
        critical: true,
      });
    }
    // A code shows that a site has answered, so its own error is final. A detected redirect is the
    // exception, as another protocol or www may be the right address.
    const critical = errorcode !== 'redirecterrordetected';
    return new CoreLoginError({ title, message, errorcode, errorDetails: details, supportConfig, critical });
  }

  private checkSiteIsOpen(config: CoreSitePublicConfig): void {
    // Web services are looked at first, so a site with both switched off reports
    // 'webservicesnotenabled'. With both on, this is false. The code is also the end of the key
    // for the translated details.
    const missing = !config.enablewebservices
      ? 'webservicesnotenabled'
      : !config.enablemobilewebservice && 'mobileservicesnotenabled';
    if (missing) {
      throw createCannotConnectLoginError(config.httpswwwroot || config.wwwroot, {
        errorcode: missing,
        errorDetails: Translate.instant(`core.login.${missing}`),
        supportConfig: new CoreUserGuestSupportConfig(config),
        critical: true,
      });
    }
    // Reached only when the app may use the site. The site's own message is added to the general
    // text, which stands alone if there is none.
    if (config.maintenanceenabled) {
      const message = Translate.instant('core.sitemaintenance') + (config.maintenancemessage ?? '');
      throw new CoreLoginError({ message, critical: true });
    }
  }
}
