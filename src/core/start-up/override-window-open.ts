import { CorePlatform } from '@/core/services/platform';
import { InAppBrowser } from '@/core/singletons';

/** Whatever opens a window gets the in-app browser. */
export async function overrideWindowOpen(): Promise<void> {
  await CorePlatform.ready();
  window.open = (url, target, features) => {
    InAppBrowser.open(String(url ?? ''), target, features);
    return null;
  };
}
