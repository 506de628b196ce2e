import { InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import { WebLocalNotifications } from './web-notifications';

export interface LocalNotification {
  id: number;
  title?: string;
  /** Several messages are shown below each other. */
  text?: string | { message: string; person?: string; personIcon?: string }[];
  /** Shown at once without a time. */
  trigger?: { at?: Date | number };
  /** An object, or its JSON text. */
  data?: unknown;
  icon?: string;
  attachments?: string[];
  /** Empty or null is silent. */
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
  /** Whether the device has notifications at all. */
  readonly isAvailable: boolean;
  /** Asks the user whether the system may show notifications, once. To be called after a tap: browsers refuse it otherwise. */
  askPermission(): void;
  /** Shows a notification at its time. Rejects when the device cannot keep it. */
  schedule(notification: LocalNotification): Promise<void>;
  cancel(ids: number | number[]): Promise<void>;
  /** Those that have not fired yet. */
  getAllScheduled(): Promise<LocalNotification[]>;
  /** Whether a notification has fired and is still shown. */
  isTriggered(id: number): Promise<boolean>;
  on(event: LocalNotificationEvent): Observable<LocalNotification>;
  createChannel(channel: NotificationChannel): Promise<void>;
}

export const LOCAL_NOTIFICATIONS = new InjectionToken<DeviceLocalNotifications>('Local notifications', {
  providedIn: 'root',
  factory: () => new WebLocalNotifications(),
});
