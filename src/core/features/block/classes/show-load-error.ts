import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';

/**
 * Shows why blocks could not be loaded. Without a connection, this shows nothing, as people know the reason, and the
 * blocks themselves say that they have no data.
 */
export function showBlockLoadError(
  error: unknown,
  defaultText = 'core.errorloadingcontent',
  needsTranslate = true,
): void {
  if (CoreNetwork.isOnline()) void CoreDomUtils.showErrorModalDefault(error, defaultText, needsTranslate);
}
