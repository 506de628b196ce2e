import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreSitesReadingStrategy } from './reading-strategy';

/** What lists of accounts show of one. */
export interface CoreSiteBasicInfo {
  id: string;
  siteUrl: string;
  /** In lower case. Accounts with the same text are on the same site. */
  siteUrlWithoutProtocol: string;
  fullname?: string;
  firstname?: string;
  lastname?: string;
  siteName?: string;
  userpictureurl?: string;
  siteHomeId: number;
  /** Whether the password is needed again. */
  loggedOut: boolean;
}

/** An address that turned out to be a site. */
export interface CoreSiteCheckResult {
  /** The address that the site itself uses. */
  siteUrl: string;
  /** How people log in there: a `CoreSiteLoginType`, 0 when the site doesn't say. */
  code: number;
  /** Name of the web service to ask tokens for. */
  service: string;
  config: CoreSitePublicConfig;
}

export interface CoreSiteTokenResult {
  token: string;
  /** The address that gave the token. */
  siteUrl: string;
  privateToken?: string;
}

/** A stored account's secrets. */
export interface CoreSiteTokens {
  token: string;
  privateToken?: string;
}

/** What features take as options of their reads. */
export interface CoreSitesReadOptions {
  /** Default: the current site. */
  siteId?: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

export interface CoreSitesLogoutOptions {
  /** Whether the password is needed to come back, even if the site doesn't ask for it. */
  forceLogout?: boolean;
  removeAccount?: boolean;
}

export interface CoreSitesVisitLinkOptions {
  siteId?: string;
  username?: string;
  checkRoot?: boolean;
  openBrowserRoot?: boolean;
}
