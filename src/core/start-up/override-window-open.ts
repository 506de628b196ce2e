import { CorePlatform } from '@/core/services/platform';
import { InAppBrowser } from '@/core/singletons';

/** Whatever opens a window gets the in-app browser. */
export async function overrideWindowOpen(): Promise<void> {
  await CorePlatform.ready();
  window.open = (url, target, features) => {
    if (url) InAppBrowser.open(String(url), target, features); // an empty window is of no use there
    return null;
  };
}
