/** A device of a user that gets push notifications. */
export interface SiteDevice {
  userid: number;
  appid: string;
  uuid: string;
  pushid: string;
  name: string;
  model: string;
  platform: string;
  version: string;
  publickey?: string;
  /** In seconds. */
  timemodified: number;
}

/** Devices that the app has registered. */
export const registeredDevices = (): SiteDevice[] => [];
