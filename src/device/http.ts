import { InjectionToken } from '@angular/core';

/**
 * Settings for requests that don't go through the web view. A browser has no such requests, so there is nothing to do
 * here.
 */
export interface DeviceHttp {
  setHeader(host: string, name: string, value: string): void;
}

export const NATIVE_HTTP = new InjectionToken<DeviceHttp>('Native HTTP', {
  providedIn: 'root',
  factory: () => ({ setHeader: () => undefined }),
});
