import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFile } from '@/core/services/file';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { Translate, Zone } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { completeDeviceInfo, readDeviceInfo, readNetworkStatus } from '../../classes/device-facts';

/** Configuration key: whether the user has found the developer options. */
const SHOW_DEV_OPTIONS = 'showDevOptions';
const TAPS_TO_SHOW = 5;
/** The longest time between two taps that show the developer options, in milliseconds. */
const TIME_BETWEEN_TAPS = 500;

const SYSTEM_NAMES: Record<string, string> = { android: 'Android', ios: 'iOS' };

/** A row of the page: the key of its title, and its text. */
interface Fact {
  heading: string;
  text?: string;
}

/** Data about the app and the device, for people who help the user. */
@Component({
  selector: 'page-core-app-settings-deviceinfo',
  templateUrl: './device-info.html',
  styleUrl: './device-info.scss',
  standalone: false,
})
export class CoreSettingsDeviceInfoPage implements OnInit, OnDestroy {
  readonly deviceInfo = readDeviceInfo();
  /** Whether the folder of the files is an address that the browser can open. */
  readonly fsClickable = CoreFile.usesHTMLAPI();
  currentLangName = '';
  showDevOptions = false;

  /** Development versions always show the options. */
  private readonly devOptionsForced = CoreConstants.BUILD.isDevelopment || CoreConstants.BUILD.isTesting;
  private readonly networkSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.deviceInfo.networkStatus = readNetworkStatus())),
  );
  private taps = 0;
  private lastTap = 0;

  /** The rows that only have text. */
  get facts(): Fact[] {
    const info = this.deviceInfo;
    const system =
      SYSTEM_NAMES[info.deviceOs] ?? (info.deviceOs === 'unknown' ? translate('core.unknown') : info.deviceOs);
    const facts: Fact[] = [
      { heading: 'navigatoruseragent', text: info.userAgent },
      { heading: 'navigatorlanguage', text: info.browserLanguage },
      { heading: 'currentlanguage', text: info.currentLanguage && `${this.currentLangName} (${info.currentLanguage})` },
      { heading: 'locationhref', text: info.locationHref },
      { heading: 'displayformat', text: translate(`core.${info.deviceType}`) },
      { heading: 'deviceos', text: system },
      { heading: 'screen', text: info.screen },
      { heading: 'networkstatus', text: translate(`core.${info.networkStatus}`) },
      { heading: 'wificonnection', text: translate(`core.${info.wifiConnection}`) },
      { heading: 'cordovaversion', text: info.cordovaVersion },
      { heading: 'cordovadeviceplatform', text: info.platform },
      { heading: 'cordovadeviceosversion', text: info.osVersion },
      { heading: 'cordovadevicemodel', text: info.model },
      { heading: 'cordovadeviceuuid', text: info.uuid },
      { heading: 'pushid', text: info.pushId },
      {
        heading: 'encryptedpushsupported',
        text: info.pushId && translate(info.encryptedPushSupported ? 'core.yes' : 'core.no'),
      },
      { heading: 'localnotifavailable', text: translate(`core.${info.localNotifAvailable}`) },
    ];
    return facts.filter(({ text }) => text);
  }

  async ngOnInit(): Promise<void> {
    this.showDevOptions = this.devOptionsForced || (await CoreConfig.get<number>(SHOW_DEV_OPTIONS, 0)) === 1;
    try {
      await completeDeviceInfo(this.deviceInfo);
    } catch (error) {
      // the rest of the data is shown
      CoreLogger.getInstance('CoreSettingsDeviceInfoPage').error('Error reading device information', error);
    }
    this.currentLangName = CoreConstants.CONFIG.languages[this.deviceInfo.currentLanguage ?? ''] ?? '';
  }

  ngOnDestroy(): void {
    this.networkSubscription.unsubscribe();
  }

  copyInfo(): void {
    void CoreUtils.copyToClipboard(JSON.stringify(this.deviceInfo));
  }

  copyItemInfo(event: Event): void {
    const text = (event.target as Element).closest('ion-item')?.textContent.trim();
    if (text) void CoreUtils.copyToClipboard(text);
  }

  /** Several quick taps show the developer options, or hide them again. */
  async enableDevOptions(): Promise<void> {
    if (this.devOptionsForced) return;
    const now = performance.now();
    this.taps = now - this.lastTap < TIME_BETWEEN_TAPS ? this.taps + 1 : 1;
    this.lastTap = now;
    if (this.taps < TAPS_TO_SHOW) return;

    this.taps = 0;
    this.showDevOptions = !this.showDevOptions;
    if (!this.showDevOptions) return CoreConfig.delete(SHOW_DEV_OPTIONS);
    await CoreConfig.set(SHOW_DEV_OPTIONS, 1);
    void CoreDomUtils.showToast('core.settings.youradev', true);
  }

  gotoDev(): void {
    void CoreNavigator.navigate('dev');
  }
}

const translate = (key: string): string => Translate.instant(key);
