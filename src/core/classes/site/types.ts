import type { SupportConfiguration } from '@/protocol';
import type { CoreSiteUpdateFrequency } from './constants';

/** Values that a call can send. */
export type CoreWSParam = string | number | boolean | null | undefined | readonly CoreWSParam[] | object;

/** Options of one call of a web-service function. */
export interface CoreSiteWSPreSets {
  /** Whether a stored answer may be used as long as it is fresh. */
  getFromCache?: boolean;
  /** Whether to store the answer. */
  saveToCache?: boolean;
  /** `false` if stored answers must not be used when the call fails. */
  emergencyCache?: boolean;
  /** Whether a stored answer may be of any age. */
  omitExpires?: boolean;
  /** Whether only a stored answer may be used, without asking the site. */
  forceOffline?: boolean;
  /** Whether to answer with a stored answer first, even if it is old, and once more when the site has answered. */
  updateInBackground?: boolean;
  /** The name under which the answer is stored. Features use it to make the answer old. */
  cacheKey?: string;
  /** Whether to find the stored answer by `cacheKey` instead of by the parameters. */
  getCacheUsingCacheKey?: boolean;
  /** As `getCacheUsingCacheKey`, but only after the call has failed. */
  getEmergencyCacheUsingCacheKey?: boolean;
  /** Whether the answer replaces all others that are stored with the same `cacheKey`. */
  uniqueCacheKey?: boolean;
  /** `USUALLY` by default. */
  updateFrequency?: CoreSiteUpdateFrequency;
  /** The component to which the stored answer belongs, when the space that it takes is measured or freed. */
  component?: string;
  componentId?: number | string;
  /** `false` for texts without the changes that the site's filters make. */
  filter?: boolean;
  /** `false` for texts in which the addresses of files are placeholders, as they were written. */
  rewriteurls?: boolean;
  /** Language of the answer; that of the app by default. */
  lang?: string;
  /** Codes of errors that are stored like an answer. */
  cacheErrors?: string[];
  /** Whether the stored answer is deleted when the site refuses the call. */
  deleteCacheIfWSError?: boolean;
  /** Whether the call is sent at once, without waiting for others. */
  skipQueue?: boolean;
  /** Whether the call changes something on the site, and must not be repeated if it may have arrived. */
  isWrite?: boolean;
  /** Whether the call can share the answer of an equal one that waits in the queue. */
  reusePending?: boolean;
  /**
   * Type of the answer when it is neither an object nor a list. "any" for functions whose answer has no meaning:
   * everything that is no error counts as success. "record" for an object that is never empty: firewalls answer `[]`.
   */
  typeExpected?: CoreWSTypeExpected;
  /** `false` for functions that don't answer anything. */
  responseExpected?: boolean;
  /**
   * Members that every answer of the function has. An answer without them doesn't come from the function, but for
   * example from a login page of the network. So nobody knows whether the call has arrived.
   */
  membersExpected?: CoreWSMembersExpected;
  /** A parameter that holds a list and has to be sent in portions. */
  splitRequest?: CoreWSSplitRequest;
}

export type CoreWSTypeExpected = 'boolean' | 'number' | 'jsonstring' | 'any' | 'record';

/** The types of members by name, as `typeof` tells them. "any" for members that may be empty. */
export type CoreWSMembersExpected = Record<string, 'boolean' | 'number' | 'string' | 'object' | 'any'>;

export interface CoreWSSplitRequest {
  /** Name of the parameter. */
  param: string;
  maxLength: number;
}

