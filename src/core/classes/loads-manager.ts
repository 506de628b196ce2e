import { Injectable } from '@angular/core';
import { type Observable, Subject, take } from 'rxjs';
import { CoreNetwork } from '@/core/services/network';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { Zone } from '@/core/singletons';
import { whenReleased } from '@/core/singletons/idle';

/**
 * Answers whether the user has to see the later value, because it differs from the earlier one in something that is
 * shown.
 */
export type CoreLoadComparison<T> = (earlier: T, later: T) => boolean | Promise<boolean>;

/**
 * Lets a page and the components inside it show stored data first. When the site then answers something else, the page
 * is told once.
 *
 * A page has this in its `providers`. A component on a page without it creates one for itself, and then reads as usual,
 * without a later update.
 */
@Injectable()
export class CoreLoadsManager {
  private readonly refreshes = new Subject<void>();
  /** Emits when the page has to load again. */
  readonly onRefreshPage: Observable<void> = this.refreshes;

  private isFirstLoad = true;
  private pendingRequests = 0;
  private hasChanges = false;
  private isWaitingForLine = false;

  startPageLoad(_page: object, firstLoad: boolean): CoreLoadWatcher {
    this.isFirstLoad = firstLoad;
    return this.createWatcher();
  }

  startComponentLoad(_component: object): CoreLoadWatcher {
    return this.createWatcher();
  }

  private createWatcher(): CoreLoadWatcher {
    // A later load follows a change, so the stored data may be from before it.
    const strategy =
      this.isFirstLoad && this.refreshes.observed ? CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND : undefined;
    if (this.refreshes.observed && !CoreNetwork.isOnline()) this.refreshOnceConnected();
    return new CoreLoadWatcher(
      strategy,
      () => this.pendingRequests++,
      (changed) => void this.endRequest(changed),
    );
  }

  /** Without a connection, nobody has asked the site whether the stored data are still right. */
  private refreshOnceConnected(): void {
    if (this.isWaitingForLine) return;
    this.isWaitingForLine = true;
    CoreNetwork.onConnectShouldBeStable()
      .pipe(take(1))
      .subscribe(() => {
        this.isWaitingForLine = false;
        void Zone.run(() => this.refresh());
      });
  }

  private async endRequest(changed: boolean): Promise<void> {
    this.pendingRequests--;
    this.hasChanges ||= changed;
    if (this.pendingRequests || !this.hasChanges) return;
    this.hasChanges = false;
    await this.refresh();
  }

  private async refresh(): Promise<void> {
    await whenReleased();
    this.refreshes.next();
  }
}

/** Watches the requests of one load. */
export class CoreLoadWatcher {
  constructor(
    private readonly strategy: CoreSitesReadingStrategy | undefined,
    private readonly onRequestStart: () => void,
    private readonly onRequestEnd: (changed: boolean) => void,
  ) {}

  /** The reading strategy for all requests of this load. */
  getReadingStrategy(): CoreSitesReadingStrategy | undefined {
    return this.strategy;
  }

  /**
   * Answers the first value of a request. When a later value differs, the page is told. By default, the values are
   * compared as JSON.
   */
  watchRequest<T>(request: Observable<T>, hasMeaningfulChanges?: CoreLoadComparison<T>): Promise<T> {
    this.onRequestStart();
    return new Promise((resolve, reject) => {
      let isDifferent: ((later: T) => boolean | Promise<boolean>) | undefined;
      let changed: boolean | Promise<boolean> = false;
      const end = async (): Promise<void> => this.onRequestEnd(await Promise.resolve(changed).catch(() => true));
      request.subscribe({
        next: (value) => {
          if (isDifferent) {
            changed = isDifferent(value);
            return;
          }
          isDifferent = hasMeaningfulChanges
            ? (later) => hasMeaningfulChanges(value, later)
            : createJsonComparison(value);
          resolve(value);
        },
        error: (error: Error) => {
          // this has no effect when there was a value before, which then stays
          reject(error);
          void end();
        },
        complete: () => void end(),
      });
    });
  }
}

/** Keeps the first value as text, as the page may change the object that it gets. */
function createJsonComparison(value: unknown): (later: unknown) => boolean {
  const text = JSON.stringify(value);
  return (later) => JSON.stringify(later) !== text;
}
