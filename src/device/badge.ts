import { InjectionToken } from '@angular/core';

/** The number on the app's icon. */
export interface DeviceBadge {
  set(count: number): Promise<void>;
}

export function webBadge(): DeviceBadge {
  return {
    // only an installed web app has an icon, and not on every system
    set: async (count) => navigator.setAppBadge?.(count),
  };
}

export const BADGE = new InjectionToken<DeviceBadge>('Badge', { providedIn: 'root', factory: webBadge });
