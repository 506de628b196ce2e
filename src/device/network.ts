import { InjectionToken } from '@angular/core';
import { fromEvent, map, merge, type Observable, share } from 'rxjs';

export type ConnectionType = 'none' | 'wifi' | 'cellular' | 'ethernet' | 'unknown';

export interface NetworkInformation {
  readonly isOnline: boolean;
  readonly type: ConnectionType;
  /** Emits when the connection is lost, comes back or changes its type. */
  readonly changes: Observable<void>;
}

/** Details about the connection. Only browsers of phones have them, others only know whether there is a connection. */
interface ConnectionInfo extends EventTarget {
  readonly type?: string;
}

function webNetwork(): NetworkInformation {
  const { connection } = navigator as { connection?: ConnectionInfo };
  const events = [fromEvent(window, 'online'), fromEvent(window, 'offline')];
  if (connection) events.push(fromEvent(connection, 'change'));

  return {
    get isOnline() {
      return navigator.onLine;
    },
    get type() {
      return navigator.onLine ? toConnectionType(connection?.type) : 'none';
    },
    changes: merge(...events).pipe(
      map(() => undefined),
      share(),
    ),
  };
}

function toConnectionType(type?: string): ConnectionType {
  return type === 'wifi' || type === 'cellular' || type === 'ethernet' ? type : 'unknown';
}

export const NETWORK = new InjectionToken<NetworkInformation>('Network', { providedIn: 'root', factory: webNetwork });
