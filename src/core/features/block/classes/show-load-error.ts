import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';

/** Tells why blocks could not be loaded. Offline, that is no news, and they say themselves that they have nothing. */
export function showBlockLoadError(error: unknown, defaultText = 'core.errorloadingcontent', needsTranslate = true): void {
  if (CoreNetwork.isOnline()) void CoreDomUtils.showErrorModalDefault(error, defaultText, needsTranslate);
}
