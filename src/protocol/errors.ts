/** What a site answers when it refuses a call. No other answer has an `exception`. */
export interface SiteErrorAnswer {
  exception: string;
  errorcode: string;
  message: string;
  /** Only from sites that show debug messages. */
  debuginfo?: string;
  backtrace?: string;
}

/** Codes that say that the token doesn't count, or not any more: the user has to log in again. */
export const TOKEN_ERROR_CODES: readonly string[] = ['tokeninvalid', 'tokenexpired'];

/** The code of an answer that is none: a proxy's page, half a text, a batch without answers. The app sets it, never a site. */
export const INVALID_RESPONSE_CODE = 'invalidresponse';

/** The site takes no calls from anybody: while it is being updated, or because web services are switched off. */
export const MAINTENANCE_CODE = 'sitemaintenance';
export const SERVICES_OFF_CODE = 'enablewsdescription';

/** The site's database took nothing: it is full or broken, or doesn't know some character. */
export const DATABASE_ERROR_CODE = 'dmlwriteexception';

/** The user may not enter a course or an activity now: somebody has taken him off it for a while, or has hidden it. */
export const NO_ENTRY_CODES: readonly string[] = ['errorcoursecontextnotvalid', 'notenroled', 'notingroup', 'requireloginerror'];

/** There is no such thing on the site, or not any more. */
export const GONE_CODES: readonly string[] = ['invalidrecord', 'invalidcoursemodule'];

/**
 * Codes of failures that say nothing about what was sent: they speak of the account, the session, the way into a course or the site's
 * health. The site has not judged the change, and will take it later: once the user has logged in, agreed or completed the profile, once
 * somebody has let him in again, or once the site works again. Whoever reads one of them as a refusal throws work away.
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
  'requirecorrectaccess', // the site has moved to another address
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

/** Whether an answer is the site's refusal of the call. */
export function isSiteErrorAnswer(answer: unknown): answer is SiteErrorAnswer {
  return typeof answer === 'object' && answer !== null && 'exception' in answer && !!answer.exception;
}
