import { InjectionToken } from '@angular/core';

/** The number on the app's icon. */
export interface DeviceBadge {
  set(count: number): Promise<void>;
}

function webBadge(): DeviceBadge {
  return {
    // only installed web apps have an icon, and not all systems can show a number on it
    set: async (count) => navigator.setAppBadge?.(count),
  };
}

export const BADGE = new InjectionToken<DeviceBadge>('Badge', { providedIn: 'root', factory: webBadge });
