import { InjectionToken } from '@angular/core';
import type { Observable } from 'rxjs';
import type { NotificationChannel } from './local-notifications/local-notifications';

export interface PushOptions {
  android?: { sound?: boolean; icon?: string; iconColor?: string };
  ios?: { alert?: string; badge?: boolean; sound?: boolean };
  windows?: { sound?: boolean };
}

export interface PushMessage {
  title?: string;
  message?: string;
  /** Address of the large icon. */
  image?: string;
  additionalData?: Record<string, unknown>;
  /** Set when the report is about the registration and no message. */
  registrationType?: string;
}

export interface PushEvents {
  registration: { registrationId: string; registrationType?: string };
  notification: PushMessage;
  error: Error;
}

export interface PushRegistration {
  on<Name extends keyof PushEvents>(name: Name): Observable<PushEvents[Name]>;
}

/** Messages that a server sends to the device. */
export interface DevicePush {
  readonly isAvailable: boolean;
  /** Registers the device. Rejects when the device has no push service. */
  init(options: PushOptions): Promise<PushRegistration>;
  createChannel(channel: NotificationChannel): Promise<void>;
  /** The key with which messages for this device can be encrypted. */
  getPublicKey(): Promise<string | undefined>;
}

/** A web view has no push service that sites could reach. */
export function webPush(): DevicePush {
  return {
    isAvailable: false,
    init: async () => { throw new Error('This device has no push service.'); },
    createChannel: async () => undefined,
    getPublicKey: async () => undefined,
  };
}

export const PUSH = new InjectionToken<DevicePush>('Push', { providedIn: 'root', factory: webPush });
