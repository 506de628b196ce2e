/** A site that the build offers instead of an address field. */
export interface CoreFixedSite {
  url: string;
  name: string;
  imageurl?: string;
  staging?: boolean;
}

export interface CoreDemoSite {
  url: string;
  username: string;
  password: string;
}

export interface CoreCustomMenuItemLocalization {
  type: string;
  url: string;
  label: string | Record<string, string>;
  icon?: string;
}

/** The `config` member of "assets/env.json". A school changes it on its server, in "assets/settings.js". */
export interface CoreEnvironmentConfig {
  app_id: string;
  appname: string;
  versioncode: number;
  versionname: string;
  cache_update_frequency_usually?: number;
  cache_update_frequency_often?: number;
  cache_update_frequency_sometimes?: number;
  cache_update_frequency_rarely?: number;
  default_lang?: string;
  languages: Record<string, string>;
  wsservice: string;
  demo_sites: Record<string, CoreDemoSite>;
  defaultZoomLevel: string;
  zoomlevels: Record<string, number>;
  customurlscheme: string;
  /**
   * Where stored pages of others live, as "https://*.content.school.example"; the star stands for a package. Default:
   * "*.content" below the app's own host.
   */
  contentorigin?: string;
  sites: CoreFixedSite[];
  multisitesdisplay: string;
  sitefindersettings: Record<string, unknown>;
  onlyallowlistedsites: boolean;
  forcedefaultlanguage?: boolean;
  privacypolicy?: string;
  notificoncolor?: string;
  enableanalytics?: boolean;
  enableonboarding: boolean;
  forceColorScheme?: string;
  forceLoginLogo?: boolean;
  ioswebviewscheme?: string;
  appstores: CoreAppStores;
  wsrequestqueuelimit: number;
  wsrequestqueuedelay: number;
  calendarreminderdefaultvalue?: number;
  toastDurations: Record<string, number>;
  disableTokenFile?: boolean;
  feedbackFormUrl?: string;
  a11yStatement?: string;
  legalDisclaimer?: string;
  /** Address of the maker's sites, where the app finds a form or a statement that the settings above don't name. */
  appsportal?: string;
  feedbackportal?: string;
  removeaccountonlogout?: boolean;
  displayqronsitescreen?: boolean;
  displayqroncredentialscreen?: boolean;
  skipssoconfirmation?: string;
  forceOpenLinksIn?: 'app' | 'browser';
  disableCallWSInBackground?: boolean;
  callWSInBackgroundExpirationTime?: number;
  uselegacycompletion?: boolean;
  customMainMenuItems?: CoreCustomMenuItemLocalization[];
}

/** Where the app can be got: a store's id for a platform, or an address. */
export interface CoreAppStores {
  android?: string;
  ios?: string;
  mobile?: string;
  default?: string;
}

/** What was built, and how. */
export interface CoreEnvironmentBuild {
  version: string;
  isProduction: boolean;
  isTesting: boolean;
  isDevelopment: boolean;
  lastCommitHash?: string;
  compilationTime?: number;
}

export interface CoreEnvironment {
  config: CoreEnvironmentConfig;
  build: CoreEnvironmentBuild;
}

// The content of "assets/env.json". The start page of the built app sets it, followed by the school's settings, so that
// reading it costs the start nothing.
declare const KESTRO_ENVIRONMENT: CoreEnvironment;

export const environment = KESTRO_ENVIRONMENT;
ignoreMistakes(environment.config);

/** A list or a group that a school has written in another way must not keep the app from starting. */
export function ignoreMistakes(config: CoreEnvironmentConfig): void {
  const isGroup = (value: unknown): boolean => typeof value === 'object' && value !== null;
  const check = (name: keyof CoreEnvironmentConfig, isRight: boolean, otherwise: object): void => {
    if (isRight) return;
    console.error(`The app ignores "${name}" in assets/settings.js. It has to look as in docs/deploy.md.`);
    Object.assign(config, { [name]: otherwise });
  };
  const { sites, demo_sites, customMainMenuItems = [] } = config;
  check('sites', Array.isArray(sites) && sites.every((site) => typeof site?.url === 'string'), []);
  check('demo_sites', isGroup(demo_sites), {});
  check('customMainMenuItems', Array.isArray(customMainMenuItems), []);
}
