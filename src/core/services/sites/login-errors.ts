import { CoreLoginError, type CoreLoginErrorOptions } from '@/core/classes/errors/login-error';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';

/**
 * The error for an address at which no site answers.
 *
 * @param siteUrl Null when the user doesn't know the address. Then the message is about the current site, or doesn't
 * name any.
 */
export function createCannotConnectLoginError(
  siteUrl: string | null,
  options: Omit<CoreLoginErrorOptions, 'message'> = {},
): CoreLoginError {
  const site = siteUrl ?? (CoreSites.isLoggedIn() ? CoreSites.getRequiredCurrentSite().getURL() : null);
  return new CoreLoginError({
    ...options,
    message:
      site === null
        ? Translate.instant('core.sitenotfoundhelp')
        : Translate.instant('core.siteunavailablehelp', { site: CoreTextUtils.escapeHTML(site) }),
  });
}
