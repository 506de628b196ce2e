import type { LocalNotification } from '@/device';

/** What a notification carries for those who react to it. */
export interface CoreLocalNotificationData {
  component: string;
  siteId: string;
}

/** A notification, as features pass it. Their own values in `data` are also in the events. */
export interface CoreLocalNotification extends LocalNotification {
  data?: object;
  /** The colour of the light on Android. A list can also have the times in milliseconds; false switches it off. */
  led?: false | string | [color?: string, on?: number, off?: number] | CoreLocalNotificationLed;
}

export interface CoreLocalNotificationLed {
  color?: string;
  on?: number;
  off?: number;
}
