import { InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import { WebLocalNotifications } from './web-notifications';

export interface LocalNotification {
  id: number;
  title?: string;
  /** A list of messages is shown as one line for each. */
  text?: string | { message: string; person?: string; personIcon?: string }[];
  /** Without a time, the notification is shown at once. */
  trigger?: { at?: Date | number };
  /** Data of the notification: an object, or the same as JSON. */
  data?: unknown;
  icon?: string;
  attachments?: string[];
  /** Sound file. Empty or null for no sound. */
  sound?: string | null;
  channel?: string;
  foreground?: boolean;
  [other: string]: unknown;
}

export interface NotificationChannel {
  id: string;
  description: string;
  importance: number;
}

export type LocalNotificationEvent = 'trigger' | 'click' | 'clear' | 'cancel' | 'schedule' | 'update';

export interface DeviceLocalNotifications {
  /** Whether the device supports notifications. */
  readonly isAvailable: boolean;
  /**
   * Asks the user once whether the system may show notifications. Must be called after a tap, as browsers ignore it
   * otherwise.
   */
  askPermission(): void;
  /** Shows a notification at its time. Rejects if the device can't store it. */
  schedule(notification: LocalNotification): Promise<void>;
  cancel(ids: number | number[]): Promise<void>;
  /** Notifications that have not been shown yet. */
  getAllScheduled(): Promise<LocalNotification[]>;
  /** Notifications whose time has come, and that the user has not closed yet. */
  getAllTriggered(): Promise<LocalNotification[]>;
  /** Whether a notification has been shown and the user has not closed it yet. */
  isTriggered(id: number): Promise<boolean>;
  on(event: LocalNotificationEvent): Observable<LocalNotification>;
  createChannel(channel: NotificationChannel): Promise<void>;
}

export const LOCAL_NOTIFICATIONS = new InjectionToken<DeviceLocalNotifications>('Local notifications', {
  providedIn: 'root',
  factory: () => new WebLocalNotifications(),
});
