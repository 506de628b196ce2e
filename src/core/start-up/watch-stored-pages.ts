import { CoreConstants } from '@/core/constants';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { isStoredPageUrl } from '@/core/services/iframe-utils/stored-pages';
import { CoreSites } from '@/core/services/sites';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';

/** Time before this prepares stored pages, in milliseconds. It would make the first page slower. */
const START_DELAY = 10_000;

/** Handles links and windows of stored pages, and prepares the app to show these pages without a connection. */
export function watchStoredPages(): void {
  window.addEventListener('message', (event) => {
    if (isStoredPageUrl(event.origin)) void CoreIframeUtils.handleIframeMessage(event);
  });

  let isStarting = true;
  let working = Promise.resolve();
  const keepReady = (siteId = CoreSites.getCurrentSiteId()): void => {
    if (!siteId || isStarting) return;
    working = working
      .then(async () => (await import('@/core/services/iframe-utils/content-frames')).keepStoredPagesReady(siteId))
      .catch((error: unknown) => CoreLogger.getInstance('StoredPages').warn('Not ready for use without a line', error));
  };
  CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => keepReady(siteId));
  CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ siteId, status }) => {
    if (status === CoreConstants.DOWNLOADED) keepReady(siteId);
  });
  Zone.runOutsideAngular(() =>
    setTimeout(() => {
      isStarting = false;
      keepReady();
    }, START_DELAY),
  );
}
