import { InjectionToken } from '@angular/core';
import { deviceProfile } from './profile';

/** What the device says about itself. */
export interface DeviceInfo {
  /** "Android", "iOS" or "browser". */
  readonly platform: string;
  /** Version of the operating system. */
  readonly version: string;
  readonly model: string;
  /** Empty when unknown. */
  readonly manufacturer: string;
  /** Stays the same as long as the app is installed. */
  readonly uuid: string;
  /** Version of the bridge between the app and the device; nothing in a web view without one. */
  readonly bridgeVersion?: string;
}

const UUID_KEY = 'device.uuid';

const PLATFORMS = { android: 'Android', ios: 'iOS', browser: 'browser' };

/** What a computer that plays a phone takes for its version. */
const PLAYED_VERSIONS = { android: '14', ios: '17', browser: '' };

/** The browser's name and number of a device are the same for everybody; these are the true ones. */
interface UserAgentData {
  getHighEntropyValues(names: string[]): Promise<{ model?: string; platformVersion?: string }>;
}

export function webDeviceInfo(): DeviceInfo {
  const profile = deviceProfile();
  const agent = navigator.userAgent;
  const isReal = (profile === 'android' && agent.includes('Android')) || (profile === 'ios' && /iPhone|iPad/.test(agent));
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

/** Fills in what the browser tells only when asked, a moment later. */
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

export const DEVICE_INFO = new InjectionToken<DeviceInfo>('Device information', { providedIn: 'root', factory: webDeviceInfo });
