import { Injectable } from '@angular/core';
import { firstValueFrom, race, timer } from 'rxjs';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreConstants } from '@/core/constants';
import type { CoreAppStores } from '@/core/environment';
import { AppLife, Keyboard, makeSingletonProxy, MediaCapture, SystemBars } from '@/core/singletons';
import { CoreAppDatabase } from './app/database';
import { type CoreRedirectData, type CoreRedirectPayload, CoreRedirectStore } from './app/redirect';
import { CoreNetwork } from './network';
import { CorePlatform } from './platform';

export type { CoreRedirectData, CoreRedirectPayload } from './app/redirect';

/** The width in pixels from which on site plugins treat a screen as wide. */
const WIDE = 768;

/** The state of the app that doesn't belong to a single feature. */
@Injectable({ providedIn: 'root' })
export class CoreAppProvider extends CoreAppDatabase {
  private readonly redirect = new CoreRedirectStore();
  private ssoAuthentication?: CorePromisedValue<void>;

  /** Whether the app runs in an automated test. */
  static isAutomated(): boolean {
    return CoreConstants.BUILD.isTesting;
  }

  /** The time zone that tests have set, if any. */
  static getForcedTimezone(): string | undefined {
    return this.isAutomated() ? 'UTC' : undefined;
  }

  /** Sets the colours of the system's bars to those of the current theme. */
  setSystemUIColors(): void {
    const style = getComputedStyle(document.body);
    const color = (...names: string[]): string =>
      names.map((name) => style.getPropertyValue(name).trim()).find((value) => !!value) ?? '';
    SystemBars.setStatusBarColor(color('--ion-toolbar-background', '--ion-background-color'));
    if (CorePlatform.isAndroid())
      SystemBars.setNavigationBarColor(color('--ion-tab-bar-background', '--ion-background-color'));
  }

  closeApp(): void {
    AppLife.close();
  }

  closeKeyboard(): void {
    Keyboard.hide();
  }

  openKeyboard(): void {
    Keyboard.show();
  }

  /** Whether the browser can access the microphone and the camera. */
  canGetUserMedia(): boolean {
    return MediaCapture.canGetUserMedia;
  }

  /** Whether the browser can record sound and video. */
  canRecordMedia(): boolean {
    return MediaCapture.canRecord;
  }

  isWide(): boolean {
    return CorePlatform.width() >= WIDE;
  }

  isOnline(): boolean {
    return CoreNetwork.isOnline();
  }

  /** Waits until the app is in the foreground again, but not longer than the given time in milliseconds. */
  async waitForResume(timeout: number): Promise<void> {
    await firstValueFrom(race(CorePlatform.resume, timer(timeout)), { defaultValue: undefined });
  }

  /** The address from which this device can install an app. Undefined if there is none. */
  getAppStoreUrl(stores: CoreAppStores): string | undefined {
    if (CorePlatform.isIOS() && stores.ios) return `https://apps.apple.com/app/${stores.ios}`;
    if (CorePlatform.isAndroid() && stores.android)
      return `https://play.google.com/store/apps/details?id=${stores.android}`;

    return (CorePlatform.isMobile() && stores.mobile) || stores.default || undefined;
  }

  /** Called when a login in the browser has returned, and its token is being used. */
  startSSOAuthentication(): void {
    this.ssoAuthentication ??= new CorePromisedValue();
  }

  finishSSOAuthentication(): void {
    this.ssoAuthentication?.resolve();
    this.ssoAuthentication = undefined;
  }

  isSSOAuthenticationOngoing(): boolean {
    return !!this.ssoAuthentication;
  }

  async waitForSSOAuthentication(): Promise<void> {
    await this.ssoAuthentication;
  }

  /**
   * Stores a redirect for the next route guard that asks for it. It is only used once.
   *
   * @param forReload Whether the page is about to be reloaded. Guards that run before the reload don't get the redirect
   * then.
   */
  storeRedirect(siteId: string, redirectData: CoreRedirectPayload = {}, forReload = false): void {
    this.redirect.store({ siteId, ...redirectData }, forReload);
  }

  /** Reads the redirect that was stored before the page was reloaded. */
  consumeStorageRedirect(): void {
    this.redirect.consumeStored();
  }

  consumeMemoryRedirect(): CoreRedirectData | undefined {
    return this.redirect.consume();
  }
}

export const CoreApp = makeSingletonProxy(CoreAppProvider);
