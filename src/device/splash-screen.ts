import { InjectionToken } from '@angular/core';

/** The screen that is shown until the first page of the app is ready. */
export interface DeviceSplashScreen {
  hide(): void;
}

/** The splash screen is part of index.html. It is the element with the id "splash-screen". */
export function webSplashScreen(): DeviceSplashScreen {
  return {
    hide: () => {
      const screen = document.getElementById('splash-screen');
      if (!screen) return;
      const fading = screen.animate(
        { opacity: 0 },
        { duration: matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 200 },
      );
      fading.onfinish = () => screen.remove();
    },
  };
}

export const SPLASH_SCREEN = new InjectionToken<DeviceSplashScreen>('Splash screen', {
  providedIn: 'root',
  factory: webSplashScreen,
});
