import { InjectionToken } from '@angular/core';

/** The bars that the operating system shows above and below the app. */
export interface SystemBars {
  setStatusBarColor(color: string): void;
  /** Only Android has a navigation bar. */
  setNavigationBarColor(color: string): void;
  showStatusBar(): void;
  hideStatusBar(): void;
}

function webSystemBars(): SystemBars {
  return {
    setStatusBarColor: (color) => {
      const meta = document.querySelector<HTMLMetaElement>('meta[name=theme-color]') ?? document.createElement('meta');
      meta.name = 'theme-color';
      if (meta.content !== color) meta.content = color;
      if (!meta.isConnected) document.head.append(meta);
    },
    // in a browser, pages can't change this bar
    setNavigationBarColor: () => undefined,
    // if the browser refuses, the bar stays as it is, which does no harm
    showStatusBar: () => {
      if (document.fullscreenElement === document.documentElement)
        void document.exitFullscreen().catch(() => undefined);
    },
    hideStatusBar: () => {
      if (!document.fullscreenElement) void document.documentElement.requestFullscreen?.().catch(() => undefined);
    },
  };
}

export const SYSTEM_BARS = new InjectionToken<SystemBars>('System bars', {
  providedIn: 'root',
  factory: webSystemBars,
});
