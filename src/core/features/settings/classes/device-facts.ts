/*
 * Gathers facts about the app, the device and the current site in two stages. The first returns an
 * object with all that can be read synchronously, so a page can show it immediately. The second
 * fills the slower values into that same object. The network status can also be read alone, so
 * that a page can renew it when the connection changes.
 */
import { CoreConstants } from '@/core/constants';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CoreFile } from '@/core/services/file';
import { CoreLang } from '@/core/services/lang';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Device, Push } from '@/core/singletons';

/**
 * The device page builds text keys such as "core.yes" from these values, so changing them here
 * would break its texts.
 */
type YesOrNo = 'yes' | 'no';

/** Data about the device for the support. When they are copied, they have the order of these members. */
export interface CoreSettingsDeviceInfo {
  versionName: string;
  versionCode: number;
  /** In milliseconds; 0 when unknown. */
  compilationTime: number;
  lastCommit: string;
  networkStatus: 'online' | 'offline';
  wifiConnection: YesOrNo;
  localNotifAvailable: YesOrNo;
  pushId?: string;
  deviceType: 'phone' | 'tablet' | 'browser';
  locationHref?: string;
  screen?: string;
  deviceOs: string;
  userAgent?: string;
  browserLanguage?: string;
  cordovaVersion?: string;
  platform?: string;
  osVersion?: string;
  model?: string;
  uuid?: string;
  siteId?: string;
  siteVersion?: string;
  currentLanguage?: string;
  siteUrl?: string;
  /** Whether the sites are set in the app's configuration. */
  isPrefixedUrl?: boolean;
  fileSystemRoot?: string;
  encryptedPushSupported?: boolean;
}

/** The data that can be read at once. */
export function readDeviceInfo(): CoreSettingsDeviceInfo {
  const { CONFIG, BUILD } = CoreConstants;
  // Without a current site, the site's id and version stay undefined.
  const site = CoreSites.getCurrentSite();
  return {
    versionName: CONFIG.versionname,
    versionCode: CONFIG.versioncode,
    compilationTime: BUILD.compilationTime || 0,
    lastCommit: BUILD.lastCommitHash || '',
    networkStatus: readNetworkStatus(),
    wifiConnection: yesOrNo(CoreNetwork.isWifi()),
    localNotifAvailable: yesOrNo(CoreLocalNotifications.isPluginAvailable()),
    pushId: CorePushNotifications.getPushId(),
    deviceType: !CorePlatform.isMobile() ? 'browser' : CorePlatform.is('tablet') ? 'tablet' : 'phone',
    locationHref: location.href.replace(/(?<=.)#.*$/s, ''),
    screen: `${window.innerWidth}x${window.innerHeight} (${screen.width}x${screen.height})`,
    deviceOs: CorePlatform.isAndroid()
      ? 'android'
      : CorePlatform.isIOS()
        ? 'ios'
        : (/\((.*?)\)/.exec(navigator.userAgent)?.[1] ?? 'unknown'),
    userAgent: navigator.userAgent || undefined,
    browserLanguage: navigator.language || undefined,
    cordovaVersion: Device.bridgeVersion || undefined,
    platform: Device.platform || undefined,
    osVersion: Device.version || undefined,
    model: Device.model || undefined,
    uuid: Device.uuid || undefined,
    siteId: site?.getId(),
    siteVersion: site?.getInfo()?.release,
  };
}

/** Adds the data that take a moment to read. If one of them can't be read, those after it are missing, too. */
export async function completeDeviceInfo(info: CoreSettingsDeviceInfo): Promise<void> {
  // This step comes first, so a failure in the later ones still leaves the language known.
  info.currentLanguage = await CoreLang.getCurrentLanguage();

  const sites = await CoreLoginHelper.getAvailableSites();
  // Without a current site, an address is only clear if exactly one site is available. With two or
  // more, it stays undefined.
  info.siteUrl = CoreSites.getCurrentSite()?.getURL() ?? (sites.length === 1 ? sites[0].url : undefined);
  info.isPrefixedUrl = sites.length > 0;

  if (CoreFile.isAvailable()) info.fileSystemRoot = await CoreFile.getBasePath();
  // The key is requested only if there is a push id, and a failure to get it counts as not
  // supported.
  info.encryptedPushSupported = !!info.pushId && !!(await CoreUtils.ignoreErrors(Push.getPublicKey()));
}

export function readNetworkStatus(): CoreSettingsDeviceInfo['networkStatus'] {
  return CoreNetwork.isOnline() ? 'online' : 'offline';
}

function yesOrNo(value: boolean): YesOrNo {
  return value ? 'yes' : 'no';
}
