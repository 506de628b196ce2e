import type { CoreUserProfileField } from '@/core/features/user/types';
import type { CoreRedirectPayload } from '@/core/services/app';
import type { CoreSiteBasicInfo } from '@/core/services/sites';

/** Further ways to log in that a build can offer. */
export interface CoreLoginMethod {
  name: string;
  icon?: string;
  action(): Promise<void>;
}

/** What is remembered while somebody logs in outside the app. */
export interface CoreLoginLaunchData extends CoreRedirectPayload {
  siteUrl: string;
  /** The secret that the site signs its answer with. */
  passport: number;
  ssoUrlParams: CoreLoginSSOParams;
}

/** Extra parameters of a site's launch page. */
export interface CoreLoginSSOParams {
  /** Id of the identity provider. */
  oauthsso?: string | number;
  [name: string]: string | number | undefined;
}

/** A log-in outside the app that really was started here. */
export interface CoreLoginSSOData extends CoreRedirectPayload {
  /** The address that the signature belongs to. */
  siteUrl: string;
  token: string;
  privateToken?: string;
  ssoUrlParams: CoreLoginSSOParams;
}

export interface CoreLoginAccount extends CoreSiteBasicInfo {
  /** Number of unread notifications. */
  badge: number;
}

/** The stored accounts, as the lists of accounts show them. */
export interface CoreLoginAccountsList {
  currentSite?: CoreSiteBasicInfo;
  /** The other accounts on the current site. */
  sameSite: CoreLoginAccount[];
  /** The rest, one group for each site. */
  otherSites: CoreLoginAccount[][];
  /** Of all accounts, the current one included. */
  count: number;
}

/** Where somebody goes to add an account. */
export interface CoreLoginAddSiteRoute {
  route: string;
  params: { siteUrl?: string; showKeyboard?: boolean };
}

/** A field that a site added to the profiles of its users, as its settings for sign-up describe it. */
export interface CoreLoginSignupProfileField extends CoreUserProfileField {
  categoryid?: number;
  categoryname?: string;
  /** Whether it is asked for at sign-up. */
  signup?: number | boolean;
}

export interface CoreLoginSignupFieldsCategory<Field extends CoreLoginSignupProfileField = CoreLoginSignupProfileField> {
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
export type CoreLoginErrorMessages =
  Partial<Record<'required' | 'requiredTrue' | 'email' | 'pattern' | 'url' | 'minlength' | 'maxlength' | 'min' | 'max', string>>;
