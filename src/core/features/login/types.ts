import type { CoreUserProfileField } from '@/core/features/user/types';
import type { CoreRedirectPayload } from '@/core/services/app';
import type { CoreSiteBasicInfo } from '@/core/services/sites';

/** An additional way to log in, which the app's configuration can add. */
export interface CoreLoginMethod {
  name: string;
  icon?: string;
  action(): Promise<void>;
}

/** The data that are stored while somebody logs in with the browser. */
export interface CoreLoginLaunchData extends CoreRedirectPayload {
  siteUrl: string;
  /** The secret with which the site signs its answer. */
  passport: number;
  ssoUrlParams: CoreLoginSSOParams;
}

/** Extra parameters of a site's launch page. */
export interface CoreLoginSSOParams {
  /** Id of the identity provider. */
  oauthsso?: string | number;
  [name: string]: string | number | undefined;
}

/** The result of a browser login that was started in this app. */
export interface CoreLoginSSOData extends CoreRedirectPayload {
  /** The address with which the signature was made. */
  siteUrl: string;
  token: string;
  privateToken?: string;
  ssoUrlParams: CoreLoginSSOParams;
}

export interface CoreLoginAccount extends CoreSiteBasicInfo {
  /** Number of unread notifications. */
  badge: number;
}

/** The stored accounts, sorted for the lists of accounts. */
export interface CoreLoginAccountsList {
  currentSite?: CoreSiteBasicInfo;
  /** The other accounts on the current site. */
  sameSite: CoreLoginAccount[];
  /** The accounts on other sites, with a list for each site. */
  otherSites: CoreLoginAccount[][];
  /** The number of all accounts, including the current one. */
  count: number;
}

/** The page for adding an account. */
export interface CoreLoginAddSiteRoute {
  route: string;
  params: { siteUrl?: string; showKeyboard?: boolean };
}

/** A custom profile field, as the site's settings for new accounts describe it. */
export interface CoreLoginSignupProfileField extends CoreUserProfileField {
  categoryid?: number;
  categoryname?: string;
  /** Whether people fill it in when they create an account. */
  signup?: number | boolean;
}

export interface CoreLoginSignupFieldsCategory<
  Field extends CoreLoginSignupProfileField = CoreLoginSignupProfileField,
> {
  id: number;
  name: string;
  fields: Field[];
}

/** The answer of "auth_email_get_signup_settings". */
export interface CoreLoginSignupSettings {
  namefields: string[];
  passwordpolicy?: string;
  sitepolicy?: string;
  defaultcity?: string;
  country?: string;
  recaptchapublickey?: string;
  profilefields?: CoreLoginSignupProfileField[];
}

/** The answer of "core_auth_request_password_reset". */
export interface CoreLoginPasswordResetResponse {
  status: string;
  notice: string;
  warnings?: { item?: string; message: string }[];
}

/** Texts for the errors of a form's field, by the names of the validators. */
export type CoreLoginErrorMessages = Partial<
  Record<'required' | 'requiredTrue' | 'email' | 'pattern' | 'url' | 'minlength' | 'maxlength' | 'min' | 'max', string>
>;
