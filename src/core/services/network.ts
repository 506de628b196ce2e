import { Injectable } from '@angular/core';
import { debounceTime, filter, map, type Observable } from 'rxjs';
import { makeSingletonProxy, NetworkConnection } from '@/core/singletons';

/** A connection counts as stable after this time, in milliseconds. */
const STABLE_AFTER = 5000;

/** Tells whether there is a connection, and of which kind. */
@Injectable({ providedIn: 'root' })
export class CoreNetworkService {
  isOnline(): boolean {
    return NetworkConnection.isOnline;
  }

  /** Whether there is a connection without costs for data, such as Wi-Fi. */
  isWifi(): boolean {
    return this.isOnline() && !this.isNetworkAccessLimited();
  }

  /** Whether the connection is one of mobile data. */
  isNetworkAccessLimited(): boolean {
    return this.isOnline() && NetworkConnection.type === 'cellular';
  }

  /** Emits when the connection comes, goes or changes. May emit outside of Angular's zone. */
  onChange(): Observable<void> {
    return NetworkConnection.changes;
  }

  /** Emits when the connection is back and has been stable for a moment. May emit outside of Angular's zone. */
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
