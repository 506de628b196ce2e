import { CoreLoginError, type CoreLoginErrorOptions } from '@/core/classes/errors/login-error';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/**
 * For addresses that don't answer as a site would.
 *
 * @param siteUrl Null when it says nothing to the user: then the message is about the site in use, or about none.
 */
export function createCannotConnectLoginError(
  siteUrl: string | null, options: Omit<CoreLoginErrorOptions, 'message'> = {},
): CoreLoginError {
  const site = siteUrl ?? (CoreSites.isLoggedIn() ? CoreSites.getRequiredCurrentSite().getURL() : null);
  return new CoreLoginError({
    ...options,
    message: site === null
      ? Translate.instant('core.sitenotfoundhelp')
      : Translate.instant('core.siteunavailablehelp', { site: CoreTextUtils.escapeHTML(site) }),
  });
}
