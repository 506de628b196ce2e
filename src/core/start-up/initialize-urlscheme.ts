import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';

/** The device may report an address twice. The same address within this time, in milliseconds, is ignored. */
const REPEATED_WITHIN = 3000;

declare global {
  interface Window {
    handleOpenURL?: (url: string) => void;
  }
}

/** Installs the function that the device calls when the app is opened with an address. */
export function initializeURLScheme(): void {
  const accepted = new Map<string, number>();

  window.handleOpenURL = (url) =>
    Zone.run(() => {
      const now = Date.now();
      if (now - (accepted.get(url) ?? -Infinity) < REPEATED_WITHIN || !CoreCustomURLSchemes.isCustomURL(url)) return;

      accepted.set(url, now);
      CoreEvents.trigger(CoreEvents.APP_LAUNCHED_URL, { url });
      void CoreCustomURLSchemes.openCustomURL(url);
    });
}
