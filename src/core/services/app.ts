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

/** From this width on, in pixels, a screen is wide to a site's plugins. */
const WIDE = 768;

/** State of the app that belongs to no feature. */
@Injectable({ providedIn: 'root' })
export class CoreAppProvider extends CoreAppDatabase {
  private readonly redirect = new CoreRedirectStore();
  private ssoAuthentication?: CorePromisedValue<void>;

  /** Whether automated tests run the app. */
  static isAutomated(): boolean {
    return CoreConstants.BUILD.isTesting;
  }

  /** The time zone in which tests see dates. */
  static getForcedTimezone(): string | undefined {
    return this.isAutomated() ? 'UTC' : undefined;
  }

  /** Gives the system's bars the colours of the current theme. */
  setSystemUIColors(): void {
    const style = getComputedStyle(document.body);
    const color = (...names: string[]): string => names.map((name) => style.getPropertyValue(name).trim()).find((value) => !!value) ?? '';
    SystemBars.setStatusBarColor(color('--ion-toolbar-background', '--ion-background-color'));
    if (CorePlatform.isAndroid()) SystemBars.setNavigationBarColor(color('--ion-tab-bar-background', '--ion-background-color'));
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

  /** Whether the web view has access to microphone and camera. */
  canGetUserMedia(): boolean {
    return MediaCapture.canGetUserMedia;
  }

  /** Whether the web view can record what they give. */
  canRecordMedia(): boolean {
    return MediaCapture.canRecord;
  }

  isWide(): boolean {
    return CorePlatform.width() >= WIDE;
  }

  isOnline(): boolean {
    return CoreNetwork.isOnline();
  }

  /** Waits until the app comes back to the foreground, at most so many milliseconds. */
  async waitForResume(timeout: number): Promise<void> {
    await firstValueFrom(race(CorePlatform.resume, timer(timeout)), { defaultValue: undefined });
  }

  /** Where this device gets an app, if anywhere. */
  getAppStoreUrl(stores: CoreAppStores): string | undefined {
    if (CorePlatform.isIOS() && stores.ios) return `https://apps.apple.com/app/${stores.ios}`;
    if (CorePlatform.isAndroid() && stores.android) return `https://play.google.com/store/apps/details?id=${stores.android}`;

    return (CorePlatform.isMobile() && stores.mobile) || stores.default || undefined;
  }

  /** A login in the browser has come back with its token, which is now being used. */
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
   * Keeps a redirect for the next route guard that asks. It is used once.
   *
   * @param forReload whether the page is about to be reloaded: no guard gets the redirect before that.
   */
  storeRedirect(siteId: string, redirectData: CoreRedirectPayload = {}, forReload = false): void {
    this.redirect.store({ siteId, ...redirectData }, forReload);
  }

  /** Takes over the redirect that was stored before the page was reloaded. */
  consumeStorageRedirect(): void {
    this.redirect.consumeStored();
  }

  consumeMemoryRedirect(): CoreRedirectData | undefined {
    return this.redirect.consume();
  }
}

export const CoreApp = makeSingletonProxy(CoreAppProvider);
