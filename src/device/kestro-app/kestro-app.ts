/*
 * Offers the secure storage and the install referrer under one injection token, by default in
 * their web versions.
 */
import { InjectionToken } from '@angular/core';
import { type InstallReferrer, webInstallReferrer } from './install-referrer';
import { type SecureStorage, webSecureStorage } from './secure-storage';

/** Functions of the device that the app itself has added. */
export interface KestroAppPlugins {
  secureStorage: SecureStorage;
  installReferrer: InstallReferrer;
}

/**
 * The type is partial, so users must expect that a function is absent.
 */
export const KESTRO_APP = new InjectionToken<Partial<KestroAppPlugins>>('KestroApp', {
  providedIn: 'root',
  factory: () => ({ secureStorage: webSecureStorage(), installReferrer: webInstallReferrer() }),
});

export type { InstallReferrer, SecureStorage };
