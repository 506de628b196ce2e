import { InjectionToken } from '@angular/core';

export interface DevicePosition {
  /** Rejects with the error of the browser. Its `code` is `PERMISSION_DENIED` if the user has refused. */
  getCurrentPosition(options?: PositionOptions): Promise<GeolocationPosition>;
}

function webPosition(): DevicePosition {
  return {
    getCurrentPosition: (options) =>
      new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, options)),
  };
}

export const POSITION = new InjectionToken<DevicePosition>('Position', { providedIn: 'root', factory: webPosition });
