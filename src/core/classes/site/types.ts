import type { SupportConfiguration } from '@/protocol';
import type { CoreSiteUpdateFrequency } from './constants';

/** Values that a call can send. */
export type CoreWSParam = string | number | boolean | null | undefined | readonly CoreWSParam[] | object;

/** Options of one call of a web-service function. */
export interface CoreSiteWSPreSets {
  /** Whether a fresh stored answer will do. */
  getFromCache?: boolean;
  /** Whether to store the answer. */
  saveToCache?: boolean;
  /** `false` forbids stored answers when the call fails. */
  emergencyCache?: boolean;
  /** Whether a stored answer may be of any age. */
  omitExpires?: boolean;
  /** Whether to leave the site alone. */
  forceOffline?: boolean;
  /** Whether to answer from the cache even when that has expired, and again once the site has answered. */
  updateInBackground?: boolean;
  /** The feature's name for the stored answer; invalidation goes by it. */
  cacheKey?: string;
  /** Whether to find the stored answer by `cacheKey` instead of by the parameters. */
  getCacheUsingCacheKey?: boolean;
  /** The same, only for when the call fails. */
  getEmergencyCacheUsingCacheKey?: boolean;
  /** Whether the answer replaces all others stored under `cacheKey`. */
  uniqueCacheKey?: boolean;
  /** Default: usually. */
  updateFrequency?: CoreSiteUpdateFrequency;
  /** To whom the stored answer belongs when space is measured or freed. */
  component?: string;
  componentId?: number | string;
  /** `false` for text that the site has not run through its filters. */
  filter?: boolean;
  /** `false` for file addresses as they were written. */
  rewriteurls?: boolean;
  /** Language of the answer. Default: the app's. */
  lang?: string;
  /** Error codes that are worth storing like an answer. */
  cacheErrors?: string[];
  /** Whether a refusal of the site also makes the stored answer worthless. */
  deleteCacheIfWSError?: boolean;
  /** Whether to send the call at once and alone. */
  skipQueue?: boolean;
  /** Whether an equal call that waits in the queue will do. */
  reusePending?: boolean;
  /** Type of the answer when it is neither a record nor a list. "any" where the answer says nothing: all counts that is no error. */
  typeExpected?: CoreWSTypeExpected;
  /** `false` for functions that answer nothing. */
  responseExpected?: boolean;
  /** Members that every answer of the function has: without them, somebody else has answered, and nobody knows what became of the call. */
  membersExpected?: CoreWSMembersExpected;
  /** A list parameter that the site takes in portions only. */
  splitRequest?: CoreWSSplitRequest;
}

export type CoreWSTypeExpected = 'boolean' | 'number' | 'jsonstring' | 'any';

/** Types by name, as `typeof` tells them. "any" for what may be empty. */
export type CoreWSMembersExpected = Record<string, 'boolean' | 'number' | 'string' | 'object' | 'any'>;

export interface CoreWSSplitRequest {
  /** Name of the parameter. */
  param: string;
  maxLength: number;
}

/** The answer of "core_webservice_get_site_info": who the user is there, and what the site can do. */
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
  /** Opens the user's files without a token. */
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

/** Settings of a site by name, as text. Each site has others; some of those that the app knows are listed. */
export interface CoreSiteConfig {
  [name: string]: string | undefined;
  /** Names of features that are switched off, with commas between them. */
  tool_mobile_disabledfeatures?: string;
  /** "1" when leaving the site always ends the session. */
  tool_mobile_forcelogout?: string;
  tool_mobile_autologout?: string;
  tool_mobile_autologouttime?: string;
  tool_mobile_autologinmintimebetweenreq?: string;
  tool_mobile_customlangstrings?: string;
  tool_mobile_custommenuitems?: string;
  /** Address of what users have to agree to. */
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

/** The answer of "tool_mobile_get_public_config": what a site tells everybody. */
export interface CoreSitePublicConfig extends SupportConfiguration {
  wwwroot: string;
  httpswwwroot?: string;
  sitename?: string;
  guestlogin?: number;
  rememberusername?: number;
  authloginviaemail?: number;
  /** Name of the method by which people register, empty when they can't. */
  registerauth?: string;
  /** Page of the site for forgotten passwords, when it is not the app's. */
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
  /** When it was stored, in milliseconds; 0 once it has been invalidated. */
  expirationTime: number;
  key?: string;
  component?: string;
  componentId?: string | number;
}

/** A value that the app keeps for one site. */
export interface CoreSiteConfigDBRecord {
  name: string;
  value: string | number;
}

/** The last thing that the user viewed in some place. */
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
  /** In milliseconds. Default: now. */
  timeaccess?: number;
}
