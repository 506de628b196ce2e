import { InjectionToken } from '@angular/core';
import { deviceProfile } from './profile';

export interface DeviceQRScanner {
  canScan(): boolean;
  /** The code's text, or nothing when the user closed the scanner. Rejects when the camera can't be used. */
  scan(): Promise<string | undefined>;
}

export function webQRScanner(): DeviceQRScanner {
  return {
    // a computer may have a camera, but nobody holds a code in front of it
    canScan: () => !!navigator.mediaDevices && deviceProfile() !== 'browser',
    scan: async () => (await import('./capture/scan-code')).scanCode(),
  };
}

export const QR_SCANNER = new InjectionToken<DeviceQRScanner>('QR scanner', { providedIn: 'root', factory: webQRScanner });
