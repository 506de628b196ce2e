import { InjectionToken } from '@angular/core';
import { fromEvent, map, merge, type Observable, share } from 'rxjs';

export type ConnectionType = 'none' | 'wifi' | 'cellular' | 'ethernet' | 'unknown';

export interface NetworkInformation {
  readonly isOnline: boolean;
  readonly type: ConnectionType;
  /** The connection came, went or became another one. */
  readonly changes: Observable<void>;
}

/** What browsers of phones say about the connection; those of computers know only whether there is one. */
interface ConnectionInfo extends EventTarget {
  readonly type?: string;
}

export function webNetwork(): NetworkInformation {
  const { connection } = navigator as { connection?: ConnectionInfo };
  const events = [fromEvent(window, 'online'), fromEvent(window, 'offline')];
  if (connection) events.push(fromEvent(connection, 'change'));

  return {
    get isOnline() { return navigator.onLine; },
    get type() { return navigator.onLine ? toConnectionType(connection?.type) : 'none'; },
    changes: merge(...events).pipe(map(() => undefined), share()),
  };
}

function toConnectionType(type?: string): ConnectionType {
  return type === 'wifi' || type === 'cellular' || type === 'ethernet' ? type : 'unknown';
}

export const NETWORK = new InjectionToken<NetworkInformation>('Network', { providedIn: 'root', factory: webNetwork });
