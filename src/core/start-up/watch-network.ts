import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreNetwork } from '@/core/services/network';
import { Zone } from '@/core/singletons';

/** Runs what waited for a connection. */
export function watchNetwork(): void {
  CoreNetwork.onConnectShouldBeStable().subscribe(() => Zone.run(() => CoreCronDelegate.startNetworkHandlers()));
}
