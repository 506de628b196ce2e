import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import { AppLife, Device, makeSingletonProxy, MediaCapture } from '@/core/singletons';
import { deviceProfile } from '@/device';

/** If the width or the height is smaller than this, the device counts as a phone. In pixels. */
const TABLET_WIDTH = 600;

/** Names that can be passed to `is`. */
export type CorePlatformName = 'android' | 'ios' | 'mobile' | 'tablet' | 'desktop' | 'cordova' | 'hybrid';

/** Where the app runs. */
@Injectable({ providedIn: 'root' })
export class CorePlatformService {
  /** Ends when the functions of the device can be used. */
  ready(): Promise<void> {
    return AppLife.ready();
  }

  /** Emits when the app comes back to the foreground. */
  get resume(): Observable<void> {
    return AppLife.resume;
  }

  /** Emits when the app goes to the background. */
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

  /** Whether the platform has this name. "cordova" and "hybrid" mean an app on a phone or tablet. */
  is(name: CorePlatformName): boolean {
    switch (name) {
      case 'android':
        return this.isAndroid();
      case 'ios':
        return this.isIOS();
      case 'tablet':
        return this.isMobile() && Math.min(window.innerWidth, screen.width, screen.height) >= TABLET_WIDTH;
      case 'mobile':
      case 'cordova':
      case 'hybrid':
        return this.isMobile();
      case 'desktop':
        return !this.isMobile();
      // scripts of site plugins may pass any name
      default:
        return false;
    }
  }

  /** Whether the current language is written from right to left. */
  get isRTL(): boolean {
    return document.documentElement.dir === 'rtl';
  }

  /** The main version of the operating system; 0 when it isn't known. */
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

  /** Whether the browser itself can record sound. */
  supportsMediaCapture(): boolean {
    return MediaCapture.canGetUserMedia;
  }

  supportsWebAssembly(): boolean {
    return typeof WebAssembly === 'object';
  }
}

export const CorePlatform = makeSingletonProxy(CorePlatformService);
