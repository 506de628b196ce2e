import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreLogger } from '@/core/singletons/logger';

/**
 * Sends unsent changes and runs similar tasks, when the connection comes back or when a user with unsent changes logs
 * in.
 */
export function watchNetwork(): void {
  CoreNetwork.onConnectShouldBeStable().subscribe(() => Zone.run(() => CoreCronDelegate.startNetworkHandlers()));
  CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => {
    sendUnsentWork(siteId).catch((error) =>
      CoreLogger.getInstance('watchNetwork').error('Error looking for unsent work', error),
    );
  });
}

async function sendUnsentWork(siteId?: string): Promise<void> {
  await afterFirstContent();
  if (CoreNetwork.isOnline() && (await CoreSites.hasUnsentWork(siteId))) CoreCronDelegate.startNetworkHandlers();
}
