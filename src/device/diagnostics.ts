import { inject, InjectionToken } from '@angular/core';
import { type DevicePosition, POSITION } from './position';

/** How far the user lets the app use something. */
export enum PermissionStatus {
  NOT_REQUESTED = 'NOT_REQUESTED',
  DENIED_ONCE = 'DENIED_ONCE',
  DENIED_ALWAYS = 'DENIED_ALWAYS',
  RESTRICTED = 'RESTRICTED',
  GRANTED = 'GRANTED',
  GRANTED_WHEN_IN_USE = 'GRANTED_WHEN_IN_USE',
}

/** Permissions and the settings behind them. */
export interface DeviceDiagnostics {
  getLocationAuthorizationStatus(): Promise<PermissionStatus>;
  requestLocationAuthorization(): Promise<PermissionStatus>;
  isLocationEnabled(): Promise<boolean>;
  requestMicrophoneAuthorization(): Promise<PermissionStatus>;
  /** Whether what the app has stored stays until somebody deletes it. */
  isStorageKept(): Promise<boolean>;
  /** Opens the device's location settings, where an app may do that. */
  switchToLocationSettings(): void;
  /** Opens the app's page in the device's settings, where an app may do that. */
  switchToSettings(): void;
}

export function webDiagnostics(position: DevicePosition): DeviceDiagnostics {
  const getLocationStatus = async (): Promise<PermissionStatus> => {
    const { state } = await navigator.permissions.query({ name: 'geolocation' });
    return { granted: PermissionStatus.GRANTED_WHEN_IN_USE, denied: PermissionStatus.DENIED_ALWAYS, prompt: PermissionStatus.NOT_REQUESTED }[state];
  };

  return {
    getLocationAuthorizationStatus: getLocationStatus,
    requestLocationAuthorization: async () => {
      // a browser asks when somebody wants to know the position; whether it finds one doesn't matter yet
      await position.getCurrentPosition({ maximumAge: Infinity }).catch(() => undefined);
      return getLocationStatus();
    },
    isLocationEnabled: async () => true, // a page can't tell; the position itself fails when it isn't
    requestMicrophoneAuthorization: async () => {
      try {
        const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
        stream.getTracks().forEach((track) => track.stop());
      } catch (error) {
        if ((error as DOMException).name === 'NotAllowedError') return PermissionStatus.DENIED_ALWAYS;
        // there is no microphone, which is no matter of permission: whoever wants to record is told so
      }
      return PermissionStatus.GRANTED;
    },
    // what an installed app has stored stays in any case
    isStorageKept: async () => matchMedia('(display-mode: standalone)').matches || navigator.storage.persisted(),
    switchToLocationSettings: () => undefined, // no page can open settings
    switchToSettings: () => undefined,
  };
}

export const DIAGNOSTICS = new InjectionToken<DeviceDiagnostics>('Diagnostics', {
  providedIn: 'root',
  factory: () => webDiagnostics(inject(POSITION)),
});
