import { InjectionToken } from '@angular/core';
import { deviceProfile } from './profile';

/** Information about the device. */
export interface DeviceInfo {
  /** "Android", "iOS" or "browser". */
  readonly platform: string;
  /** Version of the operating system. */
  readonly version: string;
  readonly model: string;
  /** Empty when unknown. */
  readonly manufacturer: string;
  /** Id of the device. It stays the same until the app is uninstalled. */
  readonly uuid: string;
  /** Version of the native part of the app. `undefined` in a browser. */
  readonly bridgeVersion?: string;
}

const UUID_KEY = 'device.uuid';

const PLATFORMS = { android: 'Android', ios: 'iOS', browser: 'browser' };

/** Versions of the operating system that are reported when a computer simulates a phone. */
const PLAYED_VERSIONS = { android: '14', ios: '17', browser: '' };

/**
 * For privacy, browsers put the same model and version into the user agent of all devices. This object has the real
 * ones.
 */
interface UserAgentData {
  getHighEntropyValues(names: string[]): Promise<{ model?: string; platformVersion?: string }>;
}

export function webDeviceInfo(): DeviceInfo {
  const profile = deviceProfile();
  const agent = navigator.userAgent;
  const isReal =
    (profile === 'android' && agent.includes('Android')) || (profile === 'ios' && /iPhone|iPad/.test(agent));
  const info = {
    platform: PLATFORMS[profile],
    version: (isReal && /(?:Android|OS) ([\d_.]+)/.exec(agent)?.[1].replace(/_/g, '.')) || PLAYED_VERSIONS[profile],
    model: /iPhone|iPad|(?<=Android [\d.]+; )[^;)]+/.exec(agent)?.[0] ?? '',
    manufacturer: '',
    uuid: getUuid(),
  };
  if (isReal) void completeInfo(info);

  return info;
}

/** Adds the details that browsers only give on request, a moment later. */
async function completeInfo(info: { model: string; version: string }): Promise<void> {
  const { userAgentData } = navigator as { userAgentData?: UserAgentData };
  const known = await userAgentData?.getHighEntropyValues(['model', 'platformVersion']).catch(() => undefined);
  info.model = known?.model || info.model;
  info.version = known?.platformVersion || info.version;
}

function getUuid(): string {
  const known = localStorage.getItem(UUID_KEY);
  if (known) return known;
  const uuid = crypto.randomUUID();
  localStorage.setItem(UUID_KEY, uuid);

  return uuid;
}

export const DEVICE_INFO = new InjectionToken<DeviceInfo>('Device information', {
  providedIn: 'root',
  factory: webDeviceInfo,
});
