import { InjectionToken } from '@angular/core';

/** The bars that the device's system draws around the app. */
export interface SystemBars {
  setStatusBarColor(color: string): void;
  /** Only Android has this bar. */
  setNavigationBarColor(color: string): void;
  showStatusBar(): void;
  hideStatusBar(): void;
}

export function webSystemBars(): SystemBars {
  return {
    setStatusBarColor: (color) => {
      const meta = document.querySelector<HTMLMetaElement>('meta[name=theme-color]') ?? document.createElement('meta');
      meta.name = 'theme-color';
      if (meta.content !== color) meta.content = color;
      if (!meta.isConnected) document.head.append(meta);
    },
    setNavigationBarColor: () => undefined, // browsers keep theirs
    // a refusal leaves the bar where it is, which harms nobody
    showStatusBar: () => { if (document.fullscreenElement === document.documentElement) void document.exitFullscreen().catch(() => undefined); },
    hideStatusBar: () => { if (!document.fullscreenElement) void document.documentElement.requestFullscreen?.().catch(() => undefined); },
  };
}

export const SYSTEM_BARS = new InjectionToken<SystemBars>('System bars', { providedIn: 'root', factory: webSystemBars });
