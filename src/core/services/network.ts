import { Injectable } from '@angular/core';
import { debounceTime, filter, map, type Observable } from 'rxjs';
import { makeSingletonProxy, NetworkConnection } from '@/core/singletons';

/** A connection that lasts so long, in milliseconds, is worth starting something. */
const STABLE_AFTER = 5000;

/** The connection to the world. */
@Injectable({ providedIn: 'root' })
export class CoreNetworkService {
  isOnline(): boolean {
    return NetworkConnection.isOnline;
  }

  /** Whether data cost nothing extra. */
  isWifi(): boolean {
    return this.isOnline() && !this.isNetworkAccessLimited();
  }

  /** Whether the connection is one of mobile data. */
  isNetworkAccessLimited(): boolean {
    return this.isOnline() && NetworkConnection.type === 'cellular';
  }

  /** The connection came, went or became another one. May emit outside of the zone. */
  onChange(): Observable<void> {
    return NetworkConnection.changes;
  }

  /** There is a connection again, and it has held for a while. May emit outside of the zone. */
  onConnectShouldBeStable(): Observable<void> {
    return NetworkConnection.changes.pipe(
      map(() => this.isOnline()),
      debounceTime(STABLE_AFTER),
      filter((wasOnline) => wasOnline && this.isOnline()),
      map(() => undefined),
    );
  }
}

export const CoreNetwork = makeSingletonProxy(CoreNetworkService);
