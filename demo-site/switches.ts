import type { SiteRefusal } from './refusal';

/** Settings of the site that tests can change. */
export class SiteSwitches {
  /** Number of the release, such as "4.3". */
  release = '4.3';
  version = '2023100900';

  /** Whether the site can't be reached. */
  offline = false;
  /**
   * Name of a function after which the connection is lost. The site carries out the call, but the app gets no answer.
   */
  breaksAfter?: string;
  /** The difference between the site's clock and that of the device, in milliseconds. */
  clockAhead = 0;
  /** Delay before each answer, in milliseconds. */
  delay = 0;
  /** Each answer takes longer by a random time of up to so many milliseconds, on its way there or back. */
  jitter = 0;
  /**
   * A text that is sent instead of all answers, with the HTTP status that follows. Simulates an error page of a proxy
   * server.
   */
  rubbish?: string;
  rubbishStatus = 200;
  /** The size of the largest request that the web server passes on to the site, in bytes. */
  largestRequest = 16 * 1024 * 1024;
  /** Address to which all requests are redirected. */
  redirect?: string;

  /** The maintenance message. If it is set, the site refuses all calls. */
  maintenance?: string;
  webServices = true;
  mobileService = true;
  /** Where users log in: 1 in the app, 2 in a browser, 3 in the in-app browser. */
  loginType = 1;
  /** Whether users have to log in before they can see anything. */
  forcesLogin = false;
  /** Style sheet that the app loads from the site. */
  styles?: string;
  /** Features that are disabled in the app. */
  disabledFeatures: string[] = [];
  /** Settings that are added to the site's own ones or replace them. */
  settings: Record<string, string> = {};
  /** Members that are added to the public configuration or replace its own ones. */
  publicConfig: Record<string, unknown> = {};
  /** Settings for creating an account that are added or replaced. */
  signupSettings: Record<string, unknown> = {};

  /**
   * Functions that this site doesn't have. Without "tool_mobile_call_external_functions", the app makes all calls one
   * by one.
   */
  missingFunctions = new Set<string>();
  /** Functions that the site lists although it doesn't have them. */
  furtherFunctions = new Set<string>();
  /** Whether numbers of comments are missing, as on older sites. */
  hidesCommentCounts = false;
  /** How many calls of a batch are answered. */
  batchAnswers = Infinity;
  /** Whether the database can store characters that take four bytes. */
  storesEveryCharacter = true;
  /** Whether files can be opened with the access key of the user. */
  accessKeys = true;
  /** Whether files are sent without their size. */
  hidesFileSizes = false;
  /** Whether the transfer of files stops in the middle. */
  breaksFiles = false;

  /** Errors for the next calls, one for each call. Errors with a function name wait for a call of that function. */
  readonly failures: { refusal: SiteRefusal; functionName?: string }[] = [];
}
