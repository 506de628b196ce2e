/** A device to which the site pushes the notifications of a user. */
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

/** Those that the app has registered. */
export const registeredDevices = (): SiteDevice[] => [];
