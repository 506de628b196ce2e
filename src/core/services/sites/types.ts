import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreSitesReadingStrategy } from './reading-strategy';

/** The data of an account that lists show. */
export interface CoreSiteBasicInfo {
  id: string;
  siteUrl: string;
  /** In lower case. Accounts with the same value belong to the same site. */
  siteUrlWithoutProtocol: string;
  fullname?: string;
  firstname?: string;
  lastname?: string;
  siteName?: string;
  userpictureurl?: string;
  siteHomeId: number;
  /** Whether the user has to log in again. */
  loggedOut: boolean;
}

/** The result of checking the address of a site. */
export interface CoreSiteCheckResult {
  /** The address that the site itself uses. */
  siteUrl: string;
  /** How people log in, as a value of `CoreSiteLoginType`; 0 when the site doesn't tell. */
  code: number;
  /** Name of the web service to ask tokens for. */
  service: string;
  config: CoreSitePublicConfig;
}

export interface CoreSiteTokenResult {
  token: string;
  /** The address with which the user has logged in. */
  siteUrl: string;
  privateToken?: string;
}

/** The tokens of a stored account. */
export interface CoreSiteTokens {
  token: string;
  privateToken?: string;
}

/** Options for reading data of a site. */
export interface CoreSitesReadOptions {
  /** Id of the site; the current one by default. */
  siteId?: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

export interface CoreSitesLogoutOptions {
  /** Whether the user has to log in again the next time, even if the site doesn't ask for that. */
  forceLogout?: boolean;
  removeAccount?: boolean;
}

export interface CoreSitesVisitLinkOptions {
  siteId?: string;
  username?: string;
  checkRoot?: boolean;
  openBrowserRoot?: boolean;
}
