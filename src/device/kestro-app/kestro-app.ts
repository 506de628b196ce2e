import { InjectionToken } from '@angular/core';
import { type InstallReferrer, webInstallReferrer } from './install-referrer';
import { type SecureStorage, webSecureStorage } from './secure-storage';

/** The app's own additions to the device, by name. */
export interface KestroAppPlugins {
  secureStorage: SecureStorage;
  installReferrer: InstallReferrer;
}

export const KESTRO_APP = new InjectionToken<Partial<KestroAppPlugins>>('KestroApp', {
  providedIn: 'root',
  factory: () => ({ secureStorage: webSecureStorage(), installReferrer: webInstallReferrer() }),
});

export type { InstallReferrer, SecureStorage };
