import { InjectionToken } from '@angular/core';

export interface DevicePosition {
  /** Rejects with the web view's own error: a `code`, equal to its `PERMISSION_DENIED` when the user refused. */
  getCurrentPosition(options?: PositionOptions): Promise<GeolocationPosition>;
}

export function webPosition(): DevicePosition {
  return {
    getCurrentPosition: (options) =>
      new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject, options)),
  };
}

export const POSITION = new InjectionToken<DevicePosition>('Position', { providedIn: 'root', factory: webPosition });
