import { InjectionToken } from '@angular/core';

/** The screen that is shown until the first page of the app is ready. */
export interface DeviceSplashScreen {
  hide(): void;
}

const GONE_EVENT = 'gone';

/** The splash screen is part of index.html. */
const findScreen = (): HTMLElement | null => document.getElementById('splash-screen');

/** Calls a function as soon as the first page can be seen. */
export function afterSplashScreen(run: () => void): void {
  const screen = findScreen();
  if (screen) screen.addEventListener(GONE_EVENT, run, { once: true });
  else run();
}

export function webSplashScreen(): DeviceSplashScreen {
  return {
    hide: () => {
      const screen = findScreen();
      if (!screen) return;
      const fading = screen.animate(
        { opacity: 0 },
        { duration: matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 200 },
      );
      fading.onfinish = () => {
        screen.remove();
        screen.dispatchEvent(new Event(GONE_EVENT));
      };
    },
  };
}

export const SPLASH_SCREEN = new InjectionToken<DeviceSplashScreen>('Splash screen', {
  providedIn: 'root',
  factory: webSplashScreen,
});
