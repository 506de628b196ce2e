import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { CorePlatform } from '@/core/services/platform';

/** The web view of iOS shows frames that the app can only reach through scripts of its own. */
export async function injectIOSScripts(): Promise<void> {
  await CorePlatform.ready();
  if (CorePlatform.isIOS() && 'WKUserScript' in window) CoreIframeUtils.injectiOSScripts(window);
}
