import type { LocalNotification } from '@/device';

/** What a notification carries for those who react to it. */
export interface CoreLocalNotificationData {
  component: string;
  siteId: string;
}

/** What a feature hands over; its own values in `data` come back with the events. */
export interface CoreLocalNotification extends LocalNotification {
  data?: object;
  /** Colour of the light on Android, or colour and times in milliseconds; false for none. */
  led?: false | string | [color?: string, on?: number, off?: number] | CoreLocalNotificationLed;
}

export interface CoreLocalNotificationLed {
  color?: string;
  on?: number;
  off?: number;
}
