import { environment } from './environment';

/** Whether a value is a usable number. */
export function isSafeNumber(value?: unknown): value is number {
  return typeof value === 'number' && !isNaN(value);
}

/** The value when it is a usable number, else nothing. */
export function safeNumber(value?: unknown): number | undefined {
  return isSafeNumber(value) ? value : undefined;
}

/** What a module is for; the value of `FEATURE_MOD_PURPOSE`. */
export enum ModPurpose {
  MOD_PURPOSE_COMMUNICATION = 'communication',
  MOD_PURPOSE_ASSESSMENT = 'assessment',
  MOD_PURPOSE_COLLABORATION = 'collaboration',
  MOD_PURPOSE_CONTENT = 'content',
  MOD_PURPOSE_OTHER = 'other',
}

/** Where people get the app when a site names no place of its own. */
export const APP_DOWNLOAD_PAGE = 'https://download.kestro.example/mobile';

const MEGABYTE = 1048576;

/** The values that the whole app shares. */
export class CoreConstants {
  static readonly CONFIG = environment.config;
  static readonly BUILD = environment.build;

  /** Whether developer tools are offered on the window. */
  static readonly enableDevTools = environment.build.isDevelopment || environment.build.isTesting;

  static readonly SECONDS_WEEK = 604800;
  static readonly SECONDS_DAY = 86400;
  static readonly SECONDS_HOUR = 3600;
  static readonly SECONDS_MINUTE = 60;
  static readonly MILLISECONDS_HOUR = 3600000;

  /** Site id of a redirect that belongs to no site. */
  static readonly NO_SITE_ID = 'NoSite';
  static readonly LOGIN_LAUNCH_DATA = 'CoreLoginLaunchData';

  /** In milliseconds. */
  static readonly WS_TIMEOUT = 30000;

  // Sizes in bytes, used before a download starts.
  static readonly WIFI_DOWNLOAD_THRESHOLD = 100 * MEGABYTE;
  static readonly DOWNLOAD_THRESHOLD = 10 * MEGABYTE;
  static readonly MINIMUM_FREE_SPACE = 10 * MEGABYTE;
  static readonly IOS_FREE_SPACE_THRESHOLD = 500 * MEGABYTE;

  // Names of settings in the configuration store.
  static readonly SETTINGS_RICH_TEXT_EDITOR = 'CoreSettingsRichTextEditor';
  static readonly SETTINGS_NOTIFICATION_SOUND = 'CoreSettingsNotificationSound';
  static readonly SETTINGS_SYNC_ONLY_ON_WIFI = 'CoreSettingsSyncOnlyOnWifi';
  static readonly SETTINGS_DEBUG_DISPLAY = 'CoreSettingsDebugDisplay';
  static readonly SETTINGS_SEND_ON_ENTER = 'CoreSettingsSendOnEnter';
  static readonly SETTINGS_ZOOM_LEVEL = 'CoreSettingsZoomLevel';
  static readonly SETTINGS_COLOR_SCHEME = 'CoreSettingsColorScheme';
  static readonly SETTINGS_ANALYTICS_ENABLED = 'CoreSettingsAnalyticsEnabled';

  // State of a download.
  static readonly DOWNLOADED = 'downloaded';
  static readonly DOWNLOADING = 'downloading';
  static readonly NOT_DOWNLOADED = 'notdownloaded';
  static readonly OUTDATED = 'outdated';
  static readonly NOT_DOWNLOADABLE = 'notdownloadable';

  static readonly ICON_DOWNLOADED = 'fam-cloud-done';
  static readonly ICON_DOWNLOADING = 'spinner';
  static readonly ICON_NOT_DOWNLOADED = 'fas-cloud-arrow-down';
  static readonly ICON_OUTDATED = 'fam-cloud-refresh';
  static readonly ICON_LOADING = 'spinner';
  static readonly ICON_REFRESH = 'fas-rotate-right';
  static readonly ICON_SYNC = 'fas-arrows-rotate';

  // Display options of files and addresses, as the site numbers them.
  static readonly RESOURCELIB_DISPLAY_AUTO = 0;
  static readonly RESOURCELIB_DISPLAY_EMBED = 1;
  static readonly RESOURCELIB_DISPLAY_FRAME = 2;
  static readonly RESOURCELIB_DISPLAY_DOWNLOAD = 4;
  static readonly RESOURCELIB_DISPLAY_OPEN = 5;
  static readonly RESOURCELIB_DISPLAY_POPUP = 6;

  // Features of an activity type, under the names that a site uses.
  static readonly FEATURE_GRADE_HAS_GRADE = 'grade_has_grade';
  static readonly FEATURE_GRADE_OUTCOMES = 'outcomes';
  static readonly FEATURE_ADVANCED_GRADING = 'grade_advanced_grading';
  static readonly FEATURE_CONTROLS_GRADE_VISIBILITY = 'controlsgradevisibility';
  static readonly FEATURE_PLAGIARISM = 'plagiarism';
  static readonly FEATURE_COMPLETION_TRACKS_VIEWS = 'completion_tracks_views';
  static readonly FEATURE_COMPLETION_HAS_RULES = 'completion_has_rules';
  static readonly FEATURE_NO_VIEW_LINK = 'viewlink';
  static readonly FEATURE_IDNUMBER = 'idnumber';
  static readonly FEATURE_GROUPS = 'groups';
  static readonly FEATURE_GROUPINGS = 'groupings';
  static readonly FEATURE_MOD_ARCHETYPE = 'mod_archetype';
  static readonly FEATURE_MOD_PURPOSE = 'mod_purpose';
  static readonly FEATURE_MOD_INTRO = 'mod_intro';
  static readonly FEATURE_MODEDIT_DEFAULT_COMPLETION = 'modedit_default_completion';
  static readonly FEATURE_COMMENT = 'comment';
  static readonly FEATURE_RATE = 'rate';
  static readonly FEATURE_BACKUP_KESTRO2 = 'backup_kestro2';
  static readonly FEATURE_SHOW_DESCRIPTION = 'showdescription';
  static readonly FEATURE_USES_QUESTIONS = 'usesquestions';

  static readonly MOD_ARCHETYPE_OTHER = 0;
  static readonly MOD_ARCHETYPE_RESOURCE = 1;
}
