/** The answer of a site that refuses a call. Only these answers have the member `exception`. */
export interface SiteErrorAnswer {
  exception: string;
  errorcode: string;
  message: string;
  /** Only sent by sites that show debug messages. */
  debuginfo?: string;
  backtrace?: string;
}

/** Error codes for tokens that are invalid or no longer valid. The user has to log in again. */
export const TOKEN_ERROR_CODES: readonly string[] = ['tokeninvalid', 'tokenexpired'];

/**
 * Error code for answers that can't be used, for example a page of a proxy server or incomplete JSON. It is set by the
 * app and never sent by a site.
 */
export const INVALID_RESPONSE_CODE = 'invalidresponse';

/** Error code of a site that accepts no calls at all, because it is being updated or its web services are disabled. */
export const MAINTENANCE_CODE = 'sitemaintenance';
export const SERVICES_OFF_CODE = 'enablewsdescription';

/**
 * Error code for data that the site's database has not stored. It may be full or damaged, or it can't store one of the
 * characters.
 */
export const DATABASE_ERROR_CODE = 'dmlwriteexception';

/**
 * Error codes for courses and activities that the user can't enter now, for example because they are hidden or the
 * enrolment is suspended.
 */
export const NO_ENTRY_CODES: readonly string[] = [
  'errorcoursecontextnotvalid',
  'notenroled',
  'notingroup',
  'requireloginerror',
];

/** Error codes for things that don't exist on the site, or no longer exist. */
export const GONE_CODES: readonly string[] = ['invalidrecord', 'invalidcoursemodule'];

/**
 * Error codes that don't depend on the data that were sent. They are about the account, the session, the access to a
 * course or the state of the site. So the site has not refused the data and may accept them later, for example when the
 * user has logged in again or the site works again. The data must be kept until then. Treating such an error as a
 * refusal would delete the user's work.
 */
export const NOT_JUDGED_CODES: readonly string[] = [
  ...TOKEN_ERROR_CODES,
  'forcepasswordchangenotice',
  'usernotfullysetup',
  'sitepolicynotagreed',
  'usernotconfirmed',
  'wsaccessuserdeleted',
  'wsaccessusersuspended',
  'wsaccessusernologin',
  // the site has a new address
  'requirecorrectaccess',
  ...NO_ENTRY_CODES,
  MAINTENANCE_CODE,
  SERVICES_OFF_CODE,
  'webservicesnotenabled',
  'mobileservicesnotenabled',
  DATABASE_ERROR_CODE,
  'dmlreadexception',
  'dbconnectionfailed',
  'upgraderunning',
  'servicenotavailable',
  INVALID_RESPONSE_CODE,
];

/** Whether an answer says that the site has refused the call. */
export function isSiteErrorAnswer(answer: unknown): answer is SiteErrorAnswer {
  return typeof answer === 'object' && answer !== null && 'exception' in answer && !!answer.exception;
}