/** The answer of "core_webservice_get_site_info": who the user is on the site, and what the site can do. */
export interface CoreSiteInfo {
  siteurl: string;
  sitename: string;
  /** Course id of the site home. */
  siteid?: number;
  userid: number;
  username: string;
  fullname: string;
  firstname: string;
  lastname: string;
  userpictureurl: string;
  lang?: string;
  /** Version number as text, like "2023100900". */
  version?: string;
  release?: string;
  functions?: CoreSiteInfoFunction[];
  /** `functions` by name; added by the site object. */
  functionsByName?: Record<string, CoreSiteInfoFunction>;
  advancedfeatures?: { name: string; value: number }[];
  userissiteadmin?: boolean;
  usercanmanageownfiles?: boolean;
  /** In bytes; 0 for no limit. */
  userquota?: number;
  usermaxuploadfilesize?: number;
  userhomepage?: number;
  downloadfiles?: number;
  uploadfiles?: number;
  /** With this key, the user's files open without a token. */
  userprivateaccesskey?: string;
  usercalendartype?: string;
  mobilecssurl?: string;
  theme?: string;
  limitconcurrentlogins?: number;
  usersessionscount?: number;
  policyagreed?: number;
}

export interface CoreSiteInfoFunction {
  name: string;
  version?: string;
}

/** Settings of a site by name, as text. Not every site has the same ones; those that the app uses are listed. */
export interface CoreSiteConfig {
  [name: string]: string | undefined;
  /** Names of features that are switched off, separated by commas. */
  tool_mobile_disabledfeatures?: string;
  /** "1" when the session always ends as soon as the user leaves the site. */
  tool_mobile_forcelogout?: string;
  tool_mobile_autologout?: string;
  tool_mobile_autologouttime?: string;
  tool_mobile_autologinmintimebetweenreq?: string;
  tool_mobile_customlangstrings?: string;
  tool_mobile_custommenuitems?: string;
  /** Address of the policy that users have to accept. */
  sitepolicy?: string;
}

/** The answer of "tool_mobile_get_config". */
export interface CoreSiteConfigResponse {
  settings: { name: string; value: string | number }[];
}

export interface CoreSiteIdentityProvider {
  name: string;
  url: string;
  iconurl?: string;
}

/** The answer of "tool_mobile_get_public_config": the settings that a site shows to everybody. */
export interface CoreSitePublicConfig extends SupportConfiguration {
  wwwroot: string;
  httpswwwroot?: string;
  sitename?: string;
  guestlogin?: number;
  rememberusername?: number;
  authloginviaemail?: number;
  /** Name of the method by which people register, empty when they can't. */
  registerauth?: string;
  /** Address of the site's page for forgotten passwords, if the site doesn't use the form in the app. */
  forgottenpasswordurl?: string;
  authinstructions?: string;
  enablewebservices?: number | boolean;
  enablemobilewebservice?: number | boolean;
  maintenanceenabled?: number | boolean;
  maintenancemessage?: string;
  logourl?: string;
  compactlogourl?: string;
  typeoflogin?: number;
  launchurl?: string;
  mobilecssurl?: string;
  identityproviders?: CoreSiteIdentityProvider[];
  country?: string;
  agedigitalconsentverification?: boolean;
  supportname?: string;
  supportemail?: string;
  autolang?: number;
  lang?: string;
  langmenu?: number;
  langlist?: string;
  locale?: string;
  tool_mobile_disabledfeatures?: string;
  tool_mobile_minimumversion?: string;
  tool_mobile_iosappid?: string;
  tool_mobile_androidappid?: string;
  tool_mobile_setuplink?: string;
  tool_mobile_qrcodetype?: number;
}

/** A stored answer. */
export interface CoreSiteWSCacheRecord {
  /** Digest of the function and its parameters. */
  id: string;
  /** JSON text of the answer. */
  data: string;
  /** When the answer was stored, in milliseconds; 0 once it was made old. */
  expirationTime: number;
  key?: string;
  component?: string;
  componentId?: string | number;
}

/** A value that the app stores for one site. */
export interface CoreSiteConfigDBRecord {
  name: string;
  value: string | number;
}

/** The item that the user has viewed last in a component. */
export interface CoreSiteLastViewedRecord {
  component: string;
  id: number;
  value: string;
  data?: string;
  /** In milliseconds. */
  timeaccess: number;
}

export interface CoreSiteStoreLastViewedOptions {
  data?: string;
  /** In milliseconds; now by default. */
  timeaccess?: number;
}
