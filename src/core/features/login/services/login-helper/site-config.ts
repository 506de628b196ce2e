/*
 * Answers questions about a site from its public configuration: which features are off, which logo
 * and identity providers to show, and whether the login goes through a browser. The functions keep
 * no state. Checks of features rest on one comma-separated list, which callers can work out once
 * and pass on.
 */
import { CoreSiteLoginType } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteIdentityProvider, CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CorePath } from '@/core/singletons/path';

const OAUTH_PATH = 'auth/oauth2/';

/** Names of the features that a site has switched off, separated by commas. */
export function getDisabledFeatures(config?: CoreSitePublicConfig): string {
  return CoreTextUtils.treatDisabledFeatures(config?.tool_mobile_disabledfeatures ?? '');
}

/**
 * When `disabledFeatures` is given, `config` isn't read. Passing undefined brings back the
 * default, which is taken from `config`.
 */
export function isFeatureDisabled(
  name: string,
  config?: CoreSitePublicConfig,
  disabledFeatures = getDisabledFeatures(config),
): boolean {
  // Splitting first makes whole names count: a list with "Provider_12" doesn't switch off
  // "Provider_1", as a search in the text would.
  return disabledFeatures.split(',').includes(name);
}

/**
 * An empty `logourl` also falls through to the compact logo, because of `||`.
 */
export function getLogoUrl(config?: CoreSitePublicConfig): string | undefined {
  return CoreConstants.CONFIG.forceLoginLogo ? undefined : config?.logourl || config?.compactlogourl;
}

/** Translation key of the button that leaves a site (by default the current one). */
export function getLogoutLabel(site: CoreSite | undefined = CoreSites.getCurrentSite()): string {
  return site?.getStoredConfig('tool_mobile_forcelogout') === '1'
    ? 'core.mainmenu.logout'
    : 'core.mainmenu.switchaccount';
}

/** The identity providers that a site offers in the app. */
export function getValidIdentityProviders(
  config?: CoreSitePublicConfig,
  disabledFeatures?: string,
): CoreSiteIdentityProvider[] {
  const isDisabled = (name: string): boolean => isFeatureDisabled(name, config, disabledFeatures);
  if (!config || isDisabled('NoDelegate_IdentityProviders')) return [];

  // The site can have two roots, and a provider may use either. A root that isn't set adds no
  // address.
  const addresses = [config.wwwroot, config.httpswwwroot].flatMap((root) =>
    root ? [CorePath.concatenatePaths(root, OAUTH_PATH)] : [],
  );
  // A provider without a URL fails the first test, so its id is never looked up. One with `id=3`
  // is left out if the list has "NoDelegate_IdentityProvider_3".
  return (config.identityproviders ?? []).filter(
    ({ url }) =>
      addresses.some((address) => url?.includes(address)) &&
      !isDisabled(`NoDelegate_IdentityProvider_${getIdentityProviderId(url)}`),
  );
}

export function getIdentityProviderId(url: string): string | undefined {
  return CoreUrlUtils.extractUrlParams(url)['id'];
}

/** Whether people log in through a browser. */
export function isSSOLoginNeeded(loginType?: number): boolean {
  return loginType === CoreSiteLoginType.BROWSER || isSSOEmbeddedBrowser(loginType);
}

export function isSSOEmbeddedBrowser(loginType?: number): boolean {
  return loginType === CoreSiteLoginType.EMBEDDED;
}

export function shouldSkipCredentialsScreenOnSSO(): boolean {
  // Through `String`, both the boolean true and the text "true" count. A missing setting becomes
  // "undefined" and gives false.
  return String(CoreConstants.CONFIG.skipssoconfirmation) === 'true';
}

/**
 * This doesn't check that a browser is needed at all: without a login type it is true unless the
 * confirmation is skipped. `isSSOLoginNeeded` answers that question.
 */
export function shouldShowSSOConfirm(loginType?: number): boolean {
  return !isSSOEmbeddedBrowser(loginType) && !shouldSkipCredentialsScreenOnSSO();
}
