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

/** The names of all settings, as the types are gone by the time a school's settings are read. */
const SETTINGS = Object.keys({
  app_id: 1,
  appname: 1,
  versioncode: 1,
  versionname: 1,
  cache_update_frequency_usually: 1,
  cache_update_frequency_often: 1,
  cache_update_frequency_sometimes: 1,
  cache_update_frequency_rarely: 1,
  default_lang: 1,
  languages: 1,
  wsservice: 1,
  demo_sites: 1,
  defaultZoomLevel: 1,
  zoomlevels: 1,
  customurlscheme: 1,
  contentorigin: 1,
  sites: 1,
  multisitesdisplay: 1,
  sitefindersettings: 1,
  onlyallowlistedsites: 1,
  forcedefaultlanguage: 1,
  privacypolicy: 1,
  notificoncolor: 1,
  enableanalytics: 1,
  enableonboarding: 1,
  forceColorScheme: 1,
  forceLoginLogo: 1,
  ioswebviewscheme: 1,
  appstores: 1,
  wsrequestqueuelimit: 1,
  wsrequestqueuedelay: 1,
  calendarreminderdefaultvalue: 1,
  toastDurations: 1,
  disableTokenFile: 1,
  feedbackFormUrl: 1,
  a11yStatement: 1,
  legalDisclaimer: 1,
  appsportal: 1,
  feedbackportal: 1,
  removeaccountonlogout: 1,
  displayqronsitescreen: 1,
  displayqroncredentialscreen: 1,
  skipssoconfirmation: 1,
  forceOpenLinksIn: 1,
  disableCallWSInBackground: 1,
  callWSInBackgroundExpirationTime: 1,
  uselegacycompletion: 1,
  customMainMenuItems: 1,
} satisfies Record<keyof CoreEnvironmentConfig, 1>);

// The content of "assets/env.json". The start page of the built app sets it, followed by the school's settings, so that
// reading it costs the start nothing.
declare const KESTRO_ENVIRONMENT: CoreEnvironment;

export const environment = KESTRO_ENVIRONMENT;
nameUnknownSettings(environment.config);
ignoreMistakes(environment.config);

/** Names the settings that the app doesn't know, as nobody would notice a misspelt one otherwise. */
export function nameUnknownSettings(config: object): void {
  for (const name of Object.keys(config).filter((key) => !SETTINGS.includes(key))) {
    const meant = SETTINGS.find((setting) => setting.toLowerCase() === name.toLowerCase());
    console.error(
      `The app has no setting "${name}". ${meant ? `It is called "${meant}".` : 'docs/deploy.md lists them.'}`,
    );
  }
}

/** A list or a group that a school has written in another way must not keep the app from starting. */
export function ignoreMistakes(config: CoreEnvironmentConfig): void {
  const isGroup = (value: unknown): boolean => typeof value === 'object' && value !== null;
  const check = (name: keyof CoreEnvironmentConfig, isRight: boolean, otherwise?: object): void => {
    if (isRight) return;
    console.error(`The app ignores "${name}" in assets/settings.js. It has to look as in docs/deploy.md.`);
    Object.assign(config, { [name]: otherwise });
  };
  const { sites, demo_sites, customMainMenuItems = [], contentorigin } = config;
  check('sites', Array.isArray(sites) && sites.every((site) => typeof site?.url === 'string'), []);
  check('demo_sites', isGroup(demo_sites), {});
  check('customMainMenuItems', Array.isArray(customMainMenuItems), []);
  check('contentorigin', !contentorigin || /^https?:\/\//.test(contentorigin));
}
