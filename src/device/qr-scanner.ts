import { InjectionToken } from '@angular/core';
import { deviceProfile } from './profile';

export interface DeviceQRScanner {
  canScan(): boolean;
  /** The text of the code, or `undefined` if the user closes the scanner. Rejects if the camera can't be used. */
  scan(): Promise<string | undefined>;
}

export function webQRScanner(): DeviceQRScanner {
  return {
    // only on phones: computers may have a camera, but holding a code in front of it is awkward
    canScan: () => !!navigator.mediaDevices && deviceProfile() !== 'browser',
    scan: async () => (await import('./capture/scan-code')).scanCode(),
  };
}

export const QR_SCANNER = new InjectionToken<DeviceQRScanner>('QR scanner', {
  providedIn: 'root',
  factory: webQRScanner,
});
