/*
 * Lists the start-up steps of the core and hands each to Angular as an app initializer. The
 * synchronous part of every step runs before any step continues after an await, so one that needs
 * the result of another has to wait for it itself. The order matters where steps listen to the
 * same event: keepPageBehindDialogs must register for popstate before startHarmlessly, or it could
 * not keep the event from it. A step that throws or rejects makes the start of the app fail.
 */
import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';
import { watchFirstContent } from '@/core/singletons/first-content';
import { adviseHomeScreen } from './advise-home-screen';
import { clearTmpFolder } from './clear-tmp-folder';
import { consumeStorageRedirect } from './consume-storage-redirect';
import { initializeDatabases } from './initialize-databases';
import { initializeServices } from './initialize-services';
import { initializeURLScheme } from './initialize-urlscheme';
import { initializeUserAgent } from './initialize-user-agent';
import { injectIOSScripts } from './inject-ios-scripts';
import { keepFocus } from './keep-focus';
import { keepPageBehindDialogs } from './keep-page-behind-dialogs';
import { keepSecrets } from './keep-secrets';
import { nameApp } from './name-app';
import { offerNewVersion } from './offer-new-version';
import { overrideWindowOpen } from './override-window-open';
import { prepareDevTools } from './prepare-devtools';
import { prepareInAppBrowser } from './prepare-inapp-browser';
import { recoverFirstPage } from './recover-first-page';
import { restoreSession } from './restore-session';
import { startHarmlessly } from './start-harmlessly';
import { subscribeToKeyboardEvents } from './subscribe-to-keyboard-events';
import { waitForPlatformReady } from './wait-for-platform-ready';
import { watchNetwork } from './watch-network';
import { watchOverlays } from './watch-overlays';
import { watchScreenStatus } from './watch-screen-status';
import { watchStoredPages } from './watch-stored-pages';

/** The steps are started in this order and run at the same time. The app waits until all of them are done. */
const STEPS: (() => void | Promise<void>)[] = [
  watchFirstContent,
  adviseHomeScreen,
  clearTmpFolder,
  consumeStorageRedirect,
  initializeDatabases,
  initializeServices,
  initializeURLScheme,
  initializeUserAgent,
  injectIOSScripts,
  keepFocus,
  keepPageBehindDialogs,
  keepSecrets,
  nameApp,
  offerNewVersion,
  overrideWindowOpen,
  prepareDevTools,
  prepareInAppBrowser,
  recoverFirstPage,
  restoreSession,
  startHarmlessly,
  subscribeToKeyboardEvents,
  waitForPlatformReady,
  watchNetwork,
  watchOverlays,
  watchScreenStatus,
  watchStoredPages,
];

/** The core's own start-up steps. */
export function getInitializerProviders(): EnvironmentProviders[] {
  // Angular calls each step in an injection context, which ends at the first await. Steps must
  // therefore call inject before that, as restoreSession does with Location.
  return STEPS.map((step) => provideAppInitializer(step));
}
