import { CoreConstants } from '@/core/constants';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { isStoredPageUrl } from '@/core/services/iframe-utils/stored-pages';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';

/** Time before this prepares stored pages, in milliseconds. It would make the first page slower. */
const START_DELAY = 10_000;
/** Time until this tries again, in milliseconds, and how often it does: the line may have been slow. */
const RETRY_DELAY = 60_000;
const MAX_RETRIES = 3;

/** Handles links and windows of stored pages, and prepares the app to show these pages without a connection. */
export function watchStoredPages(): void {
  window.addEventListener('message', (event) => {
    if (isStoredPageUrl(event.origin)) void CoreIframeUtils.handleIframeMessage(event);
  });

  let isStarting = true;
  let retrying: ReturnType<typeof setTimeout> | undefined;
  let working = Promise.resolve();
  const keepReady = (siteId = CoreSites.getCurrentSiteId(), retries = MAX_RETRIES): void => {
    // without a line, there is nothing to be had; it begins again when the line is back
    if (!siteId || isStarting || !CoreNetwork.isOnline()) return;
    clearTimeout(retrying);
    working = working
      .then(async () => (await import('@/core/services/iframe-utils/content-frames')).keepStoredPagesReady(siteId))
      .catch((error: unknown) => {
        CoreLogger.getInstance('StoredPages').warn('Not ready for use without a line', error);
        if (retries) retrying = setTimeout(() => keepReady(siteId, retries - 1), RETRY_DELAY);
      });
  };
  CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => keepReady(siteId));
  CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ siteId, status }) => {
    if (status === CoreConstants.DOWNLOADED) keepReady(siteId);
  });
  CoreNetwork.onConnectShouldBeStable().subscribe(() => keepReady());
  Zone.runOutsideAngular(() =>
    setTimeout(() => {
      isStarting = false;
      keepReady();
    }, START_DELAY),
  );
}
