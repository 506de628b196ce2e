import { InjectionToken } from '@angular/core';

/** Requests that bypass the web view. Here there are none: everything goes through the web view, which presents itself. */
export interface DeviceHttp {
  setHeader(host: string, name: string, value: string): void;
}

export const NATIVE_HTTP = new InjectionToken<DeviceHttp>('Native HTTP', { providedIn: 'root', factory: () => ({ setHeader: () => undefined }) });
