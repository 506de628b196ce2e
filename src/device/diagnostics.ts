import { inject, InjectionToken } from '@angular/core';
import { type DevicePosition, POSITION } from './position';

/** Whether the app is allowed to use something. */
export enum PermissionStatus {
  NOT_REQUESTED = 'NOT_REQUESTED',
  DENIED_ONCE = 'DENIED_ONCE',
  DENIED_ALWAYS = 'DENIED_ALWAYS',
  RESTRICTED = 'RESTRICTED',
  GRANTED = 'GRANTED',
  GRANTED_WHEN_IN_USE = 'GRANTED_WHEN_IN_USE',
}

/** Permissions of the app, and the settings of the device for them. */
export interface DeviceDiagnostics {
  getLocationAuthorizationStatus(): Promise<PermissionStatus>;
  requestLocationAuthorization(): Promise<PermissionStatus>;
  isLocationEnabled(): Promise<boolean>;
  requestMicrophoneAuthorization(): Promise<PermissionStatus>;
  /** Whether the data of the app stay on the device until the user deletes them. If not, the system may delete them. */
  isStorageKept(): Promise<boolean>;
  /** Opens the device's location settings, if apps can do that on this device. */
  switchToLocationSettings(): void;
  /** Opens the settings of the app, if apps can do that on this device. */
  switchToSettings(): void;
}

function webDiagnostics(position: DevicePosition): DeviceDiagnostics {
  const getLocationStatus = async (): Promise<PermissionStatus> => {
    const { state } = await navigator.permissions.query({ name: 'geolocation' });
    return {
      granted: PermissionStatus.GRANTED_WHEN_IN_USE,
      denied: PermissionStatus.DENIED_ALWAYS,
      prompt: PermissionStatus.NOT_REQUESTED,
    }[state];
  };

  return {
    getLocationAuthorizationStatus: getLocationStatus,
    requestLocationAuthorization: async () => {
      // browsers only ask for the permission when a page reads the position, and the position itself is not needed here
      await position.getCurrentPosition({ maximumAge: Infinity }).catch(() => undefined);
      return getLocationStatus();
    },
    // a web page can't find this out, so reading the position fails if it is off
    isLocationEnabled: async () => true,
    requestMicrophoneAuthorization: async () => {
      try {
        const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
        stream.getTracks().forEach((track) => track.stop());
      } catch (error) {
        if ((error as DOMException).name === 'NotAllowedError') return PermissionStatus.DENIED_ALWAYS;
        // the device has no microphone; this is not about permission, and recording will fail with a message that says
        // so
      }
      return PermissionStatus.GRANTED;
    },
    // browsers never delete the data of installed web apps by themselves
    isStorageKept: async () => matchMedia('(display-mode: standalone)').matches || navigator.storage.persisted(),
    switchToLocationSettings: () => undefined, // web pages can't open the device's settings
    switchToSettings: () => undefined,
  };
}

export const DIAGNOSTICS = new InjectionToken<DeviceDiagnostics>('Diagnostics', {
  providedIn: 'root',
  factory: () => webDiagnostics(inject(POSITION)),
});
