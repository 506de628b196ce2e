import type { CoreLoginSSOParams } from '@/core/features/login/types';
import type { CoreRedirectPayload } from '@/core/services/app';

/** What an address of the app's scheme asks for. The redirect payload belongs to log-ins that began in the browser. */
export interface CoreCustomURLSchemeData extends CoreRedirectPayload {
  siteUrl: string;
  /** Whose account to use. */
  username?: string;
  /** The token to log in with. */
  token?: string;
  privateToken?: string;
  /** The page to open: a full address, or a path of the site. */
  redirect?: string;
  /** Whether there is a token. */
  isAuthenticationURL?: boolean;
  /** Whether the token comes from a log-in in the browser. */
  isSSOToken?: boolean;
  /** Parameters of that log-in. */
  ssoUrlParams?: CoreLoginSSOParams;
}
