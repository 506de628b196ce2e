import { InjectionToken } from '@angular/core';

/** What is seen until the app can show its first page. */
export interface DeviceSplashScreen {
  hide(): void;
}

/** The host page brings the splash screen: an element with the id "splash-screen". */
export function webSplashScreen(): DeviceSplashScreen {
  return {
    hide: () => {
      const screen = document.getElementById('splash-screen');
      if (!screen) return;
      const fading = screen.animate({ opacity: 0 }, { duration: matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 200 });
      fading.onfinish = () => screen.remove();
    },
  };
}

export const SPLASH_SCREEN = new InjectionToken<DeviceSplashScreen>('Splash screen', { providedIn: 'root', factory: webSplashScreen });
