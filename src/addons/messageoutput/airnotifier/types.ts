/** A device to which a site sends notifications. */
export interface AddonMessageOutputAirnotifierDeviceRecord {
  id: number;
  name: string;
  model: string;
  /** As "android-fcm". */
  platform: string;
  version: string;
  pushid: string;
  enable: boolean | number;
  /** In seconds. */
  timemodified: number;
}

/** A device as the page shows it. */
export interface AddonMessageOutputAirnotifierDevice extends AddonMessageOutputAirnotifierDeviceRecord {
  enable: boolean;
  /** Whether it is the one in the user's hand. */
  current: boolean;
  updating?: boolean;
}

export interface AddonMessageOutputAirnotifierPlatformGroup {
  /** As "android". */
  platform: string;
  devices: AddonMessageOutputAirnotifierDevice[];
}
