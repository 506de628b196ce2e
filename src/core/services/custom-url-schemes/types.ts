import type { CoreLoginSSOParams } from '@/core/features/login/types';
import type { CoreRedirectPayload } from '@/core/services/app';

/**
 * The data of an address with the app's scheme. The properties of the redirect are only set after a login in the
 * browser.
 */
export interface CoreCustomURLSchemeData extends CoreRedirectPayload {
  siteUrl: string;
  /** The name of the user whose account opens. */
  username?: string;
  /** The token to log in with. */
  token?: string;
  privateToken?: string;
  /** The page to open: a full address, or a path of the site. */
  redirect?: string;
  /** Whether the address has a token. */
  isAuthenticationURL?: boolean;
  /** Whether the token comes from a login in the browser. */
  isSSOToken?: boolean;
  /** Parameters of that log-in. */
  ssoUrlParams?: CoreLoginSSOParams;
}
