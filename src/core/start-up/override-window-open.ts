import { CorePlatform } from '@/core/services/platform';
import { InAppBrowser } from '@/core/singletons';

/** Makes `window.open` use the in-app browser. */
export async function overrideWindowOpen(): Promise<void> {
  await CorePlatform.ready();
  window.open = (url, target, features) => {
    // the in-app browser can't show a window without an address
    if (url) InAppBrowser.open(String(url), target, features);
    return null;
  };
}
