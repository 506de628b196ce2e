import type { SiteRefusal } from './refusal';

/** What a test can change about a site. */
export class SiteSwitches {
  /** Number of the release, as "4.3". */
  release = '4.3';
  version = '2023100900';

  /** Whether the site can't be reached at all. */
  offline = false;
  /** A function after which the connection breaks: the site has done it, and nobody gets to know. */
  breaksAfter?: string;
  /** By how many milliseconds the site's clock is ahead of the device's. */
  clockAhead = 0;
  /** How long each answer takes, in milliseconds. */
  delay = 0;
  /** A text that comes instead of every answer, as from a server before the site, and its HTTP status. */
  rubbish?: string;
  rubbishStatus = 200;
  /** Where every request is sent instead. */
  redirect?: string;

  /** What the site says while it is being updated, when it answers nothing else. */
  maintenance?: string;
  webServices = true;
  mobileService = true;
  /** How people log in: 1 in the app, 2 in the browser, 3 in the app's own browser. */
  loginType = 1;
  /** Whether people have to log in before they are told anything. */
  forcesLogin = false;
  /** A style sheet that the site gives the app. */
  styles?: string;
  /** Features of the app that the site has switched off. */
  disabledFeatures: string[] = [];
  /** Further settings, or other values for them. */
  settings: Record<string, string> = {};
  /** Further members of the public configuration, or other values for them. */
  publicConfig: Record<string, unknown> = {};
  /** Further settings for people who sign up, or other values for them. */
  signupSettings: Record<string, unknown> = {};

  /** Functions that this site doesn't have. Without "tool_mobile_call_external_functions" calls come one by one. */
  missingFunctions = new Set<string>();
  /** Functions that it claims to have. */
  furtherFunctions = new Set<string>();
  /** Whether it doesn't tell how many comments there are, as older sites. */
  hidesCommentCounts = false;
  /** How many calls of a batch are answered. */
  batchAnswers = Infinity;
  /** Whether the database takes characters of four bytes. */
  storesEveryCharacter = true;
  /** Whether files open with the user's access key. */
  accessKeys = true;
  /** Whether files are sent without saying how long they are. */
  hidesFileSizes = false;
  /** Whether files break off in the middle. */
  breaksFiles = false;

  /** The next calls fail with these, one each; those of a function wait for it. */
  readonly failures: { refusal: SiteRefusal; functionName?: string }[] = [];
}
