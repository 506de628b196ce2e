import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { Zone } from '@/core/singletons';

const OFFLINE = 'core-offline';
const BACK_ONLINE = 'core-online';

/** For how long the app shows that the connection is back, in milliseconds. */
const BACK_ONLINE_TIME = 3000;

/** Puts classes on the page while there is no connection, and for a short while after it is back. */
export function watchConnection(): void {
  const setClass = (name: string, on: boolean): void => CoreDomUtils.toggleModeClass(name, on, { includeLegacy: true });
  let timer: ReturnType<typeof setTimeout> | undefined;

  CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => {
      const isOnline = CoreNetwork.isOnline();
      const wasOffline = CoreDomUtils.hasModeClass(OFFLINE);
      clearTimeout(timer);
      setClass(OFFLINE, !isOnline);
      if (!isOnline) {
        setClass(BACK_ONLINE, false);
      } else if (wasOffline || CoreDomUtils.hasModeClass(BACK_ONLINE)) {
        setClass(BACK_ONLINE, true);
        timer = setTimeout(() => setClass(BACK_ONLINE, false), BACK_ONLINE_TIME);
      }
    }),
  );
  setClass(OFFLINE, !CoreNetwork.isOnline());
}
