import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppLife, Device, makeSingletonProxy, MediaCapture } from '@/core/singletons';
import { deviceProfile } from '@/device';

/** A device that is narrower than this in one direction, in pixels, is a phone. */
const TABLET_WIDTH = 600;

/** Names that the platform may have. */
export type CorePlatformName = 'android' | 'ios' | 'mobile' | 'tablet' | 'desktop' | 'cordova' | 'hybrid';

/** Where the app runs. */
@Injectable({ providedIn: 'root' })
export class CorePlatformService {
  /** Resolves once the device can be used. */
  ready(): Promise<void> {
    return AppLife.ready();
  }

  /** The app comes back to the foreground. */
  get resume(): Observable<void> {
    return AppLife.resume;
  }

  /** The app goes to the background. */
  get pause(): Observable<void> {
    return AppLife.pause;
  }

  /** Whether the app runs on a phone or tablet, and not in a browser. */
  isMobile(): boolean {
    return deviceProfile() !== 'browser';
  }

  isAndroid(): boolean {
    return deviceProfile() === 'android';
  }

  isIOS(): boolean {
    return deviceProfile() === 'ios';
  }

  /** Whether the platform has a name. "cordova" and "hybrid" stand for the bridge to a phone. */
  is(name: CorePlatformName): boolean {
    switch (name) {
      case 'android': return this.isAndroid();
      case 'ios': return this.isIOS();
      case 'tablet': return this.isMobile() && Math.min(window.innerWidth, screen.width, screen.height) >= TABLET_WIDTH;
      case 'mobile': case 'cordova': case 'hybrid': return this.isMobile();
      case 'desktop': return !this.isMobile();
      default: return false; // a site's script may ask for anything
    }
  }

  /** Whether texts run from right to left. */
  get isRTL(): boolean {
    return document.documentElement.dir === 'rtl';
  }

  /** The major version of the operating system, 0 when unknown. */
  getPlatformMajorVersion(): number {
    return parseInt(Device.version, 10) || 0;
  }

  /** In pixels, as the height. */
  width(): number {
    return window.innerWidth;
  }

  height(): number {
    return window.innerHeight;
  }

  prefersReducedMotion(): boolean {
    return matchMedia('(prefers-reduced-motion: reduce)').matches;
  }

  /** Whether the web view itself can record sound. */
  supportsMediaCapture(): boolean {
    return MediaCapture.canGetUserMedia;
  }

  supportsWebAssembly(): boolean {
    return typeof WebAssembly === 'object';
  }
}

export const CorePlatform = makeSingletonProxy(CorePlatformService);
