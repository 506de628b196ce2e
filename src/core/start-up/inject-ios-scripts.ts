import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { CorePlatform } from '@/core/services/platform';

/**
 * On iOS, the app can't access the content of frames. So this adds a script to them that reports what the app needs to
 * know.
 */
export async function injectIOSScripts(): Promise<void> {
  await CorePlatform.ready();
  if (CorePlatform.isIOS() && 'WKUserScript' in window) CoreIframeUtils.injectiOSScripts(window);
}
