import { InjectionToken } from '@angular/core';
import { fromEvent, map, NEVER, type Observable, of } from 'rxjs';
import { webDeviceInfo } from './device-info';
import type { NotificationChannel } from './local-notifications/local-notifications';
import { isDevicePlayed } from './profile';

export interface PushOptions {
  android?: { sound?: boolean; icon?: string; iconColor?: string };
  ios?: { alert?: string; badge?: boolean; sound?: boolean };
  windows?: { sound?: boolean };
}

export interface PushMessage {
  title?: string;
  message?: string;
  /** Address of the large picture. */
  image?: string;
  additionalData?: Record<string, unknown>;
  /** Only set if the event is about the registration, and not about a message. */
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
  /** Registers the device. Rejects if the device can't receive messages. */
  init(options: PushOptions): Promise<PushRegistration>;
  createChannel(channel: NotificationChannel): Promise<void>;
  /** The key with which a server can encrypt messages for this device. */
  getPublicKey(): Promise<string | undefined>;
}

/** Event of the window that simulates a message from a server, for a simulated phone. Its `detail` is the message. */
const PUSH_EVENT = 'devicepush';

/**
 * In a browser, sites can't send messages to the app. A simulated phone receives them as events of the page instead.
 */
function webPush(): DevicePush {
  const isAvailable = isDevicePlayed();
  return {
    isAvailable,
    init: async () => {
      if (!isAvailable) throw new Error('This device has no push service.');
      return { on: (name) => reports()[name] };
    },
    createChannel: async () => undefined,
    getPublicKey: async () => undefined,
  };
}

function reports(): { [Name in keyof PushEvents]: Observable<PushEvents[Name]> } {
  return {
    registration: of({ registrationId: `played-${webDeviceInfo().uuid}` }),
    notification: fromEvent<CustomEvent<PushMessage>>(window, PUSH_EVENT).pipe(map(({ detail }) => detail)),
    error: NEVER,
  };
}

export const PUSH = new InjectionToken<DevicePush>('Push', { providedIn: 'root', factory: webPush });
